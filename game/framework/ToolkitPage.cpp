#include "game/framework/ToolkitPage.h"

#include "game/framework/services/ApplicationConfig.h"
#include "game/framework/ui/ScreenshotFader.h"
#include "game/framework/ui/Themes.h"
#include "platform/ui/UIPlate.h"

namespace framework {

static const Register<ToolkitPage> registerPage;

void ToolkitPage::Describe(Description<ToolkitPage>& page) {
    using P = ToolkitPage;
    page.Fields<&P::tabs, &P::numbers, &P::panels, &P::pages>();
    page.Messages<&P::TogglePause, &P::ChangeTheme>();
}

void ToolkitPage::OnCreate() {
    tabs->onIndexChanged.Listen(*panels, &HUDControllerGroup::SetIndex);
    numbers->onIndexChanged.Listen(*pages, &TabPagesGroup::SetIndex);
}

void ToolkitPage::OnFrame() { object.FindChild("Edge")->SetActive(ApplicationConfig::Instance().ShowInGameHelp()); }

void ToolkitPage::TogglePause() {
    if (pause) pause.reset();
    else pause.emplace().Set(0);
    UIPlate::ShowChosen(*object.FindChild("Pause"), pause.has_value());
}

void ToolkitPage::ChangeTheme() {
    ScreenShotFader::Create(0.4f, false)->OnScreenShotTaken.Listen(*this, &ToolkitPage::ShowNextTheme);
}

void ToolkitPage::ShowNextTheme() {
    const auto& themes = GraphicTheme::AvailableThemes();
    const auto now = std::ranges::find(themes, GraphicTheme::Current());
    const bool isLast = now == themes.end() || now + 1 == themes.end();
    ThemeController::Instance().changeTheme(isLast ? themes[0] : now[1]);
}

} // namespace framework
