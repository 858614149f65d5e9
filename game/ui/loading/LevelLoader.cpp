/*
 * Loads levels behind a closed shutter, with one page that is spawned at the first request and
 * used again for later ones. Requests pass through Add, which keeps the list for the way back and
 * then hands over to the match loader, starts Load, or just raises isAsked when Load is already
 * running. Load changes levels until no request is left and then opens the shutter, if it was the
 * one to close it. Meanwhile OnFrame moves the bar.
 */
#include "game/ui/loading/LevelLoader.h"

#include "game/core/data/Difficulties.h"
#include "game/core/scene/IsGarage.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/session/GameManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/EmptySceneCleanup.h"
#include "game/ui/loading/MatchLoader.h"
#include "game/ui/loading/Shutter.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Content.h"
#include "platform/scene/Scene.h"
#include "platform/scene/SceneLoader.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

static const Register<ProgressLoadingLevel> registerLoader;
static const Register<LoadLevelOnMouse> registerButton;

void ProgressLoadingLevel::Describe(Description<ProgressLoadingLevel>& loader) {
    using P = ProgressLoadingLevel;
    loader.Fields<&P::page, &P::picture, &P::title, &P::game, &P::bar>();
}

// ---- Asking for a level ----

ProgressLoadingLevel& ProgressLoadingLevel::Get() {
    if (!progressBar) progressBar = Object::Spawn("loading/progressBarMeshed")->Get<ProgressLoadingLevel>();
    return *progressBar;
}

void ProgressLoadingLevel::loadLevel(const std::string& levelName, bool sync) { Get().Add({levelName, sync}); }

void ProgressLoadingLevel::loadPrevLevel() {
    std::vector<LevelLoadInfo>& levels = Get().levelList;
    // The last entry is the level the player is in, so a way back takes at least two.
    if (levels.size() < 2) {
        Debug::Log("no load stack");
        return loadLevel(NetworkChecker::sceneToLoad());
    }
    levels.pop_back();
    const LevelLoadInfo before = levels.back();
    // The target goes too, because Add puts it back. From garage, A, B the list shrinks to the
    // garage alone, and loading A makes it garage, A. The entry was copied first, since pop_back
    // destroys it.
    levels.pop_back();
    loadLevel(before.name, before.sync);
}

bool ProgressLoadingLevel::IsOnItsWay() { return progressBar && progressBar->object.IsActive(); }

void ProgressLoadingLevel::Add(const LevelLoadInfo& level) {
    if (!Content::Has(Content::Kind::Scene, level.name)) {
        Debug::LogError("there is no level ", level.name);
        // An unknown level leads to the garage instead. Comparing the names keeps this from
        // calling itself forever when the garage itself can't be found.
        if (const std::string garage = NetworkChecker::sceneToLoad(); garage != level.name) loadLevel(garage);
        return;
    }
    if (IsGarage(level.name)) levelList.clear(); // there is no way back from home
    // A level asked for again moves to the end: garage, A, B becomes garage, B, A.
    std::erase_if(levelList, [&](const LevelLoadInfo& known) { return known.name == level.name; });
    levelList.push_back(level);
    // The level is in the list by now, so the way back knows it even though the match loader does
    // the loading.
    if (ProgressLoadingMultiLevel::IsOnItsWay()) return ProgressLoadingMultiLevel::LeadElsewhere(level.name);
    isAsked = true;
    if (IsOnItsWay()) return; // and gives way to this one
    object.SetActive(true);
    StartRoutine(Load());
}

// ---- Loading it ----

Routine ProgressLoadingLevel::Load() {
    Scene::alsoNeeded = {drivenCar};
    reading = Scene::ReadAhead(levelList.back().name);
    const bool isOwnShutter = !Object::FindFirst<ShutterClass>(); // others are opened by whoever closed them
    if (isOwnShutter) ShutterClass::Close();
    const Ref<ShutterClass> shutter = Object::FindFirst<ShutterClass>();
    behind.Hold();
    page->SetActive(false);
    if (NetworkLobby::Instance && NetworkLobby::IsMultiplayer()) {
        Debug::Log("Disconnecting from Server");
        NetworkLobby::Instance->Disconnect();
    }
    // Its own shutter must be fully closed before the page shows and the old level goes. The wait
    // also ends when the shutter is destroyed, or it would never end.
    if (isOwnShutter) co_await Until([&shutter] { return !shutter || shutter->animFinished; });

    // The flag is cleared before each turn, so a request that comes while ChangeLevel waits brings
    // another turn. If B is asked for while A loads, A is finished first, and B follows behind the
    // same shutter.
    while (std::exchange(isAsked, false)) {
        const LevelLoadInfo level = levelList.back();
        Fill(level.name);
        page->SetActive(true);
        co_await ChangeLevel(level.name, level.sync);
    }
    // No wait stands between the loop's last look at isAsked and hiding the page, so no request
    // slips in between and OnFrame doesn't meet an empty reading.
    reading = nullptr;
    behind.Release();
    if (isOwnShutter && shutter) shutter->backAnim();
    object.SetActive(false);
}

/// While the level is drawn for the first time, the bar stands still: near its end that seems shortest.
void ProgressLoadingLevel::OnFrame() {
    const bool isThere = Scene::Name() == levelList.back().name;
    // Reading fills nine tenths at most: half read shows 0.45. The rest comes in one step when the
    // scene has the name of the wanted level.
    bar->value = isThere ? 1 : reading->Progress() * 0.9f;
}

/// What is played there, and how hard it is.
static std::string GameIn(const std::string& level) {
    if (IsGarage(level)) return {};
    if (GameManager::IsFullReplay) return Translations::Get("Replay");
    const ModeData* const mode = ModeListData::GetDataOf(GameManager::choice.gameMode);
    const DifficultyData* const difficulty = DifficultyListData::GetDataOf(GameManager::choice.gameDifficulty);
    std::string game = mode ? Translations::Get(mode->readableName) : "";
    // Without a known mode the difficulty stands alone, with no dot before it.
    if (GameManager::choice.gameLogicType != "free" && difficulty)
        game += (game.empty() ? "" : " · ") + Translations::Get(difficulty->readableName);
    return game;
}

void ProgressLoadingLevel::Fill(const std::string& level) {
    const TrackData* const track = TrackListData::GetDataOf(level);
    // A level without track data is called "Garage" if it is one; otherwise its own name is looked
    // up.
    title->text = Translations::Get(track ? track->readableName : IsGarage(level) ? "Garage" : level);
    game->text = GameIn(level);
    picture->picture = track ? track->icon : "";
    picture->object.SetActive(track);
    bar->value = 0;
}

void LoadLevelOnMouse::Describe(Description<LoadLevelOnMouse>& button) {
    button.Base<ButtonTrigger>();
    button.Fields<&LoadLevelOnMouse::levelName>();
}

void LoadLevelOnMouse::Act() {
    if (trigger == Trigger::OnHold) return;
    if (levelName.empty()) ProgressLoadingLevel::loadPrevLevel();
    else ProgressLoadingLevel::loadLevel(levelName);
}
