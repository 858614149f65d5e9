#include "game/backend/Statistics.h"

#include "game/backend/Ask.h"
#include "game/backend/messages/Done.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/startup/NetworkChecker.h"
#include "game/world/graphics/PictureQuality.h"
#include "platform/device/Account.h"
#include "platform/device/Device.h"

static const Register<AppEngineUtility> registerStatistics;

static constexpr Stored<std::string> waiting{"AppEngineLogs"}, ServerUrl{"ServerUrl", "/TolvaneStats"};

static WebForm WithDevice(WebForm form) {
    for (const auto& [name, value] : {std::pair{"platform", Device::System()},
                                      {"device_model", Device::Model()},
                                      {"device_name", Device::Name()},
                                      {"device_type", "Desktop"}})
        form.fields.emplace_back(name, value);
    return form;
}

static std::string AddressOf(const std::string& path) {
    const std::string server = ConfigFile::AddressOf(ServerUrl);
    return server.starts_with("http") ? server + path : "";
}

/// Of who hasn't signed in nothing leaves the machine.
static bool MayTell() { return Account::IsSignedIn() && NetworkChecker::CheckInternetConnection(); }

void AppEngineUtility::OnStart() {
    UploadLogEvents();
    UploadStats({{"quality", std::string(PictureQuality::Present())}});
}

// ---- Events ----

void AppEngineUtility::logEvent(const std::string& event) {
    PlayerPrefsWrapper::ChangeNewest({waiting.key}, [&] {
        const std::string before = waiting;
        if (before.find(event) == before.npos) waiting = before.empty() ? event : before + ',' + event;
    });
    if (Instance) Instance->UploadLogEvents();
}

void AppEngineUtility::UploadLogEvents() {
    if (!sendingEvents.IsRunning()) sendingEvents = StartRoutine(SendEvents());
}

/// Only what the servers have taken goes: more may be logged meanwhile.
static void Forget(const std::string& profile, const std::string& sent) {
    PlayerPrefsWrapper::ChangeNewest(profile, {waiting.key}, [&] {
        const std::string now = PlayerPrefsWrapper::GetStringFromProfile(profile, waiting.key);
        const std::string rest = now.size() > sent.size() ? now.substr(sent.size() + 1) : "";
        if (now.starts_with(sent)) PlayerPrefsWrapper::SetStringToProfile(profile, waiting.key, rest);
    });
}

Routine AppEngineUtility::SendEvents() {
    co_await Until(MayTell);
    const std::string address = AddressOf("/gamelogs/");
    for (std::string sent; !address.empty() && !(sent = waiting).empty();) {
        const std::string profile = PlayerPrefsWrapper::GetCurrentProfile();
        const WebForm events{{"AppEngineLogs", sent}};
        const auto answer = co_await Ask<Done>(address, WithDevice(events));
        if (!answer) co_return Debug::Log("Error: ", answer.failure); // the next start tries again
        Forget(profile, sent);
    }
}

// ---- Numbers ----

void AppEngineUtility::UploadStats(const WebForm& stats) {
    WebForm form = stats;
    form.fields.emplace_back("game", ConfigFile::AppName);
    StartRoutine(Send("/gamestats/", WithDevice(std::move(form))));
}

void AppEngineUtility::UploadMultiplayerStats(int noOfPlayers, float playTime) {
    const std::string language(Translations::GetReadableName(Translations::CurrentLanguage()));
    StartRoutine(Send("/multistats/", WithDevice({{"server_name", NetworkLobby::region()},
                                                  {"no_of_players", Text(noOfPlayers)},
                                                  {"play_time", Text(std::lround(playTime / 60))},
                                                  {"control_type", RelayGUIInput::GetControllerType()},
                                                  {"language", language}})));
}

void AppEngineUtility::UploadPackageInfo(const std::string& package, const std::string& type, int reqXP) {
    StartRoutine(
        Send("/packagestats/",
             {{"player", ConfigFile::UserId()}, {"package", package}, {"type", type}, {"required_xp", Text(reqXP)}}));
}

Routine AppEngineUtility::Send(std::string path, WebForm form) {
    co_await Until(MayTell);
    const std::string address = AddressOf(path);
    if (address.empty()) co_return;
    const auto answer = co_await Ask<Done>(address, std::move(form));
    if (!answer) Debug::Log("Error: ", answer.failure);
}
