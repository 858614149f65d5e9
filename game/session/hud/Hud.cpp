#include "game/session/hud/Hud.h"

#include "game/cars/input/RelayGUIInput.h"
#include "game/core/scene/Show.h"
#include "game/core/text/LocalizeContainer.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/Abilities.h"
#include "game/session/GameSession.h"
#include "game/session/cameras/PhotoMode.h"
#include "game/session/cameras/WatcherCamera.h"
#include "game/session/hud/ProgressButton.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/widgets/Panels.h"
#include "game/world/football/FootballGame.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIControls.h"
#include "platform/ui/UILabel.h"

static const Register<GUIManager> registerGUIManager;

void GUIManager::Describe(Description<GUIManager>& display) {
    using G = GUIManager;
    display.Fields<&G::restoreObjects, &G::showsGame, &G::leadsAway, &G::directorButton, &G::proModeButton,
                   &G::pauseMenu, &G::raceTimerButton, &G::likesAnimation, &G::acceleratePowerLabel>();
    display.Messages<&G::Restart, &G::HideLike>();
}

/// Settings and other screens lie on the world, not on the menu that they were opened from.
void GUIManager::OnFrame() {
    if (UICamera* const view = object.Get<UICamera>())
        view->isHidden = GuiManager::HasScreen() || HideGuiButton::IsHidden();
    const GameSession& session = *GameSession::instance;
    if (session.isGameOver && !UICamera::IsWriting()) ShowGroup("Chat", false); // he may finish his line
    for (const Ref<UIButton>& button : showsGame)
        if (button) button->isEnabled = session.isWayFree;
    for (const Ref<Object>& button : leadsAway) Show(button, !FootballGameController::IsMatch());
}

// ---- While the game goes on ----

void GUIManager::ShowGroup(std::string_view group, bool visible) {
    for (auto& [object, comesBack] : restoreObjectList) // behind the menu, while others play on
        if (object && object->name == group) return void(comesBack = visible);
    for (const Ref<Object>& object : restoreObjects)
        if (object && object->name == group) return object->SetActive(visible);
}

/// Not where all shall see as much as each other, nor who only looks on.
static bool CanFilm(const GameSession& session) { return !session.isProMode && !session.isWatcher; }

void GUIManager::showGUI(bool visible) {
    for (const char* group :
         {"Anchor - Bottom Left - CarControls", "Anchor - Bottom Right - CarControls", "Speedometer", "Abilities",
          "Counters", "Map", "News", "Anchor - FPS", "Anchor - Director"})
        ShowGroup(group, visible);
    ShowGroup("RankBoard", true); // in a replay, too; only the drone is without it
    if (visible || !UICamera::IsWriting()) ShowGroup("Chat", visible && NetworkLobby::IsMultiplayer());
    const GameSession& session = *GameSession::instance;
    ShowGroup("Camera Button", visible && !session.isProMode);
    Show(proModeButton, session.isProMode);
    if (RelayGUIInput::instance) Show(RelayGUIInput::instance->droneButton, !session.isProMode);
    Show(session.abilities->smokeButton, !FootballGameController::IsMatch());
    Show(session.abilities->effectsButton, bool(session.nextCone)); // about which they are seen
    Show(directorButton, CanFilm(session));
    if (pauseMenu) pauseMenu->FindChild("FilmCamera")->Get<UIButton>()->isEnabled = visible; // as that one
    Show(raceTimerButton, session.isHangout);
}

void GUIManager::showWatcherGUI(bool visible) {
    if (visible && !WatcherGui::instance) Object::Spawn("world/WatcherGui");
    for (const char* group : {"Speedometer", "Chat", "Counters", "Anchor - FPS"}) ShowGroup(group, visible);
    ShowGroup("Camera Button", false);
    if (RelayGUIInput::instance) Show(RelayGUIInput::instance->droneButton, false);
}

void GUIManager::showEverPlay() { ShowGroup("Counters", true); }

void GUIManager::showDroneGUI() {
    for (const char* group : {"Abilities", "Map", "Camera Button", "Anchor - Director", "RankBoard", "News"})
        ShowGroup(group, false);
}

void GUIManager::ShowLike(const std::string& sender) {
    if (!likesAnimation) return;
    likesAnimation->GetInChildren<UILabel>()->text = sender;
    likesAnimation->Get<HUDAnimController>()->SetVisible(true);
    SendLater("HideLike", 2);
}

void GUIManager::HideLike() { likesAnimation->Get<HUDAnimController>()->SetVisible(false); }

// ---- Pauses ----

void GUIManager::ShowHidePauseMenu(bool paused) {
    if (paused != pauseGame) {
        pauseGame = paused;
        if (paused) saveInGameGUI();
        else restoreInGameGUI();
    }
    if (pauseMenu) {
        if (paused) pauseMenu->SetActive(false); // it may still be leaving
        HUDAnimController::Show(*pauseMenu, paused);
        FitPauseMenu();
    }
    if (!paused && GuiManager::peek_gui("UI Root (2D)(settings)")) GuiManager::ClearGui();
    if (Object* const main = Object::Find("MAIN")) main->Send("UpdateControlSettings");
}

/// To what is played. Where a row isn't offered, those at the ends close up, so that no gap is left.
void GUIManager::FitPauseMenu() {
    const GameSession& session = *GameSession::instance;
    const bool isMatch = bool(Match::Running()); // others play on
    const char* const title = !isMatch ? "Paused" : session.isHangout ? "The drive goes on" : "The match goes on";
    pauseMenu->FindChild("Title")->Get<LocalizeContainer>()->SetKey(title);
    const bool hasFilm = CanFilm(session);
    pauseMenu->FindChild("Restart")->SetActive(!isMatch);
    pauseMenu->FindChild("FilmCamera")->SetActive(hasFilm);
    for (const char* const part : {"LessThrottle", "Throttle", "MoreThrottle"})
        pauseMenu->FindChild(part)->SetActive(!session.isWatcher);

    constexpr float gap = 12; // between rows, and between the buttons of one
    const auto areaOf = [this](const char* row) -> UIArea& { return *pauseMenu->FindChild(row)->Get<UIArea>(); };
    UIArea &resume = areaOf("Main Menu Button"), &garage = areaOf("Garage");
    const UIArea& first = areaOf(!isMatch ? "Restart" : hasFilm ? "FilmCamera" : "SaveReplay");
    resume.offset.y = first.offset.y + gap + resume.size.y;
    const UIArea& last = areaOf(session.isWatcher ? "Settings" : "Throttle");
    garage.offset.y = last.offset.y - last.size.y - gap;
    const float besideReplays = garage.size.x - gap - areaOf("Replays").size.x;
    areaOf("SaveReplay").size.x = FootballGameController::IsMatch() ? garage.size.x : besideReplays;
}

void GUIManager::saveInGameGUI() {
    for (const Ref<Object>& object : restoreObjects) {
        if (object) restoreObjectList.emplace_back(object, object->IsActiveItself());
        else Debug::LogError(" obj is null check GUIManager");
    }
    for (const auto& [object, wasActive] : restoreObjectList) object->SetActive(false);
}

void GUIManager::restoreInGameGUI() {
    for (const auto& [object, comesBack] : std::exchange(restoreObjectList, {}))
        if (object) object->SetActive(comesBack);
}

/// Who only meant to pause when his time ran out still sees how he did.
static void ShowWayOut(Object& button) {
    if (UICamera::Selected() == &button) button.Send("OnPress", true);
    else if (button.IsActive()) UICamera::SelectByKey(button); // a moment after the end
}

// Until the way is free there is no button for a pause. The key leads there all the same: to another car, or out.
void GUIManager::OnEscape() {
    GameSession& session = *GameSession::instance;
    if (session.IsReplay) return ReplayPlayer::Instance().Leave();
    if (Object* const button = Object::Find(pauseGame ? "Main Menu Button" : "Pause Button")) button->Send("OnClick");
    else if (session.isGameOver && session.restartSingle) ShowWayOut(*session.restartSingle->FindChild("Garage"));
    else if (session.playerCar && !session.gameStarted) session.TogglePause();
}

void GUIManager::Restart() {
    GameSession& session = *GameSession::instance;
    if (session.gamePaused) session.TogglePause();
    if (const auto match = Match::Running()) match->sendRestartGameRPC();
    else if (session.gameMode == GameSession::TimetrialMode) session.object.Send("ResetLevel");
    else session.StartGamePlay();
}
