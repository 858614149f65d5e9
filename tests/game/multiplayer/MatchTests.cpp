/*
 * Checks multiplayer matches on two levels. The quick tests run inside the test's own process:
 * they call the game's classes directly or load a level with PlayedLevel and step it with Run, and
 * they touch shared static state such as NetworkLobby::LanRooms and NetworkBall::MyBall. The tests
 * marked slow start whole games as separate processes, which meet through a common folder and room
 * name and follow timed scripts. Such a test watches the games' JSON state with Until, and waits
 * for one stage before it starts, stops or kills the next game.
 */
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/QuickPlay.h"
#include "game/multiplayer/RoomKeys.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/session/actions/CarActions.h"
#include "game/ui/widgets/Panels.h"
#include "game/world/football/FootballGame.h"
#include "platform/physics/RigidBody.h"
#include "tests/support/PlayedLevel.h"
#include "tests/support/RunningGame.h"
#include "tests/support/TemporaryFolder.h"

#include <doctest/doctest.h>

using nlohmann::json;

/// The times count from when the level is there.
static RunningGame Play(const TemporaryFolder& folder, const std::string& player, RunningGame::Inputs inputs) {
    inputs.emplace_back(0, "wait scene ParkingRizid");
    // The seed is the code of the name's first letter, 97 for ann and 98 for bob, so games differ
    // in it as long as their players' first letters do.
    return {
        folder.path,
        player,
        inputs,
        {"--scene", "ParkingRizid", "--mode", "multiplayer", "--room", "arena", "--seed", std::to_string(player[0])}};
}

/// A player's cones, as this game knows them. -1: he isn't there.
static int ScoreOf(const json& state, const std::string& name) {
    // A state without a room or without players falls back to an empty list and ends at -1, too.
    // So a caller can tell someone who has left (-1) from someone who is there without cones (0).
    for (const json& player : state.value("room", json::object()).value("players", json::array()))
        if (player["name"] == name) return player["score"];
    return -1;
}

TEST_CASE("a quick game asks for less with each try") {
    OnlineGame battle, roam;
    roam.roomType = "Free";
    CHECK(RoomKeys::HasClub.In(battle.Wish(1, 250).properties));
    // From try 2 to try 4 the second argument grows tenfold, 250, 2500, 25000, and the key moves
    // from Rank1 to Rank3, while the value must stay 2.
    CHECK(RoomKeys::Rank1.In(battle.Wish(2, 250).properties) == 2);
    CHECK(RoomKeys::Rank2.In(battle.Wish(3, 2500).properties) == 2);
    CHECK(RoomKeys::Rank3.In(battle.Wish(4, 25000).properties) == 2);
    CHECK(battle.Wish(5, 250).properties.size() == battle.Wish(1, 250).properties.size() - 1);
    CHECK(RoomKeys::Full.IsIn(battle.Wish(5, 250).properties));
    CHECK_FALSE(RoomKeys::Full.IsIn(roam.Wish(5, 250).properties));
    CHECK(RoomKeys::RoomType.In(roam.Wish(1, 250).properties) == "Free");
}

TEST_CASE("a quick game leads to neighbours, whatever they play, but apart from those who just drive about") {
    OnlineGame football, together;
    football.roomType = "Soccer";
    together.roomType = "Free";
    const auto room = [](const char* name, const char* type, bool isBlocked = false) {
        return NetworkLobby::Room{.Name = name,
                                  .SessionIsBlocked = isBlocked,
                                  .GameIsPlaying = true,
                                  .PlayersCount = 1,
                                  .MaxPlayers = 6,
                                  .Version = NetworkLobby::version,
                                  .RoomType = type,
                                  .Password = ""};
    };
    // Football finds nothing among these, for three different reasons: the first room is blocked,
    // the second has other services, and the third is of the type Free. The room added later has
    // the same empty type as the second and is found, so the type was no hindrance.
    NetworkLobby::LanRooms = {room("over", "Soccer", true), room("elsewhere", ""), room("roam", "Free")};
    NetworkLobby::LanRooms[1].Services = "http://192.168.1.7:12008";
    CHECK(football.RoomNearby().empty());
    CHECK(together.RoomNearby() == "roam");
    NetworkLobby::LanRooms.push_back(room("cones", ""));
    CHECK(football.RoomNearby() == "cones");
    // The list is static and would otherwise show these rooms to later tests in the same process.
    // CHECK goes on after a failure, so this line is reached then, too.
    NetworkLobby::LanRooms.clear();
}

TEST_CASE("a ball rolls ever slower") {
    BallState ball;
    ball.velocity = {10, 0, 0};
    // The speed falls to nine tenths after each 0.05 s. For 0.12 s that makes 0.05 * 10 = 0.5,
    // then 0.05 * 9 = 0.45, then 0.02 * 8.1 = 0.162. A time before the start moves nothing.
    const std::pair<float, float> cases[] = {{-1, 0}, {0.05f, 0.5f}, {0.12f, 0.5f + 0.45f + 0.162f}, {6, 60}};
    for (const auto& [seconds, way] : cases) CHECK(ball.PositionAfter(seconds).x == doctest::Approx(way));
}

TEST_CASE("the ball lies in the stadium for who drives freely, and in his replay; not among cones") {
    for (const char* const mode : {"free", "time"}) {
        PlayedLevel level(mode);
        Scene::Load("SoccerRizid");
        level.game.Run(3);
        CHECK(bool(NetworkBall::MyBall) == (mode == std::string_view("free")));
        if (!NetworkBall::MyBall) continue;
        BallStateAction seen(NetworkBall::MyBall->object);
        const Vector3 start = seen.Position;
        // A speed needs two positions: from 1 to 2 metres in 0.1 s is the velocity of 10 expected
        // below, and the ball ends at start + 2.
        for (const float way : {1.0f, 2.0f}) { // metres in each tenth of a second
            seen.Position = start + Vector3(way, 0, 0);
            seen.Start(*GameSession::instance, true);
        }
        CHECK(NetworkBall::MyBall->object.Position().x == doctest::Approx(start.x + 2));
        CHECK(NetworkBall::MyBall->object.Get<RigidBody>()->Velocity().x == doctest::Approx(10));
    }
}

TEST_CASE("who begins again while a goal is cheered finds the ball in the middle") {
    PlayedLevel level("free");
    Scene::Load("SoccerRizid");
    level.game.Run(3);
    const Object& ball = NetworkBall::MyBall->object;
    const Vector3 middle = ball.Position();
    Object::FindFirst<FootballGoal>()->GotFootballGoalV2(0);
    // Makes sure that the goal has really taken the ball away; otherwise the checks after the
    // restart would prove nothing.
    REQUIRE_FALSE(ball.IsActive());
    GameSession::instance->StartGamePlay();
    level.game.Run(3);
    CHECK(ball.IsActive());
    CHECK(Distance(ball.Position(), middle) < 1);
}

TEST_CASE("who is alone in football reads in each match that he waits for others") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("SoccerRizid");
    session.gameMode = GameSession::MultiplayerMode;
    const HUDAnimController& hint = *Object::Find("Advice")->FindChild("Hint")->Get<HUDAnimController>();
    // The second round proves that the hint comes back with the next match: it has gone by step
    // 500 of the first, and Playing::begins at the end of the loop opens the next.
    for (int match = 0; match < 2; ++match) {
        CAPTURE(match);
        level.game.Run(50);
        CHECK(hint.IsVisible());
        level.game.Run(9 * 50);
        CHECK_FALSE(hint.IsVisible());
        Playing::begins.Raise();
    }
}

TEST_CASE("however hard the ball is hit, it stays in the stadium") {
    PlayedLevel level("free");
    Scene::Load("SoccerRizid");
    level.game.Run(3);
    REQUIRE(NetworkBall::MyBall);
    Object& ball = NetworkBall::MyBall->object;
    const Vector3 middle = ball.Position();
    for (int degrees = 0; degrees < 360; degrees += 15) {
        CAPTURE(degrees);
        ball.SetActive(true); // after a goal
        ball.SetWorldPose(Pose(middle));
        // These are 24 directions, 15 degrees apart. The tilt of 25 degrees splits the speed of 50
        // into about 45 along the ground and 21 in height. Each shot starts from the middle again,
        // so it does not depend on where the last one ended.
        ball.Get<RigidBody>()->SetVelocity(Quaternion::Euler({-25, float(degrees), 0}) * Vector3(0, 0, 50));
        level.game.Run(150);
        CHECK(std::abs(ball.Position().x) < 86);
        CHECK(std::abs(ball.Position().z) < 60);
    }
}

TEST_CASE("who drives the ball into the other team's goal scores, and kicks off again" * doctest::test_suite("slow")) {
    const TemporaryFolder folder;
    RunningGame ann(folder.path, "ann",
                    {{0, "wait scene SoccerRizid"}, {9, "place 8 0.6 0 -90 28"}, {9, "throttle 1"}, {12, "throttle 0"}},
                    {"--scene", "SoccerRizid", "--mode", "multiplayer", "--room", "pitch"});
    CHECK(ann.Until([](const json& state) { return ScoreOf(state, "ann") == 1; }));
    // When the score appears, the car is still near the goal at negative x. Her script lets go of
    // the throttle at 12 and gives no further orders, so it is the kick-off that must bring her
    // beyond x = 20.
    CHECK(ann.state["car"]["position"][0] < -20);
    CHECK(ann.Until([](const json& state) { return state["car"]["position"][0] > 20; }));
}

TEST_CASE("a goal counts that falls while the master's machine hangs" * doctest::test_suite("slow")) {
    const TemporaryFolder folder;
    const std::vector<std::string> match{"--scene", "SoccerRizid", "--mode", "multiplayer", "--room", "pitch"};
    RunningGame ann(folder.path, "ann", {{0, "wait scene SoccerRizid"}, {6, "place 0 0.6 35 0"}}, match);
    REQUIRE(ann.Until([](const json& state) { return state["session"]["started"] == true; }));
    RunningGame bob(folder.path, "bob",
                    {{0, "wait scene SoccerRizid"},
                     {11, "place -8 0.6 0 90 18"},
                     {11, "throttle 1"},
                     {12, "throttle 0"},
                     {12, "brake 1"}},
                    match);
    REQUIRE(bob.Until([](const json& state) { return state["car"]["position"][0] > -20; }));
    // SIGSTOP freezes ann without ending her process, so her connections stay open and no closing
    // tells the others that she is gone.
    kill(ann.program.process, SIGSTOP);
    CHECK(bob.Until([](const json& state) { return ScoreOf(state, "bob") == 1; }));
    ann.program.End(SIGKILL);
}

TEST_CASE("who comes late to football stands beside his team, not on its roofs" * doctest::test_suite("slow")) {
    const TemporaryFolder folder;
    std::vector<std::unique_ptr<RunningGame>> games;
    const auto join = [&](const char* name) -> RunningGame& {
        // The unique_ptr keeps each game at its address when the vector grows, so the returned
        // reference stays valid. The vector also holds the games until the test ends.
        return *games.emplace_back(std::make_unique<RunningGame>(
            folder.path, name, RunningGame::Inputs{{0, "wait scene SoccerRizid"}},
            std::vector<std::string>{"--scene", "SoccerRizid", "--mode", "multiplayer", "--room", "pitch"}));
    };
    const auto begins = [](const json& state) { return state["session"]["started"] == true; };
    REQUIRE(join("ann").Until(begins));
    join("bob"); // for the other team
    REQUIRE(games.back()->Until(begins));
    RunningGame& cem = join("cem");
    REQUIRE(cem.Until(begins));
    const json place = cem.state["car"]["position"];
    CHECK(place[1] < 0.5);
    // Without this the loop would pass on an empty list. The distance below leaves out the height,
    // so a car on top of another one counts as too near.
    REQUIRE(cem.state["others"].size() == 2);
    for (const json& other : cem.state["others"])
        CHECK(std::hypot(place[0].get<float>() - other["position"][0].get<float>(),
                         place[2].get<float>() - other["position"][2].get<float>()) > 5);
}

TEST_CASE("who comes late finds the match as it is, and it goes on when its master's machine fails" *
          doctest::test_suite("slow")) {
    const TemporaryFolder folder;
    const auto hasScored = [](const char* name) {
        return [name](const json& state) { return ScoreOf(state, name) > 0; };
    };
    RunningGame ann = Play(folder, "ann", {{1, "cone"}});
    REQUIRE(ann.Until(hasScored("ann")));
    // One of them leads after her. He has a say in how long it lasts.
    const RunningGame::Inputs ending{{14, "send MAIN SetTime 1"}, {17, "send MAIN/Hud Restart"}};
    RunningGame eve = Play(folder, "eve", ending);
    RunningGame bob = Play(folder, "bob", {{10, "cone"}, ending[0], ending[1]});
    for (RunningGame* const game : {&bob, &eve}) {
        CHECK(game->Until([](const json& state) { return ScoreOf(state, "ann") > 0 && state.contains("cone"); }));
        CHECK(game->Sees("ann", 0));
    }
    ann.program.End(SIGKILL);
    for (RunningGame* const game : {&bob, &eve}) {
        // Her entry has to vanish first; then a falling time shows that the clock runs on without
        // her.
        CHECK(game->Until([](const json& state) { return ScoreOf(state, "ann") == -1; }));
        const double left = game->state["session"]["left"];
        CHECK(game->Until([left](const json& state) { return state["session"]["left"] < left; }));
        CHECK(game->Until(hasScored("bob")));
        CHECK(game->Until([](const json& state) { return state["session"]["over"] == true; }));
        CHECK(game->Until([](const json& state) { return state["session"]["over"] == false; })); // the next one
        // The next match starts afresh: bob's cones are back at 0 and more than 290 is left on the
        // clock, although the scripts had sent a SetTime of 1 before.
        CHECK(ScoreOf(game->state, "bob") == 0);
        CHECK(game->state["session"]["left"] > 290);
    }
}

TEST_CASE("who comes back into a match after a crash goes on with his cones" * doctest::test_suite("slow")) {
    const TemporaryFolder folder;
    const auto hasScored = [](const json& state) { return ScoreOf(state, "ann") > 0; };
    RunningGame ann = Play(folder, "ann", {{1, "cone"}});
    REQUIRE(ann.Until(hasScored));
    RunningGame bob = Play(folder, "bob", {});
    REQUIRE(bob.Until(hasScored));
    ann.program.End(SIGKILL);
    // Bob must have seen ann leave before she returns. Otherwise the last check could be met by
    // her old entry.
    REQUIRE(bob.Until([](const json& state) { return ScoreOf(state, "ann") == -1; }));
    // This time the script takes no cone, so a count above 0 has to come from before the crash.
    RunningGame again = Play(folder, "ann", {});
    CHECK(again.Until([](const json& state) { return state["session"].value("cones", 0) > 0; }));
    CHECK(bob.Until(hasScored));
}
