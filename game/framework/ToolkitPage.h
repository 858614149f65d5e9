#pragma once

#include "game/framework/ui/PanelControllers.h"
#include "game/framework/ui/Tabs.h"
#include "platform/audio/Audio.h"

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
    void ShowNextVariant();
    void Speak();
    void AddVowels(); // for who has a key for the marking service

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;

    static void Describe(Description<ToolkitPage>& page);

private:
    Object& Find(std::string_view name) const;
    void SetValue(std::string_view row, const std::string& value) const;
    void ShowCarName();
    void ShowTip(const std::string& tip);
    void ShowNextTheme();
    Routine Play(SoundPtr speech);

    std::optional<TimeScale> pause;
    int secondsTimer = 0, seconds = 0;
};

} // namespace framework
