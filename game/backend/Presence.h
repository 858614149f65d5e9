#pragma once

#include "platform/scene/Component.h"

/// Tells those who advertise the game of each start, by the advertising id of this device. Desktops have none, so it
/// stays silent until somebody sets one.
class InstallTracking final : public Component {
public:
    static void Describe(Description<InstallTracking>&) {}
    void OnStart() override;

private:
    Routine Upload();
};

/// Tells the servers again and again that the player is there, as long as he is signed in.
class PlayerHeartbeat final : public Component {
public:
    static void Describe(Description<PlayerHeartbeat>&) {}
    void OnStart() override;

private:
    void OnSignIn();
    Routine wwwHeartBeat();
};
