#pragma once

#include "platform/scene/Only.h"

struct WebForm;

/// Numbers for those who make the game: what players buy, how their matches go, what their machines show. They go to
/// the address that the player's data hold under "ServerUrl"; without one nothing is sent.
class AppEngineUtility final : public Component {
public:
    static inline Only<AppEngineUtility> Instance;

    /// Told as soon as the servers can be reached, once however often it happens before.
    static void logEvent(const std::string& event);

    void UploadLogEvents();
    void UploadStats(const WebForm& stats);
    void UploadMultiplayerStats(int noOfPlayers, float playTime /* seconds */);
    void UploadPackageInfo(const std::string& package, const std::string& type, int reqXP); // what he has got, and when

    static void Describe(Description<AppEngineUtility>&) {}
    void OnCreate() override { Instance = this; }
    void OnStart() override;

private:
    Routine SendEvents();
    Routine Send(std::string path, WebForm form);

    RoutineHandle sendingEvents;
};
