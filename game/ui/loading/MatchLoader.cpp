/*
 * Carries the player into a match behind a shutter, often before the level is known. loadLevel
 * sets the target and starts Load, or just changes the target of the Load that is running. Load
 * waits for a real name, loads until the target no longer changes, tells the lobby and opens its
 * shutter. OnFrame keeps the sign up to date and turns to the garage when the time is up.
 */
#include "game/ui/loading/MatchLoader.h"

#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/EmptySceneCleanup.h"
#include "game/ui/loading/Shutter.h"
#include "game/ui/screens/Dialogs.h"
#include "game/world/level/TrackList.h"
#include "platform/scene/Scene.h"
#include "platform/scene/Time.h"

static const Register<ProgressLoadingMultiLevel> registerLoader;

void ProgressLoadingMultiLevel::Describe(Description<ProgressLoadingMultiLevel>& loader) {
    using P = ProgressLoadingMultiLevel;
    loader.Fields<&P::timeLimit, &P::sign, &P::back>();
    loader.Messages<&P::GiveUp>();
}

void ProgressLoadingMultiLevel::loadLevel(const std::string& levelName) {
    levelLoaded = false;
    if (!progressBar) progressBar = Object::Spawn("loading/progressBarMeshedMulti")->Get<ProgressLoadingMultiLevel>();
    ProgressLoadingMultiLevel& loader = *progressBar;
    loader.startingTime = Time::Now();
    // Must be read before levelToLoad is set, because a name in there is what counts as being on
    // the way. Read later it would always be true, and Load would never start.
    const bool isOnItsWay = IsOnItsWay();
    loader.levelToLoad = levelName;
    loader.ShowWhatComes();
    if (isOnItsWay) return;
    loader.object.SetActive(true);
    loader.StartRoutine(loader.Load());
}

void ProgressLoadingMultiLevel::LeadElsewhere(const std::string& levelName) {
    if (NetworkLobby::Instance) NetworkLobby::Instance->Disconnect(); // or the others would wait for him at each start
    loadLevel(levelName);
}

void ProgressLoadingMultiLevel::DoDestroy() {
    if (progressBar) progressBar->object.DestroyNow();
}

void ProgressLoadingMultiLevel::ShowWhatComes() {
    const TrackData* const track = TrackListData::GetDataOf(levelToLoad);
    const bool isSearching = levelToLoad == notYetKnown;
    const bool isSlow = Time::Now() > startingTime + NetworkLobby::patience;
    const char* const missing = NetworkLobby::IsMultiplayer() ? "WaitingOtherPlayers"
                                : isSlow                      ? "ProblemInConnectingServer"
                                                              : "Connecting";
    // A track shows its name and an open search what it waits for. Any other target, such as a
    // garage without track data, leaves the last text standing.
    if (track || isSearching) sign->text = Translations::Get(track ? track->readableName : missing);
    back->SetActive(isSearching);
}

void ProgressLoadingMultiLevel::GiveUp() {
    // Once a level is named the match is under way, and the button does nothing more.
    if (levelToLoad != notYetKnown) return;
    NetworkLobby::Instance->Disconnect(); // or he would still be taken into a room
    NetworkLobby::Instance->StopQuickPlay();
}

void ProgressLoadingMultiLevel::OnDestroy() {
    // Load drops its reference when the shutter starts to open, so only one that it still holds
    // closed is destroyed along with the page.
    if (shutter) shutter->DestroyRoot();
}

void ProgressLoadingMultiLevel::OnFrame() {
    ShowWhatComes();
    if (Time::Now() <= startingTime + timeLimit) return;
    isLate = true;
    // This sets startingTime anew, so the limit strikes again only after another full timeLimit
    // and not in each frame.
    LeadElsewhere(NetworkChecker::sceneToLoad());
}

Routine ProgressLoadingMultiLevel::Load() {
    if (!Object::FindFirst<ShutterClass>()) {
        shutter = ShutterClass::Close();
        Dialogs::DestroyLastProgress();
        // A shutter that is destroyed meanwhile ends the wait as well.
        co_await Until([this] { return !shutter || shutter->animFinished; });
    }
    co_await Until([this] { return levelToLoad != notYetKnown; });
    // The target can change while ChangeLevel waits, so it is copied at the start of each turn and
    // compared at the end. If it goes from A to B during the loading, a second turn loads B; if it
    // stays A, one turn is enough.
    for (std::string level; level != levelToLoad;) {
        level = levelToLoad;
        Scene::alsoNeeded = {drivenCar};
        const auto reading = Scene::ReadAhead(level);
        co_await ChangeLevel(level);
    }
    levelLoaded = true;
    if (NetworkLobby::Instance) NetworkLobby::Instance->OnLevelLoaded();
    if (shutter) shutter->backAnim();
    if (std::exchange(isLate, false)) Dialogs::ShowTimeLimitExceeded(); // now that he can read it
    shutter = nullptr;
    // An empty name makes IsOnItsWay false, so that the next loadLevel starts a new Load.
    levelToLoad.clear();
    object.SetActive(false);
}
