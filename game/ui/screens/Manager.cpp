#include "game/ui/screens/Manager.h"

#include "game/backend/gamedata/GameData.h"
#include "game/community/profile/Badges.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/core/text/Translations.h"
#include "game/garage/GarageScenes.h"
#include "game/session/cameras/Director.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/LevelLoader.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UILabel.h"

#include <ctime>

static const Register<Manager> registerManager;

void Manager::Describe(Description<Manager>& manager) {
    using M = Manager;
    manager.Fields<&M::release, &M::loading, &M::loadingLabel, &M::commandsPools>();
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

/// When the player was here last, for his profile: "\n" stands for a line break there.
static void NoteVisit() {
    const std::time_t now = std::time(nullptr);
    char text[40];
    std::strftime(text, sizeof text, "\\n%d/%m/%Y\\n%H:%M\\n", std::localtime(&now));
    PlayerPrefsWrapper::SetString("LastPlayed", text);
}

void Manager::OnEnable() {
    Scene::loaded.Listen(*this, &Manager::SceneLoaded);
    NoteVisit();
}

void Manager::OnDisable() { Scene::loaded.StopListening(*this); }

void Manager::SceneLoaded(const std::string& scene) {
    if (IsGarage(scene) && BadgesSystem::Instance) BadgesSystem::Instance->LoadBadges();
    Director::link = false;
}

void Manager::OnQuit() { GameData::DestroyAll(); }

// ---- Taking steps back ----

void Manager::DoPopLastCommand() {
    if (menu_stack.empty()) {
        if (!IsGarage(Scene::Name())) ProgressLoadingLevel::loadLevel(NetworkChecker::sceneToLoad());
        return;
    }
    const std::shared_ptr<Command> last = std::move(menu_stack.back());
    menu_stack.pop_back();
    last->UnDo();
}

void Manager::RemoveAllCommandsAfterScene(const std::string& scene) {
    const auto isMatch = [&](const auto& command) {
        const auto* const match = dynamic_cast<const LoadMultiplayerLevelCommand*>(command.get());
        return match && match->level == scene;
    };
    const auto first = std::ranges::find_if(menu_stack, isMatch);
    if (first != menu_stack.end()) menu_stack.erase(first + 1, menu_stack.end());
}

CommandsPool* Manager::GetPool(const std::string& poolName) {
    const auto found = std::ranges::find(commandsPools, poolName, &CommandsPool::name);
    return found == commandsPools.end() ? nullptr : &*found;
}

void Manager::ClearPool(const std::string& poolName) {
    if (CommandsPool* const pool = GetPool(poolName)) pool->Clear();
}

// ---- Waiting ----

void Manager::ShowLoading(const std::string& loadingText, bool localize, bool freezUser) {
    loading_list.push_back({loadingText, localize, freezUser});
    ShowLastLoading();
}

void Manager::HideLoading(const std::string& loadingText) {
    const auto hidden = std::ranges::find(loading_list, loadingText, &LoadingCommand::loadingText);
    if (hidden != loading_list.end()) loading_list.erase(hidden);
    ShowLastLoading();
}

void Manager::ShowLastLoading() {
    loading->SetActive(!loading_list.empty());
    if (loading_list.empty()) return behind.Release();
    const LoadingCommand& last = loading_list.back();
    loadingLabel->text = last.localize ? Translations::Get(last.loadingText) : last.loadingText;
    if (last.freezUser) behind.Hold();
}
