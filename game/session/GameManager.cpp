#include "game/session/GameManager.h"

#include "platform/base/Debug.h"
#include "platform/device/Preferences.h"

static const Register<GameManager> registerGameManager;

static const std::pair<const char*, std::string&> StoredChoices[] = {
    {"gameType", GameManager::gameType},
    {"gameMode", GameManager::gameMode},
    {"gameDifficulty", GameManager::gameDifficulty},
    {"gameLogicType", GameManager::gameLogicType},
};

GameManager& GameManager::Instance() {
    if (!instance) Object::Create("GameManager").Add<GameManager>();
    return *instance;
}

void GameManager::SetGameLogicType(std::string logic) {
    gameLogicType = std::move(logic);
    IsFullReplay = false;
}

void GameManager::OnCreate() {
    if (instance) {
        Debug::LogError("============ There is 2 game manager");
        return object.Destroy();
    }
    instance = this;
    object.KeepAcrossScenes();
    for (const auto& [key, choice] : StoredChoices) choice = Preferences::Get(key, "");
}

void GameManager::OnQuit() {
    if (instance.Get() != this) return;
    for (const auto& [key, choice] : StoredChoices) Preferences::Set(key, choice);
}
