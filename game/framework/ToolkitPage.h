#pragma once

#include "game/framework/ui/PanelControllers.h"
#include "game/framework/ui/Tabs.h"

namespace framework {

/// The scene "Toolkit" shows what this folder offers. Here its tabs are tied to what they open, and its rows to what
/// they show.
class ToolkitPage final : public Component {
public:
    Ref<TabButtonsGroup> tabs, numbers;
    Ref<HUDControllerGroup> panels;
    Ref<TabPagesGroup> pages;

    void TogglePause(); // panels and texts go on
    void ChangeTheme(); // to the next one, softly

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;

    static void Describe(Description<ToolkitPage>& page);

private:
    Object& Find(std::string_view name) const;
    void SetValue(std::string_view row, const std::string& value) const;
    void ShowNextTheme();

    std::optional<TimeScale> pause;
};

} // namespace framework
