#include "platform/base/Files.h"
#include "tests/support/RunningProgram.h"
#include "tests/support/TemporaryFolder.h"

#include <doctest/doctest.h>
#include <nlohmann/json.hpp>

namespace {

/// The whole game in a process of its own, driven from the first second on. It tells its state twice a second.
class Game {
public:
    Game(const std::filesystem::path& folder, const std::string& player) : program(Words(folder, player)) {}

    /// Goes on until a state is like that; false when there is none in two minutes.
    template <class Condition>
    bool Until(const Condition& isTrue) {
        for (Json state; !(state = Json::parse(program.NextLine(), nullptr, false)).is_discarded();)
            if (isTrue(state)) return true;
        return false;
    }
    bool Sees(const std::string& other, float speed) { // at least, in m/s
        return Until([&](const Json& state) {
            const Json cars = state.value("others", Json::array());
            return std::ranges::any_of(cars,
                                       [&](const Json& car) { return car["name"] == other && car["speed"] >= speed; });
        });
    }

private:
    static std::vector<std::string> Words(const std::filesystem::path& folder, const std::string& player) {
        std::string inputs = "0.5 throttle 1\n0.5 steer 0.6\n";
        for (int half = 2; half < 240; ++half) inputs += std::to_string(half * 0.5) + " state\n";
        const std::filesystem::path file = folder / (player + ".inputs");
        Files::Replace(file, inputs);
        const std::string game = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "tolvane";
        return {game,       "--headless", "--data", folder / "data", "--scene",  "ParkingRizid", "--mode",    "free",
                "--player", player,       "--room", "yard",          "--inputs", file,           "--seconds", "120"};
    }

    RunningProgram program;
};

/// That of the services, which the games have started.
int ServicesOf(const std::filesystem::path& folder) {
    for (const auto& entry : std::filesystem::directory_iterator("/proc")) {
        const auto words = Files::Read(entry.path() / "cmdline", 4000);
        if (words && words->find("--for-games") != words->npos && words->find(folder.string()) != words->npos)
            return std::stoi(entry.path().filename());
    }
    return 0;
}

} // namespace

TEST_CASE("two games of one data folder see each other drive in a room, also after their services were killed") {
    const TemporaryFolder folder;
    Game ann(folder.path, "ann"), bob(folder.path, "bob");
    CHECK(ann.Sees("bob", 3));
    CHECK(bob.Sees("ann", 3));
    const int services = ServicesOf(folder.path);
    REQUIRE(services != 0);
    kill(services, SIGKILL);
    const auto isAlone = [](const Json& state) { return !state.contains("room"); };
    CHECK(ann.Until(isAlone)); // and drives on
    CHECK(bob.Until(isAlone));
    CHECK(ann.Sees("bob", 0)); // by now they stand at some wall
    CHECK(bob.Sees("ann", 0));
}
