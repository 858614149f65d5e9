#pragma once

#include "game/framework/ui/PanelControllers.h"
#include "game/framework/ui/Tabs.h"

namespace framework {

/// The scene "Toolkit" shows what this folder offers. Here its tabs are tied to what they open.
class ToolkitPage final : public Component {
public:
    Ref<TabButtonsGroup> tabs, numbers;
    Ref<HUDControllerGroup> panels;
    Ref<TabPagesGroup> pages;

    void TogglePause(); // panels and texts go on
    void ChangeTheme(); // to the next one, softly
    void Speak();
    void AddVowels(); // for who has a key for the marking service

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;

    static void Describe(Description<ToolkitPage>& page);

private:
    void ShowNextTheme();
    UILabel& ValueOf(std::string_view row) const;

    std::optional<TimeScale> pause;
    int secondsTimer = 0, seconds = 0;
};

} // namespace framework
