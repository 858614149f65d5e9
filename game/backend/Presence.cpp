#include "game/backend/Presence.h"

#include "game/backend/Ask.h"
#include "game/backend/messages/StartUp.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/Stored.h"
#include "game/startup/NetworkChecker.h"
#include "platform/device/Account.h"
#include "platform/device/Device.h"

static const Register<InstallTracking> registerInstallTracking;
static const Register<PlayerHeartbeat> registerHeartbeat;

static constexpr Stored<std::string, Preferences> advertisingID{"advertisingID"};
static constexpr Stored<bool, Preferences> isLimitAdTrackingEnabled{"isLimitAdTrackingEnabled"};

void InstallTracking::OnStart() { StartRoutine(Upload()); }

Routine InstallTracking::Upload() {
    while (advertisingID.Get().empty()) co_await RealSeconds(1);
    const WebForm form{{"bundle", GameConfig::bundleIdentifier()},
                       {"android_ifa", advertisingID},
                       {"isLimitAdTrackingEnabled", isLimitAdTrackingEnabled ? "True" : "False"},
                       {"udid", Device::Id()},
                       {"guid", ConfigFile::UserId()}};
    const WebReply reply = co_await WebRequest(ConfigFile::InstallTracking_URL(), form);
    if (reply.error.empty()) Debug::Log("Install Tracking reponse ", reply.body);
    else Debug::LogError("InstallTracking ", reply.error);
}

void PlayerHeartbeat::OnStart() {
    NetworkChecker::SignInCallBack.Listen(*this, &PlayerHeartbeat::OnSignIn);
    OnSignIn();
}

void PlayerHeartbeat::OnSignIn() {
    StopAllRoutines();
    if (Account::IsSignedIn()) StartRoutine(wwwHeartBeat());
}

Routine PlayerHeartbeat::wwwHeartBeat() {
    float interval = 60;
    while (true) {
        co_await Until(NetworkChecker::CheckInternetConnection);
        const Questions::HeartBeat question{ConfigFile::UserId()};
        const auto reply = co_await Ask(question);
        if (reply && reply.refresh >= 1) interval = float(reply.refresh);
        co_await RealSeconds(interval);
    }
}
