#include "game/multiplayer/QuickPlay.h"
#include "game/multiplayer/RoomKeys.h"
#include "tests/support/RunningGame.h"
#include "tests/support/TemporaryFolder.h"

#include <doctest/doctest.h>

using nlohmann::json;

/// The times count from when the level is there.
static RunningGame Play(const TemporaryFolder& folder, const std::string& player, RunningGame::Inputs inputs) {
    inputs.emplace_back(0, "wait scene ParkingRizid");
    return {folder.path, player, inputs, {"--scene", "ParkingRizid", "--mode", "multiplayer", "--room", "arena"}};
}

/// A player's cones, as this game knows them. -1: he isn't there.
static int ScoreOf(const json& state, const std::string& name) {
    for (const json& player : state.value("room", json::object()).value("players", json::array()))
        if (player["name"] == name) return player["score"];
    return -1;
}

TEST_CASE("players begin a match together, see who takes the cones, and go on when its master's machine fails") {
    const TemporaryFolder folder;
    const auto isInside = [](const json& state) { return state.contains("room"); };
    RunningGame ann = Play(folder, "ann", {{8, "cone"}});
    REQUIRE(ann.Until(isInside));
    RunningGame bob = Play(folder, "bob", {{24, "cone"}, {34, "send MAIN SetTime 2"}});
    REQUIRE(bob.Until([](const json& state) { return ScoreOf(state, "ann") == 1; }));
    CHECK(bob.state["session"]["cones"] == 0);

    ann.program.End(SIGKILL);
    CHECK(bob.Until([](const json& state) { return ScoreOf(state, "ann") == -1; }));
    const double left = bob.state["session"]["left"];
    CHECK(bob.Until([left](const json& state) { return state["session"]["left"] < left - 1; }));
    CHECK(bob.Until([](const json& state) { return ScoreOf(state, "bob") == 1; }));

    RunningGame eve = Play(folder, "eve", {});
    CHECK(eve.Until([](const json& state) { return ScoreOf(state, "bob") == 1 && state.contains("cone"); }));
    CHECK(eve.Sees("bob", 0));
    for (RunningGame* const game : {&bob, &eve}) {
        CHECK(game->Until([](const json& state) { return state["session"]["over"] == true; }));
        CHECK(game->Until([](const json& state) { return state["session"]["over"] == false; })); // the next one
        CHECK(ScoreOf(game->state, "bob") == 0);
        CHECK(game->state["session"]["left"] > 290);
    }
}
