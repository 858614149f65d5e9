#include "game/session/FreeMode.h"

#include "game/multiplayer/match/Match.h"
#include "game/session/GameSession.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/LevelLoader.h"

static const Register<InitializeFreeMode> registerInitializeFreeMode;
static const Register<GoToFirstScene> registerGoToFirstScene;

void InitializeFreeMode::OnCreate() {
    instance = this;
    SetEnabled(false);
}

void InitializeFreeMode::OnFrame() {
    constexpr float recordTyreHealthInterval = 1; // seconds
    recordTyreHealthElapsed += Time::Delta();
    if (recordTyreHealthElapsed < recordTyreHealthInterval) return;
    recordTyreHealthElapsed = 0;
    if (GameSession::instance) GameSession::instance->recordTyreHealth();
}

void GoToFirstScene::OnPress(bool isPressed) {
    if (isPressed && !ProgressLoadingLevel::IsOnItsWay()) Leave();
}

void GoToFirstScene::Leave() {
    if (const auto match = Match::Running()) match->Abandon();
    if (GameSession::instance) GameSession::instance->Leave();
    ProgressLoadingLevel::loadLevel(NetworkChecker::sceneToLoad());
}
