#pragma once

#include "game/core/text/Languages.h"
#include "platform/device/Device.h"
#include "platform/scene/Component.h"

/// Has the desktop remind a player of the game in the weeks after he was here last, unless he has switched that off. The
/// table "notifications" says when, and of what.
class LocalNotificationWrapper final : public Component {
public:
    static void Describe(Description<LocalNotificationWrapper>&) {}
    void OnFrame() override;

private:
    std::optional<std::pair<bool, LanguageCode>> areSet; // and in which language; none until it has seen to them
};

/// Those of the next three months, with one of its texts by lot for each. The time is the player's own, in days.
std::vector<Device::LaterNotice> RemindersAfter(double now);
