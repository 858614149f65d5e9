#include "game/framework/ToolkitPage.h"

#include "platform/ui/UIPlate.h"

namespace framework {

static const Register<ToolkitPage> registerPage;

void ToolkitPage::Describe(Description<ToolkitPage>& page) {
    using P = ToolkitPage;
    page.Fields<&P::tabs, &P::numbers, &P::panels, &P::pages>();
    page.Messages<&P::TogglePause>();
}

void ToolkitPage::OnCreate() {
    tabs->onIndexChanged.Listen(*panels, &HUDControllerGroup::SetIndex);
    numbers->onIndexChanged.Listen(*pages, &TabPagesGroup::SetIndex);
}

void ToolkitPage::TogglePause() {
    if (pause) pause.reset();
    else pause.emplace().Set(0);
    UIPlate::ShowChosen(*object.FindChild("Pause"), pause.has_value());
}

} // namespace framework
