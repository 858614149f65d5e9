#pragma once

#include "game/ui/widgets/Tabs.h"
#include "platform/ui/UILabel.h"

/// What the player wants of his inbox: who sees that he is there, what he is told of while he is away, and how new
/// messages sound.
class SettingsPage final : public Component {
public:
    Ref<TabButtonsGroup> onlineStates, pushStates; // a button for every value, in their order
    Ref<UILabel> sound;

    // ---- Messages of the buttons ----
    void ShowNotificationInfo(); // what it means
    void OnSound(const std::vector<std::string>& chosen);

    static void Describe(Description<SettingsPage>& page);
    void OnCreate() override;
    void OnEnable() override { Refresh(); }

private:
    void SetOnlineStatus(int state);
    void SetPushState(int state);
    void Refresh();
};
