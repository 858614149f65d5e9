#include "game/session/GameManager.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "platform/base/Debug.h"
#include "platform/device/Preferences.h"

static const Register<GameManager> registerGameManager;

static constexpr std::pair<const char*, std::string GameChoice::*> StoredChoices[] = {
    {"gameType", &GameChoice::gameType},
    {"gameMode", &GameChoice::gameMode},
    {"gameDifficulty", &GameChoice::gameDifficulty},
    {"gameLogicType", &GameChoice::gameLogicType},
};

GameManager& GameManager::Instance() {
    if (!instance) Object::Create("GameManager").Add<GameManager>();
    return *instance;
}

void GameManager::SetGameLogicType(std::string logic) {
    choice.gameLogicType = std::move(logic);
    IsFullReplay = isWatcher = false;
}

void GameManager::OnCreate() {
    if (instance) {
        Debug::LogError("============ There is 2 game manager");
        return object.Destroy();
    }
    instance = this;
    object.KeepAcrossScenes();
    for (const auto& [key, chosen] : StoredChoices) choice.*chosen = Preferences::Get(key, "");
}

void GameManager::OnPhysicsStep() {
    if (IsFullReplay || !GameSession::instance) return;
    GameSession& session = *GameSession::instance;
    session.KeepClock();
    recordElapsed += Time::PhysicsStep;
    if (recordElapsed < session.recordInterval - Time::PhysicsStep / 2) return; // the sum may end just below
    recordElapsed = 0;
    for (const Ref<NetworkRigidbody>& car : session.cars)
        if (car) session.recordCarState(*car);
    session.recordBallState();
}

void GameManager::OnQuit() {
    if (instance.Get() != this) return;
    for (const auto& [key, chosen] : StoredChoices) Preferences::Set(key, choice.*chosen);
}
