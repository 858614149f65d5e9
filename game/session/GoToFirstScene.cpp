#include "game/session/GoToFirstScene.h"

#include "game/session/GameSession.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/LevelLoader.h"

static const Register<GoToFirstScene> registerGoToFirstScene;

void GoToFirstScene::OnPress(bool isPressed) {
    if (isPressed && !ProgressLoadingLevel::IsOnItsWay()) Leave();
}

void GoToFirstScene::Leave() {
    if (GameSession::instance) GameSession::instance->Leave();
    ProgressLoadingLevel::loadLevel(NetworkChecker::sceneToLoad());
}
