#include "game/backend/gamedata/GameData.h"
#include "game/cars/addons/CarDamage.h"
#include "game/cars/addons/CarSmoke.h"
#include "game/cars/addons/CarVisuals.h"
#include "game/cars/ai/OpponentDriver.h"
#include "game/cars/ai/Opponents.h"
#include "game/cars/cameras/CameraControl.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/physics/CarPhysicsController.h"
#include "game/core/DataCompressor.h"
#include "game/core/SmokeColors.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/garage/looks/CarLooks.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/match/Match.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/session/Abilities.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/session/SessionIntro.h"
#include "game/session/actions/CarActions.h"
#include "game/session/actions/ConeActions.h"
#include "game/session/actions/SessionActions.h"
#include "game/session/cameras/ChangeTarget.h"
#include "game/session/cameras/PhotoMode.h"
#include "game/session/cameras/WatcherCamera.h"
#include "game/session/hud/ConeSpreeManager.h"
#include "game/session/hud/GameSummary.h"
#include "game/session/hud/Hud.h"
#include "game/session/hud/ProgressButton.h"
#include "game/session/hud/RankBoard.h"
#include "game/session/replay/ReplayHistory.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/social/chat/ChatManager.h"
#include "game/ui/screens/Dialogs.h"
#include "game/world/breaking/Restock.h"
#include "game/world/cones/ConeLocator.h"
#include "game/world/cones/Pickable.h"
#include "game/world/effects/CarFire.h"
#include "game/world/football/BallSpawnPoint.h"
#include "game/world/football/FootballGame.h"
#include "game/world/football/RPCBall.h"
#include "game/world/level/TrackList.h"
#include "game/world/race/RacingSystem.h"
#include "platform/input/Input.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/Camera.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UILabel.h"
#include "tests/support/GameWithAnn.h"
#include "tests/support/PlayedLevel.h"
#include "tests/support/SomeReplays.h"

namespace {

/// A match in the harbour, or elsewhere, that ann leads.
struct MatchWithAnn : GameWithAnn {
    explicit MatchWithAnn(const char* roomType = "", const char* track = "ParkingRizid") {
        ann.client.Publish(ann.client.Me(), {PlayerKeys::LevelIsLoaded.Is(true)});
        Rooms::Client().Publish(Rooms::Client().Me(), {PlayerKeys::FootballTeam.Is(1)});
        GameManager::SetGameLogicType("multiplayer");
        GameManager::choice.roomType = roomType;
        Scene::LoadInBackground(track); // or the room would lose ann meanwhile
        REQUIRE(Until([] { return GameSession::instance && GameSession::instance->gameStarted; }));
        session = GameSession::instance.Get();
    }
    ~MatchWithAnn() { GameManager::choice.roomType.clear(); }

    /// Ann's machine calls this one's match.
    template <auto Method, class... Arguments>
    void Say(const Arguments&... arguments) {
        view = 2;
        Call<Method>(arguments...);
    }

    NetworkRigidbody& ShowDressedCar() {
        NetworkRigidbody& anns = ShowCar();
        Call<&NetworkRigidbody::DressCopy>(ToJson(CarLooks()));
        REQUIRE(Until([&] { return anns.sessionId != 0; }));
        return anns;
    }

    /// The only seat was taken when the player came.
    void LookOn() {
        RoomClient& client = Rooms::Client();
        Object::Create("lobby").Add<NetworkLobby>().SetEnabled(false);
        RoomKeys::MaxPlayers.Set(client.room.properties, 1);
        client.Publish(client.Me(), {PlayerKeys::Watcher.Is(true)});
        GameManager::isWatcher = true;
        session->StartGamePlay();
    }

    /// From then on the player leads.
    void LetAnnGo() {
        ann.client.LeaveRoom();
        REQUIRE(
            Until([this] { return Rooms::Client().IsMaster() && ann.client.State() == RoomState::ConnectedToMaster; }));
    }

    void Wait(double seconds) {
        Until([end = Time::RealNow() + seconds] { return Time::RealNow() > end; });
    }

    GameSession* session = nullptr;
};

/// Of a match, as the player's records tell it.
GameRecord LastResult() {
    const std::vector<GameRecord> records = GameData::Current().records.NotSent();
    const auto isResult = [](const GameRecord& record) { return record.type == RecordType::EndGameV0; };
    const auto last = std::find_if(records.rbegin(), records.rend(), isResult);
    REQUIRE(last != records.rend());
    return *last;
}

bool SaysWon(const GameSession& session) {
    return session.restartSingle->GetInChildren<GameSummary>()->result->text == Translations::Get("You won!");
}

} // namespace

TEST_CASE("who came just before the next match can still read there what is played") {
    MatchWithAnn match;
    PlayerPrefsWrapper::SetInt("TutorialMulti", 0);
    const Object& tutorial = *Match::instance->tutorials.back();
    for (int game = 0; game < 2; ++game) {
        match.session->StartGamePlay();
        REQUIRE(match.Until([&] { return !tutorial.IsActive(); }));
        CHECK(match.Until([&] { return tutorial.IsActive(); }));
    }
    REQUIRE(match.Until([&] { return !tutorial.IsActive(); }));
    CHECK(PlayerPrefsWrapper::GetInt("TutorialMulti") == 1);
}

TEST_CASE("a charge that another player has put about the cone blows away who is near it") {
    MatchWithAnn match;
    RigidBody& car = *match.session->rigidPlayer->rigidbody();
    const Vector3 cone = car.object.Position() + Vector3(4, 0, 0);
    match.Say<&Match::SpawnCone>(cone, Vector3::Up);
    REQUIRE(match.Until([&] { return match.session->nextCone->Position() == cone; }));
    match.Say<&Match::ICollectTheCone2>(1, std::string("TNT"));
    CHECK(match.Until([&] { return car.Velocity().Length() > 3; }));
    CHECK(PlayerKeys::Score.In(Rooms::Client().players.at(match.ann.client.Me().number).properties) == 1);
}

TEST_CASE("a cone that another player has taken is gone, also where his copy missed it") {
    MatchWithAnn match;
    GameSession& session = *match.session;
    NetworkRigidbody& anns = match.ShowDressedCar();
    match.Say<&Match::SpawnCone>(anns.object.Position() + Vector3(30, 0, 0), Vector3::Up);
    REQUIRE(match.Until([&] { return session.nextConePickable->IsVisible(); }));
    session.coneSpreeCount = 2;
    match.Say<&Match::ICollectTheCone2>(1, std::string());
    CHECK(match.Until([&] { return !session.nextConePickable->IsVisible(); }));
    CHECK(session.coneSpreeCount == 0);
}

TEST_CASE("the others hear with what about it a cone was taken") {
    MatchWithAnn match;
    GameSession& session = *match.session;
    match.Say<&Match::SpawnCone>(session.rigidPlayer->object.Position() + Vector3(30, 0, 0), Vector3::Up);
    REQUIRE(match.Until([&] { return session.nextConePickable->IsVisible(); }));
    std::vector<bool> hadCharge;
    match.ann.onCall = [&](const RoomCall& call) {
        if (call.name == "ICollectTheCone2") hadCharge.push_back(call.arguments.find("TNT") != std::string::npos);
    };
    session.abilities->effectToShow = "TNT";
    for (const std::size_t cones : {1, 2}) {
        session.CollectCone(session.rigidPlayer->sessionId);
        REQUIRE(match.Until([&] { return hadCharge.size() == cones; }));
    }
    CHECK(hadCharge == std::vector{true, false});
}

TEST_CASE("no parked cars stand in players' way") {
    const MatchWithAnn match;
    CHECK(Object::Find("Crates"));
    CHECK_FALSE(Object::Find("ParkedBlue"));
}

TEST_CASE("whatever number of cones a game claims, it has taken one more") {
    MatchWithAnn match;
    const auto taken = [&] {
        return PlayerKeys::Score.In(Rooms::Client().players.at(match.ann.client.Me().number).properties);
    };
    for (const int more : {1, 2}) {
        match.Say<&Match::ICollectTheCone2>(99, std::string());
        CHECK(match.Until([&] { return taken() == more; }));
    }
    const RizidOnlineMatch& mine = Match::instance->mine;
    CHECK((mine.all == 2 && mine.GetRank() == 0));
    CHECK(RizidOnlineMatch().GetRank() == 50); // nobody has taken any
    CHECK(RizidOnlineMatch{1, 3}.GetRank() == doctest::Approx(100 / 3.0));
}

TEST_CASE("a match's result tells the player's share of the cones, unless some went before he or the others came") {
    const struct {
        int mine, anns; // cones from before
    } cases[] = {{0, 0}, {2, 0}, {0, 3}};
    for (const auto& [mine, anns] : cases) {
        CAPTURE(mine);
        CAPTURE(anns);
        MatchWithAnn match;
        RoomClient& client = Rooms::Client();
        PlayerKeys::Score.Set(client.Me().properties, mine);
        PlayerKeys::Score.Set(client.players.at(match.ann.client.Me().number).properties, anns);
        match.Say<&Match::ICollectTheCone2>(anns + 1, std::string());
        match.Say<&Match::ShowGameOver>();
        REQUIRE(match.Until([&] { return match.session->isGameOver; }));
        const std::string& said = match.session->restartSingle->GetInChildren<GameSummary>()->advice->text;
        CHECK(said.ends_with("0 %") == (mine + anns == 0));
    }
}

TEST_CASE("nobody wins a medal against who only looks on") {
    using enum GameData::EndGameType;
    for (const bool looksOn : {true, false}) {
        CAPTURE(looksOn);
        MatchWithAnn match;
        RoomClient& ann = match.ann.client;
        ann.Publish(ann.Me(), {PlayerKeys::Watcher.Is(looksOn), PlayerKeys::Score.Is(looksOn ? -1 : 0)});
        const RoomPlayer& seen = *Rooms::Client().Player(ann.Me().number);
        REQUIRE(match.Until([&] { return PlayerKeys::Watcher.In(seen.properties, !looksOn) == looksOn; }));
        match.session->object.Send("coneCollected", match.session->rigidPlayer.Get());
        match.Say<&Match::ShowGameOver>();
        REQUIRE(match.Until([&] { return match.session->isGameOver; }));
        CHECK(Match::instance->mine.all == !looksOn);
        CHECK(SaysWon(*match.session) != looksOn);
        CHECK(LastResult().result == int(looksOn ? ALONE : WIN));
        CHECK(LastResult().max_players == (looksOn ? 1 : 2));
    }
}

TEST_CASE("who is left when the others give up a match has won it, if he has taken a cone") {
    for (const bool hasCone : {true, false}) {
        CAPTURE(hasCone);
        MatchWithAnn match;
        match.Say<&Match::ICollectTheCone2>(1, std::string());
        REQUIRE(match.Until([&] { return Match::instance->mine.all == 1; }));
        if (hasCone) match.session->object.Send("coneCollected", match.session->rigidPlayer.Get());
        match.ann.client.LeaveRoom();
        REQUIRE(match.Until([] { return Rooms::Client().IsMaster(); }));
        Match::instance->ShowGameOver();
        match.game.Run();
        CHECK(SaysWon(*match.session) == hasCone);
        CHECK(LastResult().result == int(hasCone ? GameData::EndGameType::WIN : GameData::EndGameType::LOSE));
    }
}

TEST_CASE("who has missed a driver's first cones knows how many he has after the next one") {
    MatchWithAnn match;
    NetworkRigidbody& car = *match.session->rigidPlayer;
    car.coneCollected = 4;
    match.session->object.Send("coneCollected", &car);
    const int me = Rooms::Client().Me().number;
    CHECK(match.Until([&] { return PlayerKeys::Score.In(match.ann.client.Player(me)->properties) == 5; }));
}

TEST_CASE("who comes to a match reads how long it still lasts, and places its cones when its master goes before") {
    MatchWithAnn match;
    GameSession& session = *match.session;
    session.StartGamePlay();
    match.Say<&Match::updateTimer>(123);
    REQUIRE(match.Until([&] { return session.isWayFree; }));
    CHECK((!session.gameStarted && session.gameTime == 123 && !session.nextConePickable->IsVisible()));
    match.ann.client.LeaveRoom();
    CHECK(match.Until([&] { return session.nextConePickable->IsVisible(); }));
}

TEST_CASE("whoever leads a match from now on knows how long it still lasts, also if he comes only then") {
    MatchWithAnn match;
    RoomClient& ann = match.ann.client;
    ann.Publish({RoomKeys::MatchEnds.Is(ann.ClockSeconds() + 123)});
    ann.LeaveRoom();
    REQUIRE(match.Until([] { return Rooms::Client().IsMaster(); }));
    SUBCASE("he was there") {}
    SUBCASE("he comes") {
        match.session->StartGamePlay();
        REQUIRE(match.Until([&] { return match.session->gameStarted; }));
    }
    CHECK((match.session->gameTime > 100 && match.session->gameTime <= 123));
}

TEST_CASE("the others never read a time that has passed while their host's machine hung") {
    MatchWithAnn match;
    RoomClient& client = Rooms::Client();
    match.ann.client.MakeMaster(*match.ann.client.Player(client.Me().number));
    const auto ends = [&client] { return RoomKeys::MatchEnds.In(client.room.properties) - client.ClockSeconds(); };
    REQUIRE(match.Until([&] { return client.IsMaster() && ends() > 0; }));
    match.game.loop.RunFrame(7);
    CHECK(ends() == doctest::Approx(match.session->gameTime).epsilon(0.01));
}

TEST_CASE("a match's clock doesn't jump back when word of it comes late") {
    MatchWithAnn match;
    RoomClient& ann = match.ann.client;
    ann.Publish({RoomKeys::MatchEnds.Is(ann.ClockSeconds() + 123)});
    match.Say<&Match::updateTimer>(125);
    match.Say<&Match::SpawnCone>(Vector3(), Vector3::Up);
    REQUIRE(match.Until([&] { return match.session->nextConePickable->IsVisible(); }));
    CHECK((match.session->gameTime > 100 && match.session->gameTime <= 123));
}

TEST_CASE("a match has lasted as long for who reads its result, though his machine hung in it") {
    MatchWithAnn match;
    match.game.loop.RunFrame(7);
    match.Say<&Match::ShowGameOver>();
    REQUIRE(match.Until([&] { return match.session->isGameOver; }));
    CHECK(match.session->totalTime >= 7);
}

TEST_CASE("a match's host reads how much time is left, and so do the others") {
    MatchWithAnn match;
    const GameSession& session = *match.session;
    RoomClient& client = Rooms::Client();
    std::string toAnn;
    match.ann.onCall = [&](const RoomCall& call) {
        if (call.name == "updateTimer") toAnn = call.arguments;
    };
    match.ann.client.MakeMaster(*match.ann.client.Player(client.Me().number));
    REQUIRE(match.Until([&] { return !toAnn.empty(); }));
    const float before = session.gameTime;
    REQUIRE(match.Until([&] { return session.gameTime < before; }));
    const double left = RoomKeys::MatchEnds.In(client.room.properties) - client.ClockSeconds();
    CHECK(std::abs(session.gameTime - left) <= 1);
    CHECK(match.Until([&] { return toAnn == MakeCall<&Match::updateTimer>(int(session.gameTime)).arguments; }));
}

TEST_CASE("before the next match one sees one's own car, and it makes room for who came first") {
    MatchWithAnn match;
    GameSession& session = *match.session;
    NetworkRigidbody& anns = match.ShowCar();
    Object &car = *session.playerCar, &camera = session.cameraControl->object;
    session.StartGamePlay();
    REQUIRE(match.Until([&] { return !session.isWayFree; }));
    match.game.Run(3);
    CHECK(Distance(camera.Position(), car.Position()) < 15);
    REQUIRE(match.Until([] { return SessionIntro::Instance->sprite3->IsActive(); }));
    anns.Teleport(car.Position(), car.Rotation());
    CHECK(match.Until([&] { return Distance(anns.object.Position(), car.Position()) > 7; }));
    CHECK_FALSE(session.isWayFree);
}

TEST_CASE("nobody reads that others are waited for once the match is over") {
    MatchWithAnn match;
    match.ann.client.Publish(match.ann.client.Me(), {PlayerKeys::LevelIsLoaded.Is(false)});
    REQUIRE(match.Until([] { return !PlayerKeys::LevelIsLoaded.In(Rooms::Client().Master()->properties); }));
    match.session->StartGamePlay();
    REQUIRE(match.Until([] { return bool(Dialogs::lastLabel); }));
    match.Say<&Match::ShowGameOver>();
    CHECK(match.Until([&] { return match.session->isGameOver; }));
    CHECK(match.Until([] { return !Dialogs::lastLabel; }));
}

TEST_CASE("who comes while a match ends sees only how it went, and takes part in the next one") {
    MatchWithAnn match;
    GameSession& session = *match.session;
    match.ann.client.Publish(match.ann.client.Me(), {PlayerKeys::LevelIsLoaded.Is(false)});
    REQUIRE(match.Until([] { return !PlayerKeys::LevelIsLoaded.In(Rooms::Client().Master()->properties); }));
    session.StartGamePlay();
    match.game.Run(2);
    REQUIRE_FALSE(session.isGameOver);
    Match::instance->ShowGameOver(); // said while his level came
    match.Wait(0.6);
    CHECK_FALSE(Dialogs::lastLabel);
    CHECK_FALSE(Object::FindAnywhere("Speedometer")->IsActive());
    CHECK_FALSE(session.restartSingle->FindChild("SaveReplay")->Get<UIButton>()->isEnabled); // nothing would be in it
    session.StartGamePlay();
    CHECK(match.Until([] { return Object::FindAnywhere("Speedometer")->IsActive(); }));
}

TEST_CASE("who hears late that the next match begins still sees its first cone") {
    MatchWithAnn match;
    GameSession& session = *match.session;
    Object::Create("lobby").Add<NetworkLobby>().SetEnabled(false);
    session.ShowGameOver();
    match.Say<&Match::ResetMultiLevelFast>();
    match.Say<&Match::SpawnCone>(Vector3(10, 0, 20), Vector3::Up);
    REQUIRE(match.Until([&] { return !session.isGameOver; }));
    CHECK(match.Until([&] { return session.nextConePickable->IsVisible(); }));
}

TEST_CASE("who looks on because a match is full drives on in it when somebody leaves") {
    MatchWithAnn match;
    GameSession& session = *match.session;
    RoomClient& client = Rooms::Client();
    match.LookOn();
    match.ShowCar().looks = "{}";
    match.Say<&Match::updateTimer>(123);
    match.Say<&Match::SpawnCone>(Vector3(10, 0, 20), Vector3::Up);
    REQUIRE(match.Until([&] { return session.gameTime == 123 && session.nextConePickable->IsVisible(); }));
    REQUIRE(match.Until([&] { return session.cars.size() == 2; }));
    CHECK(session.isWatcher);
    WatcherGui* camera = nullptr;
    REQUIRE(match.Until([&] { return (camera = Object::FindFirst<WatcherGui>()) && camera->Target; }));
    session.object.Get<RelayGUIInput>()->SetEnabled(false); // as if he had never driven here
    for (const Key next : {Key::Space, Key::RightArrow, Key::JoystickButton0, Key::JoystickButton14}) {
        CAPTURE(int(next));
        const Object* const before = camera->Target.Get();
        const InputEvent press{.kind = InputEvent::Kind::KeyDown, .key = next};
        Input::Handle(press, UICamera::Handle(press));
        CHECK(match.Until([&] { return camera->Target.Get() != before; }));
        Input::Reset();
    }
    camera->TogglePlayPause();
    REQUIRE(match.Until([&] { return camera->TargetLabel->text == "ann"; }));
    client.Master()->nickname = "anna"; // as her machine tells
    CHECK(match.Until([&] { return camera->TargetLabel->text == "anna"; }));
    Match::instance->mine.all = 3;                   // that ann has taken meanwhile
    match.Say<&Match::updateScore>(&client.Me(), 4); // that he had before his line broke
    const Ref<Object> howToWatch = Match::instance->tutorials[1];
    REQUIRE(match.Until([&] { return howToWatch->IsActive(); }));
    session.TogglePause();
    match.ann.client.Publish({RoomKeys::SessionIsBlocked.Is(true)}); // since the end of the last one
    match.ann.client.LeaveRoom();
    REQUIRE(match.Until([&] { return !session.isWatcher && session.nextConePickable->IsVisible(); }));
    CHECK(session.nextCone->Position() == Vector3(10, 0, 20));
    CHECK(session.rigidPlayer->coneCollected == 4);
    CHECK(PlayerKeys::Score.In(client.Me().properties) == 4);
    CHECK(Match::instance->mine.all == 0);
    CHECK_FALSE(howToWatch->IsActive());
    CHECK_FALSE(session.gamePaused); // a driver has more to choose there
    CHECK(session.gameTime == doctest::Approx(123).epsilon(0.05));
    CHECK(match.Until([] { return RelayGUIInput::instance->droneButton->object.IsActive(); }));
    const auto isCar = [](const auto& action) { return dynamic_cast<const CreateCarAction*>(action.get()); };
    CHECK(std::ranges::none_of(session.actions, isCar)); // hers went before his game began, so his replay has none
}

TEST_CASE("who is left without a match drives on freely, and reads so") {
    MatchWithAnn match;
    GameManager::choice.gameMode = "Cone Mode";
    Object::Create("lobby").Add<NetworkLobby>();
    Rooms::Client().LeaveRoom();
    REQUIRE(match.Until([] { return Playing::Now().playerCar && Playing::Now().gameMode == Playing::FreeMode; }));
    CHECK(NameOf(Playing::Now().choice) == "Free roam");
    for (const char* const question : {"get_time", "get_country"})
        CHECK(match.game.Logged(Text(question, ": there is no server to ask")));
}

TEST_CASE("the lens that shows a winner doesn't stay for who looks on") {
    MatchWithAnn match;
    match.ShowCar();
    match.LookOn();
    GameSession& session = *match.session;
    REQUIRE(match.Until([&] { return session.gameStarted && session.cameraControl->isDirectorMode; }));
    const float usual = Camera::Main()->fieldOfView;
    Object::FindFirst<HideGuiButton>()->OnClick();
    match.Say<&Match::ShowGameOver>();
    REQUIRE(match.Until([&] { return !session.cameraControl->isDirectorMode; }));
    CHECK_FALSE(HideGuiButton::IsHidden());  // he reads who has won
    Camera::Main()->fieldOfView = usual / 2; // she is far away
    match.Say<&Match::ResetMultiLevelFast>();
    REQUIRE(match.Until([&] { return !session.isGameOver && session.cameraControl->isDirectorMode; }));
    CHECK(Camera::Main()->fieldOfView == usual);
}

TEST_CASE("who looks on uses up no nitrous, smoke or effects by a key") {
    MatchWithAnn match;
    match.ShowCar();
    match.LookOn();
    GameSession& session = *match.session;
    match.Say<&Match::SpawnCone>(Vector3(10, 0, 20), Vector3::Up);
    REQUIRE(match.Until([&] { return session.gameStarted && session.nextConePickable->IsVisible(); }));
    for (const char* const use : {"NosButtonClicked", "SmokeButtonClicked", "EffectButtonClicked"})
        session.object.Send(use);
    const Abilities& abilities = *session.abilities;
    CHECK(abilities.nos.consumed + abilities.smoke.consumed + abilities.effect.consumed == 0);
}

TEST_CASE("who only looked on and comes back to drive has no cones yet") {
    MatchWithAnn match;
    RoomClient& ann = match.ann.client;
    ann.Publish(ann.Me(), {PlayerKeys::Watcher.Is(true), PlayerKeys::Score.Is(-1)});
    match.LetAnnGo();
    ann.Me().properties.clear();
    ann.JoinRoom("house");
    REQUIRE(match.Until([&] { return Rooms::Client().players.size() == 2 && ann.State() == RoomState::InRoom; }));
    CHECK(PlayerKeys::Score.In(Rooms::Client().Player(ann.Me().number)->properties) == 0);
}

TEST_CASE("who comes back into a match goes on with his cones, but once it is over he begins the next one without") {
    for (const bool isOver : {false, true}) {
        CAPTURE(isOver);
        MatchWithAnn match;
        RoomClient& ann = match.ann.client;
        ann.Publish(ann.Me(), {PlayerKeys::Score.Is(3)});
        match.LetAnnGo();
        if (isOver) match.session->ShowGameOver();
        ann.Me().properties.clear();
        ann.JoinRoom("house");
        REQUIRE(match.Until([&] { return Rooms::Client().players.size() == 2 && ann.State() == RoomState::InRoom; }));
        CHECK(PlayerKeys::Score.In(Rooms::Client().Player(ann.Me().number)->properties) == (isOver ? 0 : 3));
    }
}

TEST_CASE("who pauses while others play lets go of the throttle") {
    MatchWithAnn match("Free");
    const CarControl& car = *match.session->carControl;
    Input::Handle({.kind = InputEvent::Kind::KeyDown, .key = Key::UpArrow}, false);
    CHECK(match.Until([&] { return car.Speed() > 5; }));
    match.session->TogglePause();
    CHECK(match.Until([&] { return car.motorInput == 0; }));
    match.session->TogglePause();
    CHECK(match.Until([&] { return car.motorInput == 1; }));
    Input::Reset();
}

TEST_CASE("a cone that a car rolls into while its driver pauses isn't cheered for ever after") {
    MatchWithAnn match;
    match.session->TogglePause();
    match.session->object.Send("coneCollected", match.session->rigidPlayer.Get());
    match.session->TogglePause();
    CHECK_FALSE(match.session->coneSpree->coneSpreeLabel->IsEnabled());
    CHECK(match.session->rigidPlayer->coneCollected == 1);
}

TEST_CASE("who ends his game in the middle of a match has given it up, as who goes home") {
    const MatchWithAnn match;
    NetworkLobby::IgnoreRooms.clear();
    match.session->Leave();
    CHECK(std::exchange(NetworkLobby::IgnoreRooms, {}) == std::vector<std::string>{"house"});
}

TEST_CASE("who goes on in another game reads so in the one whose match it ends, and not that there is no server") {
    MatchWithAnn match;
    NetworkLobby& lobby = Object::Create("lobby").Add<NetworkLobby>();
    lobby.SetEnabled(false);
    lobby.object.KeepAcrossScenes();
    match.company.Add("game", match.rooms.server.Address());
    REQUIRE(match.Until([] { return Scene::Name() == "MainmenuGarage" && Dialogs::lastLabel; }));
    CHECK(Dialogs::lastLabel->GetInChildren<UILabel>()->text == Translations::Get("PlaysElsewhere"));
}

TEST_CASE("the end of a match ends a pause, and nobody has won who shares the first place") {
    MatchWithAnn match;
    match.session->TogglePause();
    match.Say<&Match::ShowGameOver>();
    REQUIRE(match.Until([&] { return match.session->isGameOver; }));
    CHECK((!match.session->gamePaused && Match::IsDraw()));
    const auto firstPlaces = [] {
        std::ptrdiff_t count = 0;
        for (const RankBoard* const board : Object::FindAll<RankBoard>())
            count += std::ranges::count_if(board->rankRows, [](const Ref<Object>& row) {
                return row->IsActive() && row->FindChild("Label")->Get<UILabel>()->text.find("1 ") != std::string::npos;
            });
        return count;
    };
    CHECK(match.Until([&] { return firstPlaces() == 2; }));
    match.Say<&Match::updateScore>(&match.ann.client.Me(), 1);
    CHECK(match.Until([&] { return !Match::IsDraw() && firstPlaces() == 1; }));
}

TEST_CASE("with two clubs, badges and a wheel on the screen, everything on and about the board can be read") {
    MatchWithAnn match;
    for (const char* const name : {"alexander_petrov", "cat", "dan", "eve"}) {
        RoomClient& guest = match.company.Add(name, match.rooms.server.Address()).client;
        const std::string club = *name < 'd' ? "Foxes" : "Hawks";
        guest.Publish(guest.Me(), {PlayerKeys::ClubID.Is(club), PlayerKeys::Score.Is(12), PlayerKeys::Platform.Is("PC"),
                                   PlayerKeys::Badges[0].first.Is(true)});
    }
    controlType = "Steering";
    Object::Find("MAIN")->Send("UpdateControlSettings");
    const Object& display = *Object::Find("MAIN/Hud");
    REQUIRE(match.Until([&] { return display.FindChild("RankBoard/Eighth")->IsActive(); }));
    match.game.Run(2);
    const auto boxOf = [&](const char* part) { return UIBoundsOf(*display.FindChild(part)).value(); };
    CHECK(boxOf("RankBoard/Second/Device").high.x < boxOf("RankBoard/Second/Badge").low.x);
    CHECK(boxOf("RankBoard/Second/Badge").high.x < boxOf("RankBoard/Second/Value").low.x);
    for (const UILabel* const text : display.FindChild("RankBoard")->GetAllInChildren<UILabel>())
        CHECK_FALSE(text->Block().isCut);
    const Rect last = boxOf("RankBoard/Eighth");
    CHECK(last.high.x < boxOf("Chat/Open").low.x);
    CHECK(last.low.y > UIBoundsOf(*Object::Find("Anchor - Bottom Left - CarControls/Wheel"))->high.y);
}

TEST_CASE("who shares the first place sees his own car at the end of a match, and nobody to like") {
    MatchWithAnn match;
    RoomClient& bob = match.company.Add("bob", match.rooms.server.Address()).client;
    REQUIRE(match.Until([] { return Rooms::Client().players.size() == 3; }));
    RoomClient& client = Rooms::Client();
    CHECK(Match::Winner() == &client.Me());
    client.Publish(client.Me(), {PlayerKeys::Watcher.Is(true)});
    CHECK(Match::Winner() != &client.Me()); // who looks on has no car
    bob.Publish(bob.Me(), {PlayerKeys::Score.Is(1)});
    CHECK(match.Until([] { return Match::Winner()->nickname == "bob"; }));
}

TEST_CASE("who comes after the end of a match isn't in its result, but in the next match") {
    MatchWithAnn match;
    match.Say<&Match::ShowGameOver>();
    REQUIRE(match.Until([&] { return match.session->isGameOver; }));
    match.company.Add("bob", match.rooms.server.Address());
    REQUIRE(match.Until([] { return Rooms::Client().players.size() == 3; }));
    CHECK(Match::GetStandings().size() == 2);
    match.session->StartGamePlay();
    CHECK(match.Until([] { return Match::GetStandings().size() == 3; }));
}

TEST_CASE("the winner can be liked until he leaves") {
    MatchWithAnn match;
    match.ShowCar().looks = "{}";
    match.Say<&Match::updateScore>(&match.ann.client.Me(), 1);
    REQUIRE(match.Until([&] { return match.session->cars.size() == 2 && Match::Winner()->nickname == "ann"; }));
    match.Say<&Match::ShowGameOver>();
    const Ref<Object>& like = Match::instance->likeButton;
    REQUIRE(match.Until([&] { return like->IsActiveItself(); }));
    match.ann.client.LeaveRoom();
    CHECK(match.Until([&] { return !like->IsActiveItself(); }));
}

TEST_CASE("what the others say about the result of a match is read beside it") {
    MatchWithAnn match;
    match.Say<&Match::ShowGameOver>();
    REQUIRE(match.Until([&] { return match.session->isGameOver; }));
    const std::vector<ChatMessage> lines{{.SenderName = "ann", .Message = "Well played!"}};
    ChatManager::OnReceiveChatMessage.Raise(ChatManager::RoomChannel(), lines);
    const auto isRead = [] {
        const std::vector<UILabel*> labels = Object::FindAll<UILabel>();
        return std::ranges::any_of(labels, [](const UILabel* label) { return label->text.ends_with("Well played!"); });
    };
    CHECK(match.Until(isRead));
}

TEST_CASE("the result of a match names its winner, whose last cone may be heard of only then, also when he has left") {
    MatchWithAnn match;
    RoomClient& ann = match.ann.client;
    match.Say<&Match::ShowGameOver>();
    REQUIRE(match.Until([&] { return match.session->isGameOver; }));
    const UILabel& result = *match.session->restartSingle->GetInChildren<GameSummary>()->result;
    const Object& best = *match.session->restartSingle->GetInChildren<RankBoard>()->rankRows[1];
    const auto isHers = [&] {
        return result.text.find("ann") != result.text.npos &&
               best.FindChild("Label")->Get<UILabel>()->text.ends_with("1  ann");
    };
    REQUIRE(match.Until([&] { return best.IsActive() && !isHers(); }));
    ann.Publish(ann.Me(), {PlayerKeys::Score.Is(1)});
    REQUIRE(match.Until(isHers));
    ann.LeaveRoom();
    REQUIRE(match.Until([] { return Rooms::Client().players.size() == 1; }));
    match.game.Run(30);
    CHECK(isHers());
    Translations::SwitchLanguageTo(LanguageCode::ES);
    match.game.Run();
    CHECK(result.text.find("ann") != result.text.npos);
    CHECK(result.text.find("WINS") == result.text.npos);
    Match::instance->updateScore(&Rooms::Client().Me(), 2);
    match.game.Run(30);
    CHECK(best.FindChild("Value")->Get<UILabel>()->text == "2");
    CHECK(result.text.find("ann") == result.text.npos);
}

TEST_CASE("who has won a match reads so until the shutter has closed before the next place") {
    MatchWithAnn match;
    NetworkLobby& lobby = Object::Create("lobby").Add<NetworkLobby>();
    lobby.SetEnabled(false);
    Match::instance->updateScore(&Rooms::Client().Me(), 2);
    match.session->ShowGameOver();
    match.Say<&Match::ResetMultiLevel>(std::string("SkiVarnoRizid"));
    REQUIRE(match.Until([&] { return lobby.isLoading; }));
    match.game.Run(2);
    REQUIRE(GameSession::instance.Get() == match.session);
    CHECK(SaysWon(*match.session));
}

TEST_CASE("who comes last to the next place doesn't show the others his cones of the last match there") {
    MatchWithAnn match;
    NetworkLobby& lobby = Object::Create("lobby").Add<NetworkLobby>();
    lobby.SetEnabled(false);
    RoomPlayer& me = Rooms::Client().Me();
    RoomProperties& seen = match.ann.client.players.at(me.number).properties;
    Match::instance->updateScore(&me, 2);
    REQUIRE(match.Until([&] { return PlayerKeys::Score.In(seen) == 2; }));
    PlayerKeys::Score.Set(seen, 0); // she has begun anew already
    lobby.OnLevelLoaded();
    REQUIRE(match.Until([&] { return PlayerKeys::AnyLevelIsLoaded.In(seen); }));
    CHECK(PlayerKeys::Score.In(seen) == 0);
}

TEST_CASE("who comes into a room as soon as his game has begun stays there") {
    GameWithAnn friends;
    NetworkLobby& lobby = Object::Create("lobby").Add<NetworkLobby>();
    lobby.SetEnabled(false); // it would ask a server
    lobby.NextState("InitState");
    friends.game.Run(60);
    CHECK(Rooms::AreWeInside());
}

TEST_CASE("a match's replay shows all again, forwards and back: a pause, who came meanwhile with his lamps on, cones") {
    MatchWithAnn match;
    GameManager::Instance(); // keeps the log
    GameSession* session = match.session;
    const auto whatIsSeen = [&session] {
        std::string seen = Text("cones ", session->rigidPlayer->coneCollected);
        for (const Ref<NetworkRigidbody>& car : session->cars) {
            if (!car || car->IsPlayer || !car->object.IsActive()) continue;
            const CarControl& control = *car->object.Get<CarControl>();
            seen += Text("; ann", control.lightsOn ? " with lamps" : "", ", gear ", control.gearInput);
        }
        return seen;
    };
    struct Moment {
        float time;
        Vector3 place;
        std::string seen;
    };
    std::vector<Moment> moments;
    const auto play = [&] {
        const float end = session->CurrentTime + 1;
        REQUIRE(match.Until([&] { return session->CurrentTime > end; }));
        moments.push_back({session->CurrentTime, session->playerCar->Position(), whatIsSeen()});
    };
    play();
    session->TogglePause(); // the match goes on
    session->rigidPlayer->rigidbody()->SetVelocity(session->playerCar->Forward() * 10);
    NetworkRigidbody& anns = match.ShowCar();
    match.Call<&NetworkRigidbody::DressCopy>(ToJson(CarLooks()));
    match.Tell({.position = {20, 0.1f, 20}, .rotation = DataCompressor::Compress(Quaternion()), .flags = 0b100100});
    REQUIRE(match.Until([&] { return anns.sessionId != 0; }));
    play();
    session->TogglePause();
    match.Say<&Match::SpawnCone>(session->playerCar->Position(), Vector3::Up);
    REQUIRE(match.Until([&] { return session->rigidPlayer->coneCollected == 1; }));
    play();
    match.game.Run(10);
    CHECK(moments.back().seen == "cones 1; ann with lamps, gear -1");
    CHECK(Distance(moments[0].place, moments[1].place) > 3);

    Rooms::Client().LeaveRoom();
    WatchReplay(match.game);
    for (const std::size_t at : {0, 1, 2, 1, 0, 2, 0}) {
        CAPTURE(at);
        ReplayPlayer::Seek(moments[at].time);
        CHECK(whatIsSeen() == moments[at].seen);
        CHECK(Distance(session->playerCar->Position(), moments[at].place) < 0.5f);
    }
}

TEST_CASE(
    "a match's replay counts what a driver had before the player came and a cone at which both were, until he goes") {
    MatchWithAnn match;
    GameManager::Instance(); // keeps the log
    const int ann = match.ann.client.Me().number;
    const auto has = [&](int cones) {
        return match.Until([&] { return PlayerKeys::Score.In(Rooms::Client().players.at(ann).properties) == cones; });
    };
    match.Say<&Match::updateScore>(&match.ann.client.Me(), 6);
    REQUIRE(has(6)); // before her car is there
    match.ShowDressedCar();
    match.game.Run(10);
    const float came = match.session->CurrentTime;
    REQUIRE_FALSE(match.session->nextConePickable->IsVisible()); // it was taken here
    match.Say<&Match::ICollectTheCone2>(7, std::string());
    REQUIRE(has(7));
    match.game.Run(10);
    const float had = match.session->CurrentTime;
    match.game.Run(10);
    match.ann.client.LeaveRoom();
    REQUIRE(match.Until([] { return Rooms::Client().players.size() == 1; }));
    match.game.Run(10);

    Rooms::Client().LeaveRoom();
    WatchReplay(match.game);
    for (const auto& [time, cones] : {std::pair(ReplayPlayer::Instance().lastTime, 0), {came, 6}, {had, 7}}) {
        CAPTURE(time);
        ReplayPlayer::Seek(time);
        CHECK(Match::GetStandings().front().cones == cones);
    }
}

TEST_CASE("a match's replay shows already in the countdown how long the match was") {
    MatchWithAnn match;
    GameManager::Instance(); // keeps the log
    RoomKeys::GameTime.Set(Rooms::Client().room.properties, 120);
    match.session->StartGamePlay();
    REQUIRE(match.Until([&] { return match.session->gameStarted; }));
    match.game.Run(10);

    Rooms::Client().LeaveRoom();
    Rooms::Client().room = {};
    WatchReplay(match.game);
    ReplayPlayer::Seek(ReplayPlayer::Instance().startTime);
    CHECK(match.session->gameTime == 120);
}

TEST_CASE("who looks at a replay between two matches is asked first, since he leaves the others for it") {
    MatchWithAnn match;
    GameSessionData replay = SomeReplays::Long(1, 0.1f);
    REQUIRE(Replays::SaveReplay(replay, 0));
    match.session->ShowGameOver();
    ReplayHistory& page = *Object::Spawn("replay/ReplayHistory")->Get<ReplayHistory>();
    match.game.Run(40);
    page.AskToWatch(0);
    REQUIRE_FALSE(GameManager::IsFullReplay);
    CHECK(Dialogs::lastMsg->name == "Messages/WatchReplay");
}

TEST_CASE("a replay counts each cone once, whatever was played before in its level") {
    MatchWithAnn match;
    Rooms::Client().Disconnect();
    for (const char* const played : {"time", "multiplayer", "time"}) {
        CAPTURE(played);
        GameSessionData replay = SomeReplays::Long(1, 0.2f);
        GetFirstAction<SessionInitializeAction>(replay.actions)->Choice.gameLogicType = played;
        auto taken = std::make_shared<CollectConeAction>();
        taken->TimeStart = taken->TimeEnd = 5;
        replay.actions.push_back(std::move(taken));
        ReplayPlayer::Instance().ShowFullReplay(std::move(replay));
        match.game.Run(5);
        ReplayPlayer::Seek(8);
        CHECK(match.session->rigidPlayer->coneCollected == 1);
    }
}

TEST_CASE("a match's replay shows whose car burned") {
    MatchWithAnn match;
    GameManager::Instance(); // keeps the log
    const GameSession& session = *match.session;
    NetworkRigidbody& anns = match.ShowDressedCar();
    REQUIRE(match.Until([&] { return session.isWayFree; }));
    match.Call<&FlameCreator::Ignite>();
    REQUIRE(match.Until([&] { return anns.object.Get<FlameCreator>()->IsOnFire(); }));
    const float lit = session.CurrentTime;
    const int annsId = anns.sessionId;
    REQUIRE(match.Until([&] { return session.CurrentTime > lit + 1.5f; }));

    Rooms::Client().LeaveRoom();
    WatchReplay(match.game);
    ReplayPlayer::Seek(lit + 1);
    match.game.Run();
    CHECK(CarOf(session, annsId)->object.Get<FlameCreator>()->IsOnFire());
    CHECK_FALSE(session.playerCar->Get<FlameCreator>()->IsOnFire());
}

TEST_CASE("a match's replay shows the others' coloured smoke and their nitrous, forwards and back") {
    MatchWithAnn match;
    GameManager::Instance(); // keeps the log
    const GameSession& session = *match.session;
    NetworkRigidbody& anns = match.ShowDressedCar();
    REQUIRE(match.Until([&] { return session.isWayFree; }));
    using State = CarPhysicsController::CarPhysicsState;
    const std::vector<Color> green(5, Color(0, 1, 0));
    const auto burns = [](const Object& car) {
        return car.Get<CarPhysicsController>()->carPhysicsState() == State::Noose;
    };
    match.Call<&CarSmoke::ApplySmokeRPC>(1.0f, SerializeColors(green));
    match.Call<&CarPhysicsController::ChangeStateRPC>(int(State::Noose));
    REQUIRE(match.Until([&] { return burns(anns.object) && anns.object.Get<CarSmoke>()->IsRunning(); }));
    const float began = session.CurrentTime;
    REQUIRE(match.Until([&] { return session.CurrentTime > began + 1; }));
    match.Call<&CarPhysicsController::ChangeStateRPC>(int(State::Normal));
    REQUIRE(match.Until([&] { return !burns(anns.object); }));
    const int annsId = anns.sessionId;
    REQUIRE(match.Until([&] { return session.CurrentTime > began + 3; }));

    Rooms::Client().LeaveRoom();
    WatchReplay(match.game);
    for (const auto& [moment, isOn] : {std::pair(0.5f, true), {2.5f, false}, {0.6f, true}, {-0.3f, false}}) {
        CAPTURE(moment);
        ReplayPlayer::Seek(began + moment);
        match.game.Run();
        const Object& car = CarOf(session, annsId)->object;
        CHECK(burns(car) == isOn);
        CHECK(car.Get<CarSmoke>()->IsRunning() == isOn);
        CHECK(car.Get<CarVisuals>()->smokeColor.r == (isOn ? 0 : 1)); // it is white else
        CHECK_FALSE(session.playerCar->Get<CarSmoke>()->IsRunning());
    }
}

TEST_CASE("whatever numbers others tell, a match's replay can be read again") {
    MatchWithAnn match;
    GameManager::Instance(); // keeps the log
    const GameSession& session = *match.session;
    constexpr float huge = 1e10f, none = std::numeric_limits<float>::quiet_NaN();
    const auto isWhole = [&] { // once all is heard that was said before this cone
        const Vector3 cone = session.nextCone->Position() + Vector3(5, 0, 0);
        match.Say<&Match::SpawnCone>(cone, Vector3::Up);
        REQUIRE(match.Until([&] { return session.nextCone->Position() == cone; }));
        match.game.Run(3);
        GameSessionData replay;
        replay.FillFrom(session);
        try {
            return GameSessionData::Read(replay.Write()).actions.size() == session.actions.size();
        } catch (const std::runtime_error&) {
            return false;
        }
    };
    CHECK(isWhole());
    SUBCASE("a cone") { match.Say<&Match::SpawnCone>(Vector3(0, huge, 0), Vector3::Up); }
    SUBCASE("the time that is left") { match.Say<&Match::updateTimer>(std::numeric_limits<int>::max()); }
    SUBCASE("a dent") {
        match.ShowDressedCar();
        match.Call<&CarDamage::Dent>(Vector3(0, 0.5f, 2), Vector3(0, 0, none));
    }
    SUBCASE("cars") {
        for (const Pose& place : {Pose({huge, 0, 0}), Pose({0, 0.1f, 20}, Quaternion(0, 9e4f, 0, 0))}) {
            match.view = match.ann.client.NewView();
            match.ann.client.Create(match.view, "StreetComet", place);
            match.Call<&NetworkRigidbody::DressCopy>(ToJson(CarLooks()));
        }
        CHECK(
            match.Until([&] { return match.game.Logged("nobody here takes the call DressCopy"); })); // the first one's
    }
    CHECK(isWhole());
}

TEST_CASE("a driver reads who likes how he drives, and can look at the others' cars") {
    MatchWithAnn match("Free");
    const Ref<Object>& like = GUIManager::instance->likesAnimation;
    match.Say<&Match::IGotLike>();
    REQUIRE(match.Until([&] { return like->IsActive(); }));
    CHECK(like->GetInChildren<UILabel>()->text == "ann");
    const auto wait = [&, began = Time::Now()](double until) {
        match.Until([&] { return Time::Now() > began + until; });
    };
    wait(1.5);
    match.Say<&Match::IGotLike>(); // a second heart stays as long as the first
    wait(2.8);
    CHECK(like->IsActive());
    CHECK(match.Until([&] { return !like->IsActive(); }));

    NetworkRigidbody& car = match.ShowCar();
    ChangeTarget& change = *ChangeTarget::instance;
    change.TargetNext();
    CHECK((change.Target == &car.object && change.targetName->text == "ann"));
    change.TargetNext();
    CHECK((!change.Target && change.targetName->text.empty()));
    change.TargetNext();
    match.session->cameraControl->Next();
    CHECK(match.Until([&] { return !change.Target; }));
    CHECK(match.session->cameraControl->m_currCamera == CameraControl::Dash);
    Match::Running()->Like(car);
    CHECK(match.Until([&] { return match.ann.HeardOf("IGotLike"); }));
}

TEST_CASE("who comes to drive with others begins beside one, and both see each other") {
    MatchWithAnn match("Free");
    const Object& ann = match.ShowCar().object;
    match.session->StartGamePlay();
    REQUIRE(match.Until([&] { return match.session->gameStarted; }));
    const Object& player = *match.session->playerCar;
    const Vector3 way = ann.Position() - player.Position();
    CHECK(way.Length() < 16);
    CHECK(Dot(way.Normalized(), player.Forward()) > 0.7f);
    CHECK(Dot(-way.Normalized(), ann.Forward()) > 0.7f);

    ann.Get<RigidBody>()->SetVelocity(ann.Forward() * 20); // she drives: nobody appears before her
    const std::optional<Pose> behind = Match::PlaceBeside(*ann.Get<NetworkRigidbody>());
    REQUIRE(behind);
    CHECK(Dot(ann.Position() - behind->position, ann.Forward()) > 5);
    CHECK(Dot(behind->rotation * Vector3::Forward, ann.Forward()) > 0.99f);
}

TEST_CASE("two who come to drive with a friend at the same moment don't begin on each other's roof") {
    MatchWithAnn match("Free");
    RoomClient& ann = match.ann.client;
    const Object& friends = match.ShowCar().object;
    ann.Publish(ann.Me(), {PlayerKeys::LevelIsLoaded.Is(false)}); // so that the start waits for her
    match.session->StartGamePlay();
    const Object& player = *match.session->playerCar;
    REQUIRE(match.Until([&] { return Distance(player.Position(), friends.Position()) < 16; }));
    const int view = ann.NewView();
    ann.Create(view, "StreetComet", player.WorldPose());
    REQUIRE(match.Until([&] { return NetworkView::Find(view); }));
    ann.Publish(ann.Me(), {PlayerKeys::LevelIsLoaded.Is(true)});
    REQUIRE(match.Until([&] { return match.session->gameStarted; }));
    CHECK(Distance(player.Position(), NetworkView::Find(view)->object.Position()) > 4);
}

TEST_CASE("who comes to a friend beside the race course begins near him on the road") {
    MatchWithAnn match("Free", "track1");
    NetworkRigidbody& ann = match.ShowCar();
    ann.object.SetWorldPose({{-129, 2, 151}, {}}); // she looks at the grass
    const std::optional<Pose> place = Match::PlaceBeside(ann);
    REQUIRE(place);
    const Vector3 way = ann.object.Position() - place->position;
    CHECK(way.Length() < 16);
    CHECK(Dot(way.Normalized(), place->rotation * Vector3::Forward) > 0.95f);
}

TEST_CASE("friends push one ball on the frozen lake") {
    MatchWithAnn match("Free", "SkiVarnoRizid");
    RPCBall* const ball = Object::FindFirst<RPCBall>();
    REQUIRE(ball);
    RigidBody& body = *ball->object.Get<RigidBody>();
    match.view = ball->object.Get<NetworkView>()->id;
    match.Call<&RPCBall::SendCollisionInfo>(Vector3(20, 0, 0));
    CHECK(match.Until([&] { return body.Velocity().x > 2; }));

    RigidBody& car = *match.session->rigidPlayer->rigidbody();
    match.session->rigidPlayer->Teleport(ball->object.Position() - Vector3(6, 1.2f, 0), Quaternion::Euler({0, 90, 0}));
    car.SetVelocity({20, 0, 0});
    CHECK(match.Until([&] { return match.ann.HeardOf("SendCollisionInfo"); }));
}

TEST_CASE("who comes later sees the ball that others play with, also when the friend who called for it has gone") {
    MatchWithAnn match("Free");
    RoomClient& ann = match.ann.client;
    match.view = Object::FindFirst<BallSpawnPoint>()->object.Get<NetworkView>()->id;
    match.Call<&BallSpawnPoint::SpawnBall>(ann.Clock());
    REQUIRE(match.Until([] { return bool(NetworkBall::MyBall); }));
    match.LetAnnGo();
    ann.JoinRoom("house");
    CHECK(match.Until([&] { return match.ann.HeardOf("SpawnBall"); }));
}

TEST_CASE("who comes later finds crates broken that others have broken, and tells who comes after him") {
    MatchWithAnn match("Free");
    Restock& crates = *Restock::At({-16, 0, 22});
    const auto whole = [&] { return crates.told.value_or(0); };
    REQUIRE(match.Until([&] { return std::popcount(unsigned(whole())) > 4; }));
    match.Say<&Match::ShowStock>(crates.object.Position(), std::int32_t(0b101));
    CHECK(match.Until([&] { return whole() == 0b101; }));
    match.LetAnnGo();
    match.ann.client.JoinRoom("house");
    CHECK(match.Until([&] { return match.ann.HeardOf("ShowStock"); }));
    Playing::begins.Raise(); // the next match
    CHECK(match.Until([&] { return std::popcount(unsigned(whole())) > 4; }));
}

TEST_CASE("the best climb counts among friends") {
    MatchWithAnn match("Free");
    const auto best = [] { return PlayerKeys::RallyTime.In(Rooms::Client().Me().properties); };
    for (const auto& [seconds, counts] : {std::pair(42.4, 42.4), {45.0, 42.4}, {0.0, 42.4}, {40.1, 40.1}}) {
        Match::Running()->SaveRallyTime(seconds);
        CHECK(best() == counts);
    }
}

TEST_CASE("opponents lap the race course while friends drive there, whoever leads the room") {
    MatchWithAnn match("Free", "track1");
    const int layla = match.ann.client.NewView();
    match.ann.client.Create(layla, "AICars/Easy/Layla", Pose({0, 3, 147}));
    REQUIRE(match.Until([&] { return NetworkView::Find(layla); }));
    CHECK(!Match::CarOf(Rooms::Client().Master())); // she is nobody's own car
    match.game.Run(100);
    CHECK(FollowCone::allInstances.size() == 1);

    match.ann.client.LeaveRoom();
    REQUIRE(match.Until([&] { return FollowCone::allInstances.size() == 5; }));
    CHECK(match.session->cars.size() == 6);
    // Somebody has parked on their way.
    const RacingSystem& course = *RacingSystem::instance;
    const RacingLineNode place = course.line->GetNode(0.02f);
    match.session->rigidPlayer->Teleport(place.position + Vector3::Up, place.rotation);
    match.game.Run(50 * 90); // a lap and more
    CHECK(Distance(match.session->playerCar->Position(), place.position) < 4);
    for (std::size_t i = 0; i < 5; ++i) { // they began at equal distances, the last ones before the line
        const FollowCone& driver = *FollowCone::allInstances[i];
        CAPTURE(driver.name);
        const float began = (float(i) + 0.5f) / 5 - (i > 2 ? 1 : 0);
        CHECK(driver.object.Get<AI4OrvikVehiclePhysics>()->AI.progress.Total() > began + 0.8f);
        CHECK(driver.object.Get<NetworkView>()->id != 0);
    }
    CHECK(match.session->isWayFree);
}

TEST_CASE("the room's master has friends' machines drive opponents, and only those of the course") {
    MatchWithAnn match("Free", "track1");
    RoomPlayer& me = Rooms::Client().Me();
    const auto order = [&](RoomPlayer& player, const char* driver, const Pose& place = Pose({0, 3, 147})) {
        match.Say<&InstantiatePrefab::createAIOnClient>(&player, std::string(driver), place.position, place.rotation);
        match.Wait(0.3);
        return FollowCone::allInstances.size();
    };
    CHECK(order(*Rooms::Client().Master(), "Easy/Layla") == 0);
    CHECK(order(me, "../StreetComet") == 0);
    CHECK(match.Until([&] { return match.game.Logged("car model is not found ../StreetComet"); }));
    CHECK(order(me, "Easy/Layla", Pose({1e30f, 3, 147})) == 0);
    CHECK(order(me, "Easy/Layla", Pose({0, 3, 147}, Quaternion(0, std::nanf(""), 0, 1))) == 0);
    order(me, "Easy/Layla");
    CHECK(match.Until([] { return FollowCone::allInstances.size() == 1; }));
    CHECK(order(me, "Easy/Layla") == 1);
    CHECK(FollowCone::allInstances[0]->object.Get<NetworkView>()->IsMine());

    // Now this machine is the master. Ann's doesn't do what it is told, so the others come here after all.
    match.ann.client.MakeMaster(match.ann.client.players.at(me.number));
    REQUIRE(match.Until([] { return Rooms::Client().IsMaster(); }));
    REQUIRE(match.Until([] { return FollowCone::allInstances.size() == 3; }));
    match.Wait(2);
    CHECK(FollowCone::allInstances.size() == 3);
    CHECK(match.Until([] { return FollowCone::allInstances.size() == 5; }));

    // Whoever comes later gets some, too.
    RoomClient& friends = match.ann.client;
    friends.LeaveRoom();
    REQUIRE(match.Until([&] { return friends.RoomName().empty() && Rooms::Client().players.size() == 1; }));
    match.Wait(1.5);
    CHECK(FollowCone::allInstances.size() == 5);
    friends.JoinRoom("house");
    REQUIRE(match.Until([&] { return friends.State() == RoomState::InRoom; }));
    friends.Publish(friends.Me(), {PlayerKeys::LevelIsLoaded.Is(true)});
    CHECK(match.Until([] { return FollowCone::allInstances.size() == 3; }));
}

TEST_CASE("each match in the desert has its cones and its start elsewhere") {
    MatchWithAnn match("", "SandDuneDrift");
    match.ann.client.LeaveRoom();
    REQUIRE(match.Until([] { return Rooms::Client().IsMaster(); }));
    std::vector<Vector3> middles;
    for (int round = 0; round < 2; ++round) {
        const Vector3 middle = middles.emplace_back(ConeLocator::Middle());
        REQUIRE(match.Until([&] { return match.session->nextConePickable->IsVisible(); }));
        CHECK(Distance(match.session->nextCone->Position(), middle) < 80);
        const Vector3 way = middle - match.session->playerCar->Position();
        CHECK(way.Length() < 80);
        const float ahead = Dot(match.session->playerCar->Forward(), Horizontal(way).Normalized());
        CHECK((ahead > 0.9f || way.Length() < 8)); // beside the middle a car that settles on a slope looks past it
        Match::Running()->ShowGameOver();
        match.session->StartGamePlay();
        REQUIRE(match.Until([&] { return match.session->gameStarted && !match.session->isGameOver; }));
    }
    CHECK(Distance(middles[0], middles[1]) > 100);
}

TEST_CASE("the first cone of a match stands before nobody's bonnet, also where each of a level's areas has its car") {
    for (const char* const track : {"SkiVarnoRizid", "Emirates"}) {
        CAPTURE(std::string(track));
        MatchWithAnn match("", track);
        RoomClient& ann = match.ann.client;
        std::vector<int> views;
        for (const ConeLocator* const area : ConeLocator::all) {
            const Vector3& middle = area->object.Position();
            CHECK(Distance(middle, ConeLocator::Middle()) < 50); // where all look at the start
            ann.Create(views.emplace_back(ann.NewView()), "StreetComet", Pose({middle.x, 0.2f, middle.z}));
        }
        REQUIRE(match.Until([&] { return NetworkView::Find(views.back()); }));
        ann.MakeMaster(*ann.Player(Rooms::Client().Me().number));
        REQUIRE(match.Until([] { return Rooms::Client().IsMaster(); }));
        Match::instance->PlaceCone();
        for (const int view : views)
            CHECK(Distance(match.session->nextCone->Position(), NetworkView::Find(view)->object.Position()) > 8);
    }
}

TEST_CASE("who leaves before his car is known takes nobody else's with him") {
    MatchWithAnn match;
    const int car = match.ann.client.NewView();
    match.ann.client.Create(car, "LandCruiser", {});
    REQUIRE(match.Until([&] { return NetworkView::Find(car); }));
    match.ann.client.LeaveRoom();
    REQUIRE(match.Until([&] { return !NetworkView::Find(car); }));
    match.game.Run(0.1f);
    CHECK(match.session->playerCar);
}

TEST_CASE("who comes while the master's machine hangs hears from each driver how many cones he has") {
    MatchWithAnn match; // she leads, and says nothing
    RoomClient& client = Rooms::Client();
    client.Publish(client.Me(), {PlayerKeys::Score.Is(3)});
    RoomGuest bob("bob", match.rooms.server.Address());
    REQUIRE(PlayUntil({&bob}, [&bob] { return bob.client.IsConnected(); }));
    bob.client.JoinRoom("house");
    REQUIRE(PlayUntil({&bob}, [&bob] { return bob.client.State() == RoomState::InRoom; }));
    RoomPlayer& me = *bob.client.Player(client.Me().number);
    PlayerKeys::Score.Set(me.properties, 0); // as everybody's when his own match begins
    CHECK(match.Until([&] {
        bob.client.Dispatch();
        return PlayerKeys::Score.In(me.properties) == 3;
    }));
}

TEST_CASE("another player leads when the master's machine hangs, and not before") {
    MatchWithAnn match;
    const auto hasSaid = [&](std::int64_t secondsAgo) {
        const std::int64_t then = static_cast<std::int64_t>(match.ann.client.ClockSeconds()) - secondsAgo;
        match.ann.client.Publish(match.ann.client.Me(), {PlayerKeys::ServerTime.Is(then)});
        REQUIRE(
            match.Until([then] { return PlayerKeys::ServerTime.In(Rooms::Client().Master()->properties) == then; }));
    };
    hasSaid(2);
    match.game.Run(80);
    CHECK(!Rooms::Client().IsMaster());
    hasSaid(20);
    CHECK(match.Until([] { return Rooms::Client().IsMaster(); }));
}

TEST_CASE("who no longer leads when the next cone is due sees none that nobody else has") {
    MatchWithAnn match;
    RoomClient &client = Rooms::Client(), &ann = match.ann.client;
    const GameSession& session = *match.session;
    ann.MakeMaster(*ann.Player(client.Me().number));
    REQUIRE(match.Until([&] { return client.IsMaster() && session.StandingCone(); }));
    match.session->CollectCone(session.rigidPlayer->sessionId);
    client.MakeMaster(*client.Player(ann.Me().number)); // her machine places none here
    REQUIRE(match.Until([&] { return !client.IsMaster(); }));
    match.Wait(1.5);
    CHECK_FALSE(session.StandingCone());
}

TEST_CASE("others find a match whose master's machine was so slow to load it that another player leads now") {
    MatchWithAnn match; // she hasn't said that it has begun
    RoomClient& client = Rooms::Client();
    REQUIRE_FALSE(RoomKeys::GameIsPlaying.In(client.room.properties));
    match.ann.client.MakeMaster(*match.ann.client.Player(client.Me().number));
    REQUIRE(match.Until([&client] { return client.IsMaster(); }));
    CHECK(RoomKeys::GameIsPlaying.In(client.room.properties));
}

TEST_CASE("after a football match the ball isn't in the winner's way, not even that of a late goal; the next has one") {
    MatchWithAnn match("Soccer", "SoccerRizid");
    const Object& ball = NetworkBall::MyBall->object;
    CHECK(ball.IsActive());
    match.Say<&Match::gotFootballGoalV2>(FootballTeam::Red, &match.ann.client.Me(), 1, match.ann.client.Clock());
    REQUIRE(match.Until([&] { return !ball.IsActive(); }));
    match.Say<&Match::ShowGameOver>();
    REQUIRE(match.Until([&] { return match.session->isGameOver; }));
    match.game.Run(8 * 60);
    CHECK_FALSE(ball.IsActive());
    match.session->playerCar->SetWorldPose({});
    match.Say<&Match::updateTimer>(300);
    CHECK(match.Until([&] { return ball.IsActive(); }));
    CHECK(Distance(match.session->playerCar->Position(), Object::Find("RedTeamSpawn1")->Position()) < 1); // at once
}

TEST_CASE("a replay cheers each goal, also where the ball had yet to roll in when the others saw it fall") {
    MatchWithAnn match("Soccer", "SoccerRizid");
    GameManager::Instance(); // keeps the log
    NetworkBall::MyBall->object.SetWorldPose(Pose({-55, 1.2f, 3}));
    match.game.Run(20);
    match.Say<&Match::gotFootballGoalV2>(FootballTeam::Blue, &match.ann.client.Me(), 1, match.ann.client.Clock());
    REQUIRE(match.Until([] { return !NetworkBall::MyBall->object.IsActive(); }));
    const float goal = match.session->CurrentTime;
    match.game.Run(30);
    Rooms::Client().LeaveRoom();
    WatchReplay(match.game);
    ReplayPlayer::Seek(goal - 0.3f);
    match.session->speed = 1;
    CHECK(NetworkBall::MyBall->object.IsActive());
    match.game.Run(35);
    CHECK_FALSE(NetworkBall::MyBall->object.IsActive());
}

TEST_CASE("arrows lead a footballer from the ball to the goal, not on behind it") {
    MatchWithAnn match("Soccer", "SoccerRizid");
    REQUIRE(Match::MyTeam() == FootballTeam::Red);
    for (const auto& [ball, low, high] : {std::tuple(0.0f, -20, -16), {-50.0f, -58, -54}}) {
        CAPTURE(ball);
        NetworkBall::MyBall->object.SetWorldPose(Pose({ball, 1.2f, 0}));
        DrawList list;
        Object::FindFirst<GoalMarker>()->AddTo(list);
        REQUIRE(list.loose.size() == 1);
        float end = 0;
        for (const LooseBatch::Corner& corner : list.loose[0].corners) end = std::min(end, corner.position.x);
        CHECK(end > float(low));
        CHECK(end < float(high));
    }
}

TEST_CASE("who comes to a football match just after a goal, and has yet to start, sees the ball after it, too") {
    MatchWithAnn match("Soccer", "SoccerRizid");
    RoomClient& ann = match.ann.client;
    ann.Publish(ann.Me(), {PlayerKeys::LevelIsLoaded.Is(false)}); // so that the start waits for her
    match.session->StartGamePlay();
    match.game.Run(3);
    REQUIRE_FALSE(match.session->gameStarted);
    for (FootballGoal* const goal : Object::FindAll<FootballGoal>()) goal->disableGoalEffectAfter = 20;
    match.Say<&Match::gotFootballGoalV2>(FootballTeam::Red, &ann.Me(), 1, ann.Clock());
    const Object& ball = NetworkBall::MyBall->object;
    REQUIRE(match.Until([&] { return !ball.IsActive(); }));
    ann.Publish(ann.Me(), {PlayerKeys::LevelIsLoaded.Is(true)});
    REQUIRE(match.Until([&] { return match.session->gameStarted; }));
    CHECK(match.Until([&] { return ball.IsActive(); }));
}

TEST_CASE("a footballer whose team nobody tells joins the smaller one, and plays") {
    MatchWithAnn match("Soccer", "SoccerRizid");
    RoomClient& ann = match.ann.client;
    ann.Publish(ann.Me(), {PlayerKeys::FootballTeam.Is(1)});
    REQUIRE(match.Until([&] { return Match::TeamOf(*Rooms::Client().Master()) == FootballTeam::Red; }));
    Rooms::Client().Me().properties.erase(PlayerKeys::FootballTeam.name);
    match.session->StartGamePlay();
    match.game.Run(3);
    REQUIRE_FALSE(match.session->gameStarted);
    CHECK(match.Until([&] { return match.session->gameStarted; }));
    CHECK(Match::MyTeam() == FootballTeam::Blue);
}

TEST_CASE("whoever is left after a match begins the next one without its goals, and others can come in") {
    MatchWithAnn match("Soccer", "SoccerRizid");
    const RoomProperties& room = Rooms::Client().room.properties;
    match.ann.client.Publish({RoomKeys::RedTeamScore.Is(1), RoomKeys::SessionIsBlocked.Is(true)});
    REQUIRE(match.Until([&] { return RoomKeys::SessionIsBlocked.In(room); }));
    match.ann.client.LeaveRoom();
    CHECK(match.Until([&] { return !RoomKeys::SessionIsBlocked.In(room); }));
    CHECK(Match::GoalsOf(FootballTeam::Red) == 0);
}

TEST_CASE("the next football match begins without the goals of the last one, also before its master says so") {
    MatchWithAnn match("Soccer", "SoccerRizid");
    Object::Create("lobby").Add<NetworkLobby>().SetEnabled(false);
    match.ann.client.Publish({RoomKeys::RedTeamScore.Is(9)});
    match.Say<&Match::ShowGameOver>();
    REQUIRE(match.Until([&] { return match.session->isGameOver; }));
    REQUIRE(Match::GoalsOf(FootballTeam::Red) == 9);
    match.Say<&Match::ResetMultiLevelFast>();
    REQUIRE(match.Until([&] { return !match.session->isGameOver; }));
    CHECK(Match::GoalsOf(FootballTeam::Red) == 0);
}

TEST_CASE("at the next kick-off the ball lies still, whatever others still tell of the last match") {
    MatchWithAnn match("Soccer", "SoccerRizid");
    RoomClient& ann = match.ann.client;
    const int view = ann.NewView();
    const std::uint32_t kicked = ann.Clock();
    ann.Create(view, "BallOfOthers", {});
    const auto tell = [&] {
        BinaryWriter state;
        BallState{{12, 1.2f, 0}, {}, kicked, ann.Clock()}.Write(state);
        ann.SendState(view, 0, state.Bytes());
    };
    const Object& ball = NetworkBall::MyBall->object;
    const auto way = [&] { return Horizontal(ball.Position()).Length(); };
    REQUIRE(match.Until([&] {
        tell();
        return way() > 10;
    }));
    match.session->StartGamePlay();
    for (int frame = 0; frame < 60; ++frame) {
        tell();
        match.game.Run();
        CHECK(way() < 0.5f);
    }
}

TEST_CASE("the ball stays with the players, however long ago another one claims to have told his") {
    MatchWithAnn match("Soccer", "SoccerRizid");
    RoomClient& ann = match.ann.client;
    const Object& ball = NetworkBall::MyBall->object;
    const Vector3 before = ball.Position(), above = before + Vector3(0, 30, 0);
    const int view = ann.NewView();
    ann.Create(view, "BallOfOthers", Pose(above));
    CHECK(match.Until([&] {
        BinaryWriter state;
        BallState{above, {0, 20, 0}, ann.Clock(), ann.Clock() - 2'000'000'000}.Write(state);
        ann.SendState(view, 0, state.Bytes());
        return Distance(ball.Position(), before) > 20;
    }));
    CHECK(Distance(ball.Position(), before) < 100);
}

TEST_CASE(
    "a football match's replay tells its goals, wherever the ball seemed to be here, and none of the one before") {
    MatchWithAnn match("Soccer", "SoccerRizid");
    GameManager::Instance(); // keeps the log
    const auto has = [&](int red, int blue) {
        match.ann.client.Publish({RoomKeys::RedTeamScore.Is(red), RoomKeys::BlueTeamScore.Is(blue)});
        REQUIRE(match.Until(
            [&] { return Match::GoalsOf(FootballTeam::Red) == red && Match::GoalsOf(FootballTeam::Blue) == blue; }));
        match.game.Run(10);
        return match.session->CurrentTime;
    };
    has(2, 1);
    match.session->StartGamePlay();
    has(0, 0);
    REQUIRE(match.Until([&] { return match.session->gameStarted; }));
    const float start = match.session->CurrentTime, first = has(0, 1), second = has(1, 1);

    Rooms::Client().LeaveRoom();
    WatchReplay(match.game);
    for (const auto& [time, red, blue] : {std::tuple(start, 0, 0), {second, 1, 1}, {first, 0, 1}, {start, 0, 0}}) {
        CAPTURE(time);
        ReplayPlayer::Seek(time);
        CHECK(Match::GoalsOf(FootballTeam::Red) == red);
        CHECK(Match::GoalsOf(FootballTeam::Blue) == blue);
    }
}

TEST_CASE("a footballer can leave while the others' balls are still there") {
    GameWithAnn both;
    const int ball = both.ann.client.NewView();
    both.ann.client.Create(ball, "BallOfOthers", {});
    REQUIRE(both.Until([&] { return NetworkView::Find(ball); }));
    Rooms::Client().Disconnect();
    std::this_thread::sleep_for(std::chrono::milliseconds(100)); // longer than between two states
    Rooms::Send();
    CHECK(both.Until([&] { return !NetworkView::Find(ball); }));
}
