/*
 * Plays whole games as processes and checks that they find each other and stay together, from the
 * menus to the match. The games of a test share a temporary folder, and with it the services that
 * they have started. Each game gets a list of timed entries; several menu tests build theirs from
 * toRooms or toAmeliesRoom and add later steps. The tests read the games' JSON state with Until
 * and Sees, where a missing key such as room, car or ball means that there is none just now.
 */
#include "platform/base/Files.h"
#include "tests/support/RunningGame.h"
#include "tests/support/TemporaryFolder.h"

#include <doctest/doctest.h>

namespace {

RunningGame Drive(const TemporaryFolder& folder, const std::string& player) {
    return {folder.path,
            player,
            {{0, "wait scene ParkingRizid"}, {1, "throttle 1"}, {1, "steer 0.6"}},
            {"--scene", "ParkingRizid", "--mode", "free", "--room", "yard"}};
}

/// That of the services, which the games have started.
int ServicesOf(const std::filesystem::path& folder) {
    // In /proc each process has a folder named by its number, whose cmdline holds its arguments
    // divided by zero bytes. Entries from which nothing can be read are passed over. The data
    // folder must match, too, so that the services of other games on this machine are left alone.
    for (const auto& entry : std::filesystem::directory_iterator("/proc")) {
        const auto words = Files::Read(entry.path() / "cmdline", 4000);
        if (words && words->find("--for-games") != words->npos && words->find(folder.string()) != words->npos)
            return std::stoi(entry.path().filename());
    }
    return 0;
}

} // namespace

TEST_CASE("two games of one data folder see each other drive in a room, also after their services were killed" *
          doctest::test_suite("slow")) {
    const TemporaryFolder folder;
    RunningGame ann = Drive(folder, "ann"), bob = Drive(folder, "bob");
    CHECK(ann.Sees("bob", 3));
    CHECK(bob.Sees("ann", 3));
    const int services = ServicesOf(folder.path);
    // ServicesOf gives 0 when it finds nothing, and kill with 0 would hit the whole process group
    // of the test.
    REQUIRE(services != 0);
    kill(services, SIGKILL);
    const auto isAlone = [](const Json& state) { return !state.contains("room"); };
    // Both must be seen without a room first, or the last checks could pass on what held before
    // the services died.
    CHECK(ann.Until(isAlone)); // and comes back
    CHECK(bob.Until(isAlone));
    CHECK(ann.Sees("bob", 0));
    CHECK(bob.Sees("ann", 0));
}

TEST_CASE("a ball that one friend calls rolls for all, also for who comes later" * doctest::test_suite("slow")) {
    const TemporaryFolder folder;
    const auto join = [&folder](const char* player, const RunningGame::Inputs& inputs) {
        return RunningGame(folder.path, player, inputs, {"--scene", "ParkingRizid", "--room", "yard"});
    };
    RunningGame::Inputs calls{{0, "wait scene ParkingRizid"}, {8, "key U down"}, {8.1, "key U up"}};
    for (int time = 20; time < 200; time += 10)
        calls.emplace_back(time, "place -22 0.5 8 0 15"); // before the ball, and towards it; it may still be falling
    RunningGame ann = join("ann", calls);
    RunningGame bob = join("bob", {});
    const auto hasBall = [](const Json& state) { return state.contains("ball"); };
    const auto isHit = [](const Json& state) { return state.contains("ball") && state["ball"][2] > 30; };
    REQUIRE(ann.Until(hasBall));
    // Starts only when the ball is there, so cem cannot have heard the call itself and has to
    // learn of the ball on joining.
    RunningGame cem = join("cem", {});
    for (RunningGame* const game : {&ann, &bob, &cem}) {
        CHECK(game->Until(isHit));
        CHECK(game->Until(hasBall));
    }
}

static const std::vector<std::string> garage{"--scene", "MainmenuGarage"};
// The services answer in their own time. So scripts wait for what they bring, and count on from there.
static const RunningGame::Inputs toRooms{{2, "tap Multiplayer"}, {3, "tap online_multiplayer_menu/Rooms"}};
// Somebody else on this network may let friends in just now. Then his room stands in the list, too.
static const RunningGame::Inputs toAmeliesRoom{{2, "tap Multiplayer"},
                                               {3, "tap online_multiplayer_menu/Rooms"},
                                               {3.2, "tap online_rooms/Filter"},
                                               {3.3, "text amelie"},
                                               {3.4, "wait screen RoomRow"},
                                               {3.4, "key DownArrow down"},
                                               {3.5, "key DownArrow up"},
                                               {3.6, "key Return down"},
                                               {3.7, "key Return up"}};

TEST_CASE("two friends who look for a game at the same moment find each other" * doctest::test_suite("slow")) {
    const TemporaryFolder folder;
    const RunningGame::Inputs looks{{2, "tap Multiplayer"}, {3, "tap ConeBattle"}};
    // Both run the same script at once and name no room, so neither can count on finding the
    // other's already open.
    RunningGame ann(folder.path, "ann", looks, garage), bob(folder.path, "bob", looks, garage);
    CHECK(ann.Sees("bob", 0));
    CHECK(bob.Sees("ann", 0));
}

TEST_CASE("players wait in a room until all are ready, and come to its match together" * doctest::test_suite("slow")) {
    const TemporaryFolder folder;
    RunningGame::Inputs creates = toRooms, joins = toAmeliesRoom;
    // Go comes only after the second player's entry is on the screen, so that amelie does not
    // leave for the match alone.
    creates.insert(creates.end(), {{4, "tap online_rooms/Create"},
                                   {5, "tap online_CreateGame/Create"},
                                   {5, "wait screen online_multiplayer_players"},
                                   {6, "wait screen Players/2"},
                                   {6, "tap Go"}}); // which starts a count for the other one
    joins.insert(joins.end(), {{3.7, "wait screen Counter"}, {3.7, "tap Go"}});
    RunningGame amelie(folder.path, "amelie", creates, garage);
    REQUIRE(amelie.Until([](const Json& state) { return state.contains("room"); }));
    CHECK(amelie.state["screen"] == "online_multiplayer_players");
    RunningGame bob(folder.path, "bob", joins, garage);
    const auto drives = [](const Json& state) { return state.contains("car"); };
    REQUIRE(amelie.Until(drives));
    CHECK(amelie.state["room"]["players"].size() == 2);
    REQUIRE(bob.Until(drives));
    CHECK(amelie.Sees("bob", 0));
    CHECK(bob.Sees("amelie", 0));
}

TEST_CASE("a player opens a room with a password, and another one finds it in the list and joins by keys") {
    const TemporaryFolder folder;
    RunningGame::Inputs creates = toRooms, joins = toAmeliesRoom;
    // Here Go follows without a wait for a second player: amelie is already driving when bob
    // starts, and he joins a match under way.
    creates.insert(creates.end(), {{4, "tap online_rooms/Create"},
                                   {5, "tap Steps/Next"},
                                   {5.2, "tap Private/Switch"},
                                   {5.4, "text abcd"},
                                   {6, "tap online_CreateGame/Create"},
                                   {6, "wait screen online_multiplayer_players"},
                                   {6, "tap Go"}});
    joins.insert(joins.end(), {{5, "text abcd"}, {5.4, "key Return down"}, {5.6, "key Return up"}});
    RunningGame amelie(folder.path, "amelie", creates, garage);
    REQUIRE(amelie.Until([](const Json& state) { return state.contains("room") && state.contains("car"); }));
    CHECK(amelie.state["scene"] == "ParkingRizid");
    RunningGame bob(folder.path, "bob", joins, garage);
    CHECK(amelie.Sees("bob", 0));
    CHECK(bob.Sees("amelie", 0));
}

TEST_CASE("who leaves a match by its pause menu is in the garage again, and comes into the next one") {
    const TemporaryFolder folder;
    RunningGame::Inputs inputs;
    // The same way through the menus is taken twice: at 2 to 6 and, for the next match, at 27 to
    // 31.
    for (const double time : {0, 25})
        inputs.insert(inputs.end(), {{time + 2, "tap Multiplayer"},
                                     {time + 3, "tap online_multiplayer_menu/Rooms"},
                                     {time + 4, "tap online_rooms/Create"},
                                     {time + 5, "tap online_CreateGame/Create"},
                                     {time + 5, "wait screen online_multiplayer_players"},
                                     {time + 6, "tap Go"}});
    // These entries fall between the two rounds, though they stand behind both in the list: their
    // times count, not their places.
    inputs.insert(inputs.end(), {{17, "key Escape down"},
                                 {17.1, "key Escape up"},
                                 {18, "tap PauseMenu/Garage"},
                                 {24, "key Escape down"},
                                 {24.1, "key Escape up"}}); // from what the first drive has won
    RunningGame ann(folder.path, "ann", inputs, garage);
    const auto isInMatch = [](const Json& state) { return state.contains("car") && state.contains("room"); };
    REQUIRE(ann.Until(isInMatch));
    // Has to be seen between the two equal waits, else the first match could satisfy the second
    // one.
    REQUIRE(ann.Until([](const Json& state) { return state["scene"] == "MainmenuGarage" && !state.contains("room"); }));
    CHECK(ann.Until(isInMatch));
}

TEST_CASE("who loses his connection while others play on is led back to them" * doctest::test_suite("slow")) {
    const TemporaryFolder folder;
    const RunningGame::Inputs plays{{2, "tap Multiplayer"}, {3, "tap online_multiplayer_menu/ConeBattle"}};
    RunningGame::Inputs returns = plays;
    // The moment of the question is not fixed, so Return is pressed 34 times, at 20, 23 and so on
    // up to 119.
    for (int time = 20; time < 120; time += 3) { // soon after he is asked
        returns.emplace_back(time, "key Return down");
        returns.emplace_back(time + 0.1, "key Return up");
    }
    const auto isThere = [](const char* name) {
        return [name](const Json& state) {
            for (const Json& player : state.value("room", Json::object()).value("players", Json::array()))
                if (player["name"] == name) return true;
            return false;
        };
    };
    RunningGame ann(folder.path, "ann", plays, garage);
    REQUIRE(ann.Until(isThere("ann")));
    RunningGame bob(folder.path, "bob", returns, garage);
    REQUIRE(bob.Until([](const Json& state) { return state.contains("session") && state["session"]["started"]; }));
    // Ann must have seen bob, or the wait for his absence below would end at once.
    REQUIRE(ann.Until(isThere("bob")));
    // A stopped bob falls silent but keeps his memory. When SIGCONT wakes him, ann's game has
    // already dropped him, and he must find his way back from the state he was frozen in.
    kill(bob.program.process, SIGSTOP);
    REQUIRE(ann.Until([&](const Json& state) { return !isThere("bob")(state); }));
    kill(bob.program.process, SIGCONT);
    CHECK(ann.Until(isThere("bob")));
}

TEST_CASE("who starts the game plays as himself, also after another player has signed out" *
          doctest::test_suite("slow")) {
    const TemporaryFolder folder;
    const std::filesystem::path data = folder.path / "data/data", file = data / "preferences.json";
    std::filesystem::create_directories(data);
    // The first round needs this: parsing an empty text would throw.
    Files::Replace(file, "{}");
    for (const std::string name : {"bob", ""}) {
        Json preferences = Json::parse(Files::Read(file).value_or(""));
        // Only these two keys are set and the rest is kept, so the second round starts from what
        // bob's game has left in the file.
        preferences.update({{"defaultSignIn", 1}, {"lastTimeLoggedIn", 0}});
        Files::Replace(file, preferences.dump());
        RunningGame game(folder.path, name, {}, {"--offline", "--scene", "MainmenuGarage", "--seconds", "120"});
        // 0 is no signal, unlike the SIGKILL that other tests pass here. The files are read only
        // after this call.
        game.program.End(0);
        // Without a name the expected id is the one in the account file, read after the run, so an
        // account made during it counts.
        const std::string id = name.empty() ? Files::Read(data / "account").value_or("") : "player-bob";
        CHECK(Json::parse(Files::Read(file).value_or(""))["currentProfile"] == id);
    }
}
