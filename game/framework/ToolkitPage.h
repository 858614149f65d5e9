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

    void OnCreate() override;
    void OnFrame() override;

    static void Describe(Description<ToolkitPage>& page);

private:
    void ShowNextTheme();

    std::optional<TimeScale> pause;
};

} // namespace framework
