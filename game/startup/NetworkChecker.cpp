#include "game/startup/NetworkChecker.h"

#include "game/backend/gamedata/GameDataUploader.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/PlayerPreferences.h"
#include "platform/device/Account.h"
#include "platform/device/Device.h"
#include "platform/device/Network.h"
#include "platform/device/Preferences.h"
#include "platform/net/Web.h"

static const Register<NetworkChecker> registerNetworkChecker;
static const Register<GetToken> registerGetToken;

void NetworkChecker::Describe(Description<NetworkChecker>& checker) {
    checker.Messages<&NetworkChecker::SignIn, &NetworkChecker::DoSignOut>();
}

NetworkChecker& NetworkChecker::Create() {
    Object& object = Object::Create("NetworkChecker");
    object.KeepAcrossScenes();
    object.Add<GetToken>();
    return object.Add<NetworkChecker>();
}

void NetworkChecker::OnStart() {
    const bool isFirstTime = Preferences::Get("defaultSignIn") == 0;
    if (ConfigFile::IOSUnderReview || (!isFirstTime && Preferences::Get("lastTimeLoggedIn") != 1)) return;
    Preferences::Set("defaultSignIn", 1);
    SignIn();
}

void NetworkChecker::SignIn() {
    ConfigFile::UserToken().clear();
    Account::SignIn();
    RestartRoutine(loginSucceed());
    SignInCallBack.Raise();
}

void NetworkChecker::DoSignOut() {
    Preferences::Set("lastTimeLoggedIn", 0);
    SignInCallBack.Raise();
}

Routine NetworkChecker::loginSucceed() {
    std::string userId = Account::Id();
    if (userId.starts_with('g')) co_await VerifyId(userId);
    Debug::Log("Authenticated with user ", Account::Name());

    ConfigFile::SetUserId(userId);
    PlayerPrefsWrapper::SelectProfile(userId);
    PlayerPrefsWrapper::SetString("SocialID", userId);
    // A name that he chose himself under this account stays.
    if (PlayerPrefsWrapper::GetString("overrideSocialName") != Account::Name())
        PlayerPrefsWrapper::SetString("playerName", Account::Name());
    Preferences::Set("lastTimeLoggedIn", 1);

    if (Network::setting == Network::Setting::Off) co_return; // there is nobody to tell
    StartRoutine(UpdateInfo());
    if (!object.Get<ValidateScores>()) object.Add<ValidateScores>();
}

/// The servers have ids of their own for players of this games service. Without a good answer he keeps the one he has.
Routine NetworkChecker::VerifyId(std::string& userId) {
    struct VerifyIdReply {
        std::string userID, error;
        static void Describe(Description<VerifyIdReply>& reply) {
            reply.Fields<&VerifyIdReply::userID, &VerifyIdReply::error>();
        }
    };
    co_await Until([] { return !ConfigFile::UserToken().empty(); });
    const WebForm form{
        {"token", ConfigFile::UserToken()}, {"userID", userId}, {"bundle", GameConfig::bundleIdentifier()}};
    WebReply answer;
    while (true) {
        answer = co_await WebRequest(ConfigFile::InAppVerificationServer() + "verify_id.jsp", form);
        if (answer.error.empty()) break;
        Debug::LogError("verify_id: ", answer.error);
        co_await RealSeconds(2);
    }
    const auto reply = FromJson<VerifyIdReply>(answer.body); // logs what it can't read
    if (!reply) co_return;
    if (!reply->error.empty()) Debug::LogError("verify_id error ", reply->error);
    else if (reply->userID.empty()) Debug::LogError("Server Cannot get Google ID");
    else userId = reply->userID;
}

Routine NetworkChecker::UpdateInfo() {
    const WebForm form{
        {"userID", ConfigFile::UserId()}, {"bundle", GameConfig::bundleIdentifier()}, {"deviceModel", Device::Model()}};
    co_await WebRequest(ConfigFile::SERVER_URL() + "update_info.jsp", form); // nothing depends on the answer
}

// ---- The code ----

void GetToken::OnEnable() {
    NetworkChecker::SignInCallBack.Listen(*this, &GetToken::OnSignIn);
    if (Account::IsSignedIn()) OnSignIn();
}

void GetToken::OnDisable() { NetworkChecker::SignInCallBack.StopListening(*this); }

void GetToken::OnSignIn() {
    const bool isSignedIn = Account::IsSignedIn();
    ConfigFile::UserName() = isSignedIn ? Account::Name() : ConfigFile::UserId();
    ConfigFile::UserToken() = isSignedIn ? Account::ServerCode() : "";
    if (!isSignedIn) ConfigFile::UserEmail().clear();
}
