#include "game/ui/loading/MatchLoader.h"

#include "game/multiplayer/NetworkLobby.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/Shutter.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/scene/Scene.h"
#include "platform/scene/Time.h"

static const Register<ProgressLoadingMultiLevel> registerLoader;

void ProgressLoadingMultiLevel::Describe(Description<ProgressLoadingMultiLevel>& loader) {
    loader.Fields<&ProgressLoadingMultiLevel::timeLimit>();
}

void ProgressLoadingMultiLevel::loadLevel(const std::string& levelName) {
    levelLoaded = false;
    if (!progressBar) progressBar = Object::Spawn("prefs/progressBarMeshedMulti")->Get<ProgressLoadingMultiLevel>();
    ProgressLoadingMultiLevel& loader = *progressBar;
    loader.startingTime = Time::Now();
    const bool isOnItsWay = !loader.levelToLoad.empty();
    loader.levelToLoad = levelName;
    if (isOnItsWay) return;
    loader.object.SetActive(true);
    loader.StartRoutine(loader.Load());
}

void ProgressLoadingMultiLevel::DoDestroy() {
    if (progressBar) progressBar->object.DestroyNow();
}

void ProgressLoadingMultiLevel::OnDestroy() {
    if (shutter) shutter->DestroyRoot();
}

void ProgressLoadingMultiLevel::OnFrame() {
    if (Time::Now() <= startingTime + timeLimit) return;
    isLate = true;
    loadLevel(NetworkChecker::sceneToLoad());
}

Routine ProgressLoadingMultiLevel::Load() {
    if (!Object::FindFirst<ShutterClass>()) {
        shutter = ShutterClass::Close();
        Dialogs::DestroyLastProgress();
        co_await Until([this] { return !shutter || shutter->animFinished; });
    }
    co_await Until([this] { return levelToLoad != notYetKnown; });
    for (std::string level; level != levelToLoad;) {
        level = levelToLoad;
        const auto reading = Scene::ReadAhead(level);
        Scene::Load("EmptyScene"); // the old level goes before the new one comes
        co_await NextFrame();
        co_await Scene::LoadInBackground(level);
    }
    levelLoaded = true;
    if (NetworkLobby::Instance) NetworkLobby::Instance->OnLevelLoaded();
    if (shutter) shutter->backAnim();
    if (std::exchange(isLate, false)) Dialogs::ShowTimeLimitExceeded(); // now that he can read it
    shutter = nullptr;
    levelToLoad.clear();
    object.SetActive(false);
}
