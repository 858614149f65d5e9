/*
 * Keeps one object alive across scenes that notes the player's visit and shows what he is waiting
 * for. Each LoadingSign adds a text to loading_list when it is made and takes it out when it ends.
 * Both ways lead to ShowLastLoading, which brings the label and the held screens in line with the
 * list.
 */
#include "game/ui/screens/Manager.h"

#include "game/backend/gamedata/GameData.h"
#include "game/community/profile/Badges.h"
#include "game/core/scene/IsGarage.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/core/text/Translations.h"
#include "game/session/cameras/Director.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/LevelLoader.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UILabel.h"

#include <ctime>

static const Register<Manager> registerManager;

void Manager::Describe(Description<Manager>& manager) {
    using M = Manager;
    manager.Fields<&M::loading, &M::loadingLabel>();
}

Manager& Manager::Get() {
    if (!Instance) Object::Spawn("startup/manager");
    return *Instance;
}

// ---- From scene to scene ----

void Manager::OnCreate() {
    const Manager* const known = Object::FindFirst<Manager>();
    if (known && known != this) return object.DestroyNow(); // a later scene has brought another one
    Instance = this;
    object.KeepAcrossScenes();
}

/// Since when the player is here, for his profile: "\n" stands for a line break there.
void Manager::NoteVisit() {
    // Static, so a later sign-in writes the time of the first call again. The text takes 21
    // characters and its end, well within the 40.
    static const std::time_t start = std::time(nullptr);
    char text[40];
    std::strftime(text, sizeof text, "\\n%d/%m/%Y\\n%H:%M\\n", std::localtime(&start));
    PlayerPrefsWrapper::SetString("LastPlayed", text);
}

void Manager::OnEnable() {
    Scene::loaded.ListenWhileRunning(*this, &Manager::SceneLoaded);
    // He may be another one than the last time.
    NetworkChecker::SignInCallBack.ListenWhileRunning(*this, &Manager::NoteVisit);
    NoteVisit();
}

void Manager::SceneLoaded(const std::string& scene) {
    if (IsGarage(scene) && BadgesSystem::Instance) BadgesSystem::Instance->LoadBadges();
    Director::link = false;
}

void Manager::OnQuit() { GameData::DestroyAll(); }

// ---- Waiting ----

void Manager::ShowLoading(const std::string& loadingText, bool localize, bool freezUser) {
    loading_list.push_back({loadingText, localize, freezUser});
    ShowLastLoading();
}

void Manager::HideLoading(const std::string& loadingText) {
    // Removes one entry per call, so two waits with the same text need two calls. A text that
    // isn't listed changes nothing.
    const auto hidden = std::ranges::find(loading_list, loadingText, &LoadingCommand::loadingText);
    if (hidden != loading_list.end()) loading_list.erase(hidden);
    ShowLastLoading();
}

LoadingSign::LoadingSign(std::string newText, bool holdsHim) : text(std::move(newText)) {
    Manager::Get().ShowLoading(text, true, holdsHim);
}

LoadingSign::~LoadingSign() {
    // Doesn't use Get, which would make a new manager just to hide a text.
    if (Manager::Instance) Manager::Instance->HideLoading(text);
}

void Manager::ShowLastLoading() {
    loading->SetActive(!loading_list.empty());
    if (loading_list.empty()) return behind.Release();
    const LoadingCommand& last = loading_list.back();
    loadingLabel->text = last.localize ? Translations::Get(last.loadingText) : last.loadingText;
    // Hold takes only cameras that still listen, so repeating it is harmless. They are released
    // when the list is empty: if a text that holds him is hidden before one that doesn't, he stays
    // held until both are gone.
    if (last.freezUser) behind.Hold();
}
