#pragma once

#include "platform/scene/Component.h"

/// A short message on the player's desktop when something is worth coming back for, as the table "notifications" says.
/// It can only come while the game runs.
class LocalNotificationWrapper final : public Component {
public:
    static void Describe(Description<LocalNotificationWrapper>&) {}
    void OnStart() override;
    void OnFrame() override;

private:
    double looked = 0; // by the player's clock, in days
};

/// The texts of those whose time lies between two moments of the player's clock, one of each by lot.
std::vector<std::string> RemindersBetween(double before, double now);
