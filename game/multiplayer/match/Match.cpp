/*
 * Takes a match from the cars' first appearance to the next start. Init() either goes on with a
 * match under way or forgets the last one; Appear() then places the car, tells the others that the
 * player is there and, on the master's machine, opens the room. KeepClock() counts whole seconds:
 * the master's time is the one that counts and is published as the moment of the end, by which the
 * others correct theirs. ShowGameOver() ends the match on all machines, End() settles the result,
 * and the master's AutoRestart() counts down to the next one. What latecomers and a new master
 * need stands in the room's properties, not just in calls.
 */
#include "game/multiplayer/match/Match.h"

#include "game/backend/Statistics.h"
#include "game/backend/gamedata/GameData.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/cars/ai/Opponents.h"
#include "game/cars/cameras/CameraControl.h"
#include "game/core/scene/Show.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/garage/looks/CarLooks.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/session/GameSession.h"
#include "game/session/SessionIntro.h"
#include "game/session/actions/CarActions.h"
#include "game/session/actions/ConeActions.h"
#include "game/ui/screens/Dialogs.h"
#include "game/world/cones/ConeLocator.h"
#include "game/world/football/FootballGame.h"
#include "game/world/level/SceneParameters.h"
#include "game/world/level/TrackList.h"
#include "platform/net/NetworkView.h"
#include "platform/ui/UILabel.h"

#include <set>

static const Register<Match> registerMatch;

void Match::Describe(Description<Match>& match) {
    match.Fields<&Match::restartCountdown, &Match::restartNotice, &Match::restartButton, &Match::likeButton,
                 &Match::talk, &Match::tutorials>();
    match.Messages<&Match::coneCollected, &Match::SpawnRaceTimer, &Match::OnResultLike>();
    match.MasterCalls<&Match::updateTimer, &Match::ShowGameOver, &Match::UpdateRestartCounter,
                      &Match::ResetMultiLevelFast, &Match::ResetMultiLevel, &Match::SpawnCone, &Match::updateScore,
                      &Match::ShowStock, &Match::gotFootballGoalV2>();
    match.Calls<&Match::ICollectTheCone2, &Match::IGotLike, &Match::SpawRaceTimerOnline, &Match::LaunchPress,
                &Match::LaunchRelease>();
}

void Match::OnCreate() {
    instance = this;
    NetworkBall::Reset();
    // Off until Init() has set the session, which KeepClock(), ShowGameOver() and others use
    // without a check.
    SetEnabled(false);
    Rooms::playerEntered.Listen(*this, &Match::OnPlayerEntered);
    Rooms::playerLeft.Listen(*this, &Match::OnPlayerLeft);
    Rooms::masterChanged.Listen(*this, &Match::OnMasterChanged);
}

Match* Match::Running() {
    const GameSession* const game = GameSession::instance.Get();
    const bool isMatch = game && game->gameMode == GameSession::MultiplayerMode && !game->IsReplay;
    return isMatch && Rooms::AreWeInside() ? instance.Get() : nullptr;
}

void Match::OnFrame() {
    WatchMaster();
    TakeInCars();
    LogGoals();
    KeepClock();
}

// ---- The start ----

/// From there to the cone, or to the nearest of these cars. The player's own doesn't count.
template <class Condition>
static float RoomAt(const Vector3& place, const Condition& counts) {
    const Object* const cone = Playing::Now().StandingCone();
    // Without a standing cone the search starts at Apart, so an empty field counts as just enough
    // room: with the nearest car 6 metres away the result is 6, with no car it is 15.
    float room = cone ? Distance(cone->Position(), place) : Match::Apart;
    for (const NetworkRigidbody* const car : NetworkRigidbody::all)
        if (!car->IsMine && counts(*car)) room = std::min(room, Distance(car->object.Position(), place));
    return room;
}

Pose Match::randomCarPos() const {
    constexpr int tries = 100;
    constexpr float level = 0.97f; // of the way up, 1 is flat
    const ConeLocator::Place place = ConeLocator::WithRoom(Apart, tries, [](const ConeLocator::Place& there) {
        // An upward part of 0.97 allows slopes up to about 14 degrees; steeper places count as
        // having no room at all.
        return there.up.y > level ? RoomAt(there.point, [](const NetworkRigidbody&) { return true; }) : 0;
    });
    const Vector3 ahead = Horizontal(ConeLocator::Middle() - place.point);
    // Within a metre of the middle there is no useful direction to look in, so the car keeps the
    // default rotation.
    return {place.point, ahead.Length() > 1 ? Quaternion::Look(ahead) : Quaternion()};
}

void Match::Clear() {
    SetEnabled(false);
    // This also cuts off ShowTutorial() before it hides its text, and AutoRestart() before it
    // starts another match here.
    StopAllRoutines();
    Show(tutorials, false); // he may have been reading one
    Show(restartCountdown, false);
    Show(restartNotice, false);
    Show(likeButton, false);
    Show(talk, false);
}

void Match::Init() {
    SetEnabled(true);
    session = GameSession::instance.Get();
    // The exchange empties goesOn, so it holds for one start only. Such a start skips Forget(),
    // which would wipe the scores of the match that goes on.
    if (const auto moment = std::exchange(goesOn, std::nullopt)) GoOn(*moment);
    else Forget();
    if (FootballGameController::Instance) SetFootballCarPos();               // he sees his car already
    for (const auto& made : GetActions<CreateCarAction>(session->actions)) { // for the replay: he may have changed over
        const RoomPlayer* const driver = made->car ? NetworkView::OwnerOf(made->car->object) : nullptr;
        if (driver) made->FlagTexture = FlagOf(*driver);
    }
    for (const auto& [number, player] : Rooms::Client().players) LogCount(player);
    // Has to come after Forget(), which would wipe the scores that these calls may bring.
    Rooms::Client().Resume(); // what the others have said meanwhile finds its objects now
    StartRoutine(Appear());
}

/// The last match.
void Match::Forget() {
    for (auto& [number, player] : Rooms::Client().players)
        PlayerKeys::Score.Set(player.properties, PlayerKeys::Watcher.In(player.properties) ? -1 : 0);
    scoresOfGone.clear();
    goneSinceEnd.clear();
    // Until End() sets a real number, BestFirst() leaves nobody out for having come too late.
    latest = std::numeric_limits<int>::max();
    playingAlone = true;
    mine = {};
    hasMet = false;
    if (FootballGameController::Instance) FootballGameController::Instance->KickOff();
}

/// The player has chosen his place before he could see the others. Who comes to drive with them begins beside one.
void Match::GiveWay(int toPlayersBelow, float enough) {
    NetworkRigidbody* const car = session->rigidPlayer.Get();
    // The lower player number has the older right to a place, so of two cars on one spot just one
    // moves. With the highest int, as from Appear(), every other player's car counts as having
    // been first. AI cars don't.
    const auto wasFirst = [=](const NetworkRigidbody& other) {
        return !other.IsAI && RoomClient::OwnerOf(other.object.Get<NetworkView>()->id) < toPlayersBelow;
    };
    if (!car) return;
    const bool hasRoom = RoomAt(car->object.Position(), wasFirst) >= enough;
    if (hasMet && hasRoom) return;
    std::optional<Pose> place;
    // Only a hangout moves a car that has room already, to bring it beside somebody. Elsewhere
    // place stays empty, and a car with enough room remains where it is.
    for (const NetworkRigidbody* const other : NetworkRigidbody::all)
        if (session->isHangout && !place && !other->IsMine && wasFirst(*other)) place = PlaceBeside(*other);
    // Also cleared when no place beside anybody was found, so that the call from MakeRoom() tries
    // again.
    hasMet = place.has_value();
    if (!place && hasRoom) return;
    session->spawnPosition = place ? *place : randomCarPos();
    car->Teleport(session->spawnPosition.position, session->spawnPosition.rotation);
}

Routine Match::Appear() {
    RoomClient& client = Rooms::Client();
    co_await RealSeconds(0.3f); // until it is known who stands where
    const Ref<NetworkRigidbody> car = session->rigidPlayer;
    // An id of 0 means that the others don't know this car yet. Read it before ShowToOthers(); a
    // car that they know is neither announced again nor set up as new for the kick-off.
    const bool isNew = car && car->object.GetOrAdd<NetworkView>().id == 0;
    if (FootballGameController::Instance) {
        if (NetworkBall::MyBall) NetworkBall::MyBall->ShowToOthers();
        constexpr double patience = 3; // seconds; who leads the room may have changed, and nobody tells his team then
        const double end = Time::RealNow() + patience;
        co_await Until(
            [this, end] { return session->isWatcher || MyTeam() != FootballTeam::None || Time::RealNow() > end; });
        if (!session->isWatcher) NetworkLobby::SetFootballTeam(client.Me());
        if (isNew) SetFootballCarPos(true);
    } else GiveWay(std::numeric_limits<int>::max(), Apart);
    // Only after the car has its place, so that the others don't first see it elsewhere.
    if (isNew && car) car->ShowToOthers(session->carModel, CarLooks::OfPlayer(car->CarName));
    ShowTeams();
    if (session->isGameOver) co_return; // it has ended while his level came; he is there for the next one
    const auto now = static_cast<double>(ServerClock::ServerTimeSeconds());
    // LevelIsLoaded is what WaitForPlayers() looks for on the other machines; until it arrives
    // they hold back their countdown, up to their time limit.
    client.Publish(client.Me(), {PlayerKeys::LevelIsLoaded.Is(true), PlayerKeys::GameIsPlaying.Is(true),
                                 PlayerKeys::SessionTime.Is(now)});
    // With time left a match is still running, and a master who begins in the middle of it must
    // not open the room anew.
    if (client.IsMaster() && TimeLeft() <= 0) OpenRoom();
    session->SessionStart();
    StartRoutine(ShowTutorial());
}

void Match::OpenRoom() {
    RoomClient& client = Rooms::Client();
    // Read before the second Publish() takes it back. KeepClock() sets it in the last 60 seconds
    // of a match, so goals are reset only after one that got that far.
    const bool wasPlayed = RoomKeys::SessionIsBlocked.In(client.room.properties); // by the end of the last match
    if (wasPlayed) client.Publish({RoomKeys::RedTeamScore.Is(0), RoomKeys::BlueTeamScore.Is(0)});
    client.Publish({RoomKeys::GameIsPlaying.Is(true), RoomKeys::SessionIsBlocked.Is(false),
                    RoomKeys::SessionTime.Is(static_cast<double>(ServerClock::ServerTimeSeconds()))});
}

/// Once in a player's life for each kind of room. The others don't wait until he has read it.
Routine Match::ShowTutorial() {
    constexpr const char* keys[] = {"TutorialFreeMulti", "TutorialWatcherMulti", "TutorialFootballMulti",
                                    "TutorialMulti"};
    // The kind is an index into both keys and tutorials, so the two must keep the same order. A
    // level may have fewer tutorials; the check below then skips the missing ones.
    const std::size_t kind = session->isFreeMode                ? 0
                             : session->isWatcher               ? 1
                             : FootballGameController::Instance ? 2
                                                                : 3;
    if (kind >= tutorials.size() || PlayerPrefsWrapper::GetInt(keys[kind]) == 1) co_return;
    constexpr double readingTime = 7; // seconds
    const double end = Time::RealNow() + readingTime;
    tutorials[kind]->SetActive(true);
    co_await Until([this, end] {
        // In free mode KeepClock() runs no match time, so there the text may stay after the start.
        const bool hidesClock = session->gameStarted && !session->isFreeMode;
        return hidesClock || session->gamePaused || session->isGameOver || Time::RealNow() > end;
    });
    tutorials[kind]->SetActive(false);
    // Stored only after the wait: if Clear() stops the routine earlier, the tutorial counts as
    // unread and comes again.
    PlayerPrefsWrapper::SetInt(keys[kind], 1); // who came just before the next match reads it there
}

static bool AreAllThere() {
    // Watchers and the player himself are counted, too, and whoever hasn't told the flag yet
    // counts as not there.
    return std::ranges::all_of(Rooms::Client().players,
                               [](const auto& entry) { return PlayerKeys::LevelIsLoaded.In(entry.second.properties); });
}

/// Of two who came to one place at the same time the later player goes elsewhere: one after the other, so that each sees
/// where those before him have gone.
Routine Match::MakeRoom() {
    constexpr float turn = 0.25f, near = 7; // seconds, metres
    const int me = Rooms::Client().Me().number;
    // Numbers have gaps after somebody has left, so the turn comes from counting and not from the
    // number itself: of players 2, 5 and 9 the last waits for two turns, half a second.
    const auto before =
        std::ranges::count_if(Rooms::Client().players, [me](const auto& entry) { return entry.first < me; });
    co_await RealSeconds(turn * float(before));
    // Yields only to lower numbers, and with 7 metres asks for less than the 15 of Appear(), so
    // that cars which merely stand close aren't moved again.
    GiveWay(me, near);
}

Routine Match::WaitForPlayers() {
    constexpr float longest = 10; // seconds; then they have to catch up
    const double began = Time::RealNow();
    co_await RealSeconds(0.1f);
    std::optional<WaitingSign> sign;
    if (!AreAllThere()) sign.emplace(Dialogs::ShowWaitingOtherPlayers());
    co_await Until([began] { return AreAllThere() || Time::RealNow() > began + longest; });
    sign.reset();
    // Runs beside the countdown instead of delaying it. In football SetFootballCarPos() gives out
    // the places.
    if (!FootballGameController::Instance) StartRoutine(MakeRoom());
}

void Match::StartMultiplayerMode() {
    TakeClock();
    if (Rooms::Client().IsMaster() && session->HasCones()) PlaceCone();
}

// ---- The clock ----

void Match::KeepClock() {
    if (!session->gameStarted || session->isGameOver) return;
    const double now = Time::RealNow();
    session->totalTime = static_cast<float>(now - session->startTime);
    // Only whole seconds are taken off and the rest stays for later: with lastTime at 10 and now
    // at 13.4, three seconds pass, lastTime becomes 13, and 0.4 counts towards the next.
    const double seconds = std::floor(now - session->lastTime); // many when this machine has hung
    if (seconds < 1) return;
    session->lastTime += seconds;
    RoomClient& client = Rooms::Client();
    if (client.IsMaster() && InstantiatePrefab::instance) InstantiatePrefab::instance->KeepLapping();
    if (session->isFreeMode) return;
    const int left = TimeLeft();
    if (!client.IsMaster()) { // whose machine may hang: the match doesn't wait for it
        // The room's time can only shorten this clock. A 0 is ignored, because it also stands for
        // a time not published yet, and the end comes by the master's ShowGameOver().
        if (left > 0 && session->gameTime > float(left)) session->SetTime(float(left));
        return;
    }
    session->SetTime(session->gameTime - float(seconds));
    // At the start the room has 0 left, so this publishes the first MatchEnds as well. Afterwards
    // a difference of up to a second, which rounding in TimeLeft() can cause, is let pass, or the
    // property would be sent again and again.
    if (std::abs(session->gameTime - float(left)) > 1)
        client.Publish({RoomKeys::MatchEnds.Is(client.ClockSeconds() + session->gameTime)});

    NetworkView& view = *object.Get<NetworkView>();
    view.Call<&Match::updateTimer>(Receivers::Others, static_cast<int>(session->gameTime));
    if (session->gameTime <= 0) return view.Call<&Match::ShowGameOver>(Receivers::All);
    // The check of the property keeps this from being published every second of the last minute.
    if (session->gameTime < Last && !RoomKeys::SessionIsBlocked.In(client.room.properties))
        client.Publish({RoomKeys::SessionIsBlocked.Is(true)});
}

static constexpr int longestMatch = 3600; // seconds, in any room

int Match::TimeLeft() {
    const double left = RoomKeys::MatchEnds.In(Rooms::Client().room.properties) - Rooms::Client().ClockSeconds();
    // Rounding up makes 0.2 seconds count as 1, so 0 means that the time is really over. A missing
    // MatchEnds reads as 0 and ends up at 0 here, and the limits are applied before the cast, so
    // the result fits an int.
    return static_cast<int>(std::ceil(std::clamp<double>(left, 0, longestMatch)));
}

void Match::TakeClock() {
    if (const int left = TimeLeft(); left > 0) updateTimer(left);
}

void Match::updateTimer(int secondsLeft) {
    secondsLeft = std::clamp(secondsLeft, 0, longestMatch);
    // A call that says 50 but took three seconds to arrive gives 47, as the room's time has run on
    // meanwhile.
    if (const int left = TimeLeft(); left > 0) secondsLeft = std::min(secondsLeft, left); // it may have come late
    // After the end, a 0 still belongs to the old match and must not start anything; a positive
    // time is taken for the next one.
    if (!IsEnabled() || (session->isGameOver && secondsLeft <= 0)) return;
    if (session->isGameOver) session->StartGamePlay(); // the next one has begun while the master changed
    else if (session->gameStarted) session->SetTime(static_cast<float>(secondsLeft));
    else session->gameTime = static_cast<float>(secondsLeft); // he comes late, and reads it at his start
}

// ---- The end, and the next start ----

RoomPlayer* Match::Winner() {
    if (!Running()) return nullptr;
    const std::vector<RoomPlayer*> players = NetworkLobby::GetRanking();
    const auto rank = [](const RoomPlayer* player) {
        const bool drives = !PlayerKeys::Watcher.In(player->properties);
        // Compared from left to right: any driver beats any watcher, then more cones win, and
        // among equals the player himself. If he isn't one of them, the reversed view lets the
        // last of them in GetRanking() win, since max_element keeps the first it meets.
        return std::tuple(drives, PlayerKeys::Score.In(player->properties), player == &Rooms::Client().Me());
    };
    return *std::ranges::max_element(players | std::views::reverse, {}, rank);
}

/// In a replay the cars know it.
static std::vector<Match::Standing> StandingsOf(const GameSession& replay) {
    std::vector<Match::Standing> standings;
    for (const Ref<NetworkRigidbody>& car : replay.cars) {
        if (!car || !car->object.IsActive()) continue; // he has left
        const std::string& name = car->IsPlayer ? replay.playerName : car->object.name;
        // The replay may be somebody else's: its main car is "me" only if the recorded name is
        // also the one set on this machine.
        standings.push_back({name, car->coneCollected, car->IsPlayer && name == playerName.Or("Player"), car->flag});
    }
    std::ranges::stable_sort(standings, std::greater(), &Match::Standing::cones);
    return standings;
}

std::vector<const RoomPlayer*> Match::BestFirst() {
    std::vector<const RoomPlayer*> ranking;
    if (!Running()) return ranking;
    for (const RoomPlayer* const player : std::views::reverse(NetworkLobby::GetRanking())) ranking.push_back(player);
    // These pointers lead into goneSinceEnd and become invalid when it grows or is cleared, so use
    // the list at once and don't store it.
    for (const RoomPlayer& gone : Running()->goneSinceEnd) ranking.push_back(&gone);
    // Higher numbers came after the end: with latest at 7, player 8 is left out of the result
    // though he is in the room.
    std::erase_if(ranking, [](const RoomPlayer* player) { return player->number > Running()->latest; });
    const auto scoreOf = [](const RoomPlayer* player) { return PlayerKeys::Score.In(player->properties); };
    // Stable, so players with equal scores keep their order from above, with those who have left
    // behind those who are still there.
    std::ranges::stable_sort(ranking, std::greater(), scoreOf);
    return ranking;
}

std::vector<Match::Standing> Match::GetStandings() {
    const GameSession* const game = GameSession::instance.Get();
    if (game && game->IsReplay && game->gameMode == GameSession::MultiplayerMode) return StandingsOf(*game);
    std::vector<Standing> standings;
    for (const RoomPlayer* const player : BestFirst())
        if (!PlayerKeys::Watcher.In(player->properties))
            standings.push_back(
                {player->nickname, PlayerKeys::Score.In(player->properties), player == &Rooms::Client().Me()});
    return standings;
}

/// Whoever came and went before a cone was taken was none; the match saw it like that, too.
static bool HadRivals(const GameSession& replay) {
    // The player's own car is in the set from the start, so more than one means a rival. If car 4
    // comes and goes before a cone is taken, the set is back to one and that cone doesn't count.
    std::set<int> cars{replay.rigidPlayer->sessionId};
    for (const auto& action : replay.actions) {
        if (const auto* const comes = dynamic_cast<const CreateCarAction*>(action.get())) cars.insert(comes->CarId);
        if (const auto* const goes = dynamic_cast<const DestroyCarAction*>(action.get())) cars.erase(goes->CarId);
        if (cars.size() > 1 && dynamic_cast<const CollectConeAction*>(action.get())) return true;
    }
    return false;
}

bool Match::HadRivals() {
    const GameSession& game = *GameSession::instance;
    // The leading colons pick the free function above; without them the name would mean this
    // method.
    return game.IsReplay ? ::HadRivals(game) : Running() && !Running()->playingAlone;
}

bool Match::IsDraw() {
    const std::vector<Standing> drivers = GetStandings();
    // The list is sorted, so the first two are enough: 5, 5, 3 is a draw and 5, 3, 3 isn't. A
    // single driver has none to draw with.
    return drivers.size() > 1 && drivers[0].cones == drivers[1].cones;
}

Object* Match::CarOf(const RoomPlayer* player) {
    for (const NetworkRigidbody* const car : NetworkRigidbody::all) {
        const NetworkView* const view = car->object.Get<NetworkView>();
        // An AI car's view has an owner like any other, so without this check its owner could be
        // given that car as his own. An id of 0 belongs to a car not yet shown to the others.
        if (!view || view->id == 0 || !player || car->IsAI) continue;
        if (RoomClient::OwnerOf(view->id) == player->number) return &car->object;
    }
    return nullptr;
}

void Match::ShowGameOver() {
    // The end may be called again, for instance by a master who has just taken over, and must not
    // be settled twice.
    if (session->isGameOver) return;
    if (session->gamePaused) session->TogglePause();                     // the others have played on
    if (SessionIntro::Instance) SessionIntro::Instance->StopCountdown(); // of who came in the last seconds
    session->ShowGameOver();
}

/// Of who drove.
static void KeepResult(const GameSession& session, bool wasAlone) {
    RoomClient& client = Rooms::Client();
    if (session.HasCones()) {
        using enum GameData::EndGameType;
        const int drivers = NetworkLobby::CountDrivers();
        const bool hasCones = PlayerKeys::Score.In(client.Me().properties) > 0; // who stands still comes last
        // A driver without cones gets the last place whatever the ranking says: among four drivers
        // he is fourth and loses, even if all have 0. Having been alone goes before both.
        const int place = hasCones ? NetworkLobby::GetPlace(client.Me()) : drivers;
        const auto result = wasAlone ? ALONE : hasCones && place == 1 ? WIN : LOSE;
        GameData::EndGame(result, place, drivers, session.totalTime);
    }
    if (AppEngineUtility::Instance)
        AppEngineUtility::Instance->UploadMultiplayerStats(int(client.players.size()), session.totalTime);
}

void Match::End() {
    RoomClient& client = Rooms::Client();
    // Taken back right at the end, or the next WaitForPlayers() would take the flag of this match
    // for the new one.
    client.Publish(client.Me(), {PlayerKeys::LevelIsLoaded.Is(false)});
    // The players are ordered by number, so the last key is the highest number present now.
    // BestFirst() tells later arrivals by it.
    latest = client.players.rbegin()->first;
    for (const auto& [number, player] : client.players) LogCount(player);
    if (!session->isWatcher) KeepResult(*session, playingAlone);
    if (NetworkBall::MyBall) NetworkBall::MyBall->object.SetActive(false); // it could lie before the winner
    Object* const best = CarOf(Winner());
    if (session->cameraControl) session->cameraControl->SwitchToEndCam(best);
    if (best) best->Get<CarControl>()->setFlagOut(true);
    // Football is won by a team, so no car is kept as the winner's and the like button stays
    // hidden.
    winnersCar = FootballGameController::Instance ? nullptr : best;
    Show(likeButton, winnersCar && best != session->playerCar.Get());
    Show(talk);
    Show(restartButton, client.IsMaster());
    // One more than the first number shown, since AutoRestart() sends restartCounter - 1.
    restartCounter = 11;
    if (!client.IsMaster()) return;
    StartRoutine(AutoRestart());
    // Goes round the list: with four locators, index 3 is followed by 0. The check for an empty
    // list also prevents a division by zero.
    if (SceneParameters::ParamExist("UseOneLocator") && !ConeLocator::all.empty())
        client.Publish({RoomKeys::ConeLocatorIndex.Is((ConeLocator::SharedArea() + 1) % int(ConeLocator::all.size()))});
}

void Match::Abandon() {
    RoomClient& client = Rooms::Client();
    // After the end the result has been kept by End(), and leaving no longer counts as giving up.
    if (!IsEnabled() || session->isGameOver) return;
    NetworkLobby::IgnoreRooms.push_back(client.RoomName()); // a quick game leads elsewhere
    // The room is ignored in these cases too, but there is no place among drivers to record.
    if (FootballGameController::Instance || session->isWatcher) return;
    GameData::EndGame(GameData::EndGameType::ABANDON, NetworkLobby::GetPlace(client.Me()), NetworkLobby::CountDrivers(),
                      session->totalTime);
}

// Can only shorten the wait: 8 becomes 3, while 2 stays 2.
void Match::sendRestartGameRPC() { restartCounter = std::min(restartCounter, 3); }

Routine Match::AutoRestart() {
    NetworkView& view = *object.Get<NetworkView>();
    while (restartCounter > 0) {
        // Receivers::All includes this machine, and it is UpdateRestartCounter() that lowers
        // restartCounter; without that the loop wouldn't end. It also lets sendRestartGameRPC()
        // cut the wait short between two steps.
        view.Call<&Match::UpdateRestartCounter>(Receivers::All, restartCounter - 1);
        co_await RealSeconds(1);
    }
    RoomClient& client = Rooms::Client();
    // Has to be asked before the restart, because Forget() empties scoresOfGone when the new match
    // begins.
    if (!scoresOfGone.empty()) NetworkLobby::EvenFootballTeams(); // else friends keep the teams that they have chosen
    if (RoomKeys::CycleMap.In(client.room.properties) != "true") {
        view.Call<&Match::ResetMultiLevelFast>(Receivers::All);
        co_return;
    }
    const std::string next = TrackListData::GetNextTrack(RoomKeys::GameTrack.In(client.room.properties));
    // Published before the call, so that the room already names the new track when everybody
    // begins to load it.
    client.Publish({RoomKeys::GameTrack.Is(next)});
    view.Call<&Match::ResetMultiLevel>(Receivers::All, next);
}

void Match::UpdateRestartCounter(int seconds) {
    // A count that arrives when the next match has begun must not bring the notice back.
    if (!session->isGameOver) return;
    restartCounter = seconds;
    constexpr int last = 3; // seconds that are counted down
    // From 3 on the button couldn't shorten the wait any more, as sendRestartGameRPC() goes down
    // to 3 at most.
    if (restartButton && seconds <= last) restartButton->SetActive(false);
    Show(restartNotice, seconds > last);
    if (!restartCountdown) return;
    restartCountdown->object.SetActive(seconds <= last);
    restartCountdown->text = Translations::Get("Next match in") + " " + std::to_string(seconds);
}

void Match::ResetMultiLevelFast() {
    if (!IsEnabled()) return;
    NetworkLobby::Instance->TakeFreeSeat();
    session->StartGamePlay();
    for (const auto& goals : {RoomKeys::RedTeamScore, RoomKeys::BlueTeamScore}) // the master tells it a moment later
        goals.Set(Rooms::Client().room.properties, 0);
    Rooms::Client().Pause(); // until Init(): where a frame was long, the first cone has been placed already
}

void Match::ResetMultiLevel(std::string track) {
    if (!IsEnabled()) return;
    NetworkLobby& lobby = *NetworkLobby::Instance;
    lobby.TakeFreeSeat();
    // Started on the lobby and not on this object, which belongs to the level that is being
    // replaced and would take its routines with it.
    lobby.StartRoutine(lobby.LoadLevel(std::move(track)));
}
