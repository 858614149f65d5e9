/*
 * Ties the tabs of a scene to the panels and pages they open, and runs its examples. OnCreate()
 * connects the index events, OnStart() fills what stays the same, and OnFrame() keeps a name above
 * the active car. Time is stopped for as long as pause holds a value. Objects are looked up by
 * name and used without a check, so the scene has to contain each name that is used here.
 */
#include "game/framework/ToolkitPage.h"

#include "game/core/scene/SceneSearch.h"
#include "game/framework/ui/CanvasTools.h"
#include "game/framework/ui/ScreenshotFader.h"
#include "game/framework/ui/Themes.h"
#include "platform/base/Colors.h"
#include "platform/ui/UIPlate.h"

namespace framework {

static const Register<ToolkitPage> registerPage;

void ToolkitPage::Describe(Description<ToolkitPage>& page) {
    using P = ToolkitPage;
    page.Fields<&P::tabs, &P::numbers, &P::panels, &P::pages>();
    page.Messages<&P::TogglePause, &P::ChangeTheme>();
}

Object& ToolkitPage::Find(std::string_view name) const { return *RXUtiles::findChildByName(&object, name); }

void ToolkitPage::SetValue(std::string_view row, const std::string& value) const {
    UIUtil::SetText(*Find(row).FindChild("Value"), value);
}

void ToolkitPage::OnCreate() {
    tabs->onIndexChanged.Listen(*panels, &HUDControllerGroup::SetIndex);
    numbers->onIndexChanged.Listen(*pages, &TabPagesGroup::SetIndex);
}

void ToolkitPage::OnStart() {
    SetValue("Styled", UIUtil::Styling("bold", true, false) + ' ' + UIUtil::Styling("slanted", false, true) + ' ' +
                           UIUtil::Styling("yellow", ColorNamed("signal"), false, false));
    UIUtil::SetUVRectAscpectRatio(*Find("Part").FindChild("Picture")->Get<UITexture>(), 110.0f / 40);
}

/// It makes way while the pointer is on something.
void ToolkitPage::OnFrame() {
    Object& name = Find("CarName");
    UIUtil::SetFadeEnable(name, !UIUtil::IsPointerOverSceneObject());
    const auto& cars = Find("Cars").Children();
    const auto car = std::ranges::find_if(cars, &Object::IsActiveItself);
    const Camera* const camera = Camera::Main();
    // Without an active car or a camera the label keeps its last text and place. Its fading is set
    // before this, so that goes on regardless.
    if (car == cars.end() || !camera) return;
    name.FindChild("Label")->Get<UILabel>()->text = (*car)->name;
    const Vector3 roof = (*car)->Position() + Vector3::Up * 1.7f;
    name.Get<UIArea>()->offset = UIUtil::WorldToCanvasPosition(object, *camera, roof);
}

void ToolkitPage::TogglePause() {
    // The state is flipped first; the button, the countdown and the tip below go by the new one.
    if (pause) pause.reset();
    else pause.emplace().Set(0);
    UIPlate::ShowChosen(Find("Pause"), pause.has_value());
    UIUtil::SetPanelAlpha(Find("Countdown"), pause ? 0.42f : 1); // it waits
    if (pause) Find("Tip").Get<ActiveText>()->SetText("Time stands still until you go on.");
}

// ---- Themes ----

void ToolkitPage::ChangeTheme() {
    // The theme changes only when the picture has been taken, otherwise the picture would already
    // show the new look.
    ScreenShotFader::Create(0.4f, false)->OnScreenShotTaken.Listen(*this, &ToolkitPage::ShowNextTheme);
}

void ToolkitPage::ShowNextTheme() {
    const auto& themes = GraphicTheme::AvailableThemes();
    const auto now = std::ranges::find(themes, GraphicTheme::Current());
    // A current theme that isn't in the list is treated like the last one, and the first comes
    // next. The test for end() has to stand before now + 1, which must not be formed from it. With
    // three themes, index 2 leads back to 0.
    const bool isLast = now == themes.end() || now + 1 == themes.end();
    ThemeController::Instance().changeTheme(isLast ? themes[0] : now[1]);
}

} // namespace framework
