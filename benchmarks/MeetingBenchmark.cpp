#include "benchmarks/Benchmark.h"
#include "platform/base/Files.h"
#include "platform/base/Math.h"
#include "tests/support/BadNetwork.h"
#include "tests/support/RunningProgram.h"
#include "tests/support/TemporaryFolder.h"

#include <arpa/inet.h>
#include <cstdio>
#include <nlohmann/json.hpp>
#include <sys/socket.h>
#include <unistd.h>

// How true another player's car is to what its driver sees. Two whole games meet in a room, over a line that delays and
// loses packets; one drives, the other one watches:
//
//     benchmark "other players' cars"
//     benchmark "other players' cars" 60      at that ping only

namespace {

constexpr double FrameLasts = 1 / 60.0; // seconds, like all times here

/// A line as players know it: `ping` to the server and back, so that a state takes as long from one player to the other.
struct Line {
    int ping; // milliseconds
    double loss;
};
constexpr Line AllLines[] = {{20, 0}, {20, 0.05}, {60, 0}, {60, 0.05}, {200, 0}, {200, 0.05}};

std::vector<Line> Lines() {
    std::vector<Line> lines;
    for (const Line& line : AllLines)
        if (Benchmark::IsWanted(std::to_string(line.ping))) lines.push_back(line);
    return lines;
}

constexpr double Settled = 20, LineLasts = 16; // from the first frame until all is there; for each line
constexpr const char* Course = R"(
0 place 20 0.5 5 0 8
0 throttle 1
0 steer 1
4 steer -1
5 handbrake 1
5.5 handbrake 0
6.5 steer 1
7 handbrake 1
7.4 handbrake 0
9 steer 0
9 place -55 0.5 88 90 20
13 steer 1
14 throttle 0
14 brake 1
15 brake 0
15 throttle 1
)";

/// One car, as one of the games told it in some frame.
struct Sight {
    double roomTime, gameTime;
    Vector3 position;
    Quaternion rotation;
};

Sight SightOf(const nlohmann::json& state, const nlohmann::json& car) {
    const auto& p = car["position"];
    const auto& r = car["rotation"];
    return {state["room"]["time"], state["time"], {p[0], p[1], p[2]}, {r[0], r[1], r[2], r[3]}};
}

/// Keeps a free port for a program that starts later: close() lets go of it.
struct KeptPort {
    KeptPort() {
        sockaddr_in address{};
        socklen_t size = sizeof address;
        address.sin_family = AF_INET;
        bind(file, reinterpret_cast<const sockaddr*>(&address), size);
        getsockname(file, reinterpret_cast<sockaddr*>(&address), &size);
        number = ntohs(address.sin_port);
    }
    const int file = socket(AF_INET, SOCK_STREAM, 0);
    int number = 0;
};

const std::filesystem::path Programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();

/// A game that plays by itself and tells its state in each frame.
class Player {
public:
    Player(const std::filesystem::path& folder, const std::string& name, const std::string& services, bool drives)
        : program(Words(folder, name, services, drives)) {}

    /// The next frame's state; null when the game has ended.
    nlohmann::json Next() { return nlohmann::json::parse(program.NextLine(), nullptr, false); }

private:
    static std::vector<std::string> Words(const std::filesystem::path& folder, const std::string& name,
                                          const std::string& services, bool drives) {
        std::vector<std::pair<double, std::string>> inputs;
        const double end = Settled + LineLasts * static_cast<double>(Lines().size());
        for (double time = Settled; time < end; time += FrameLasts) inputs.emplace_back(time, "state");
        for (double start = Settled; drives && start < end; start += LineLasts) {
            std::istringstream course(Course);
            double time;
            for (std::string what; course >> time && std::getline(course, what);)
                inputs.emplace_back(start + time, what);
        }
        if (!drives) inputs.emplace_back(Settled - 2, "place 60 0.5 60 0");
        std::ranges::stable_sort(inputs, {}, &std::pair<double, std::string>::first);
        std::string text;
        for (const auto& [time, what] : inputs) text += std::to_string(time) + ' ' + what + '\n';
        const std::filesystem::path file = folder / (name + ".inputs");
        Files::Replace(file, text);
        return {Programs / "tolvane",
                "--headless",
                "--data",
                folder / name,
                "--services",
                services,
                "--scene",
                "AirportRizid",
                "--mode",
                "free",
                "--player",
                name,
                "--room",
                "yard",
                "--inputs",
                file,
                "--seconds",
                std::to_string(end + 1)};
    }

    RunningProgram program;
};

struct Result {
    double distance = 0, furthest = 0, turn = 0, jump = 0; // metres and degrees; the mean, the worst, …
    int frames = 0, jumps = 0;
};

/// Where the driver saw his car at that time of the room.
std::optional<Sight> At(const std::vector<Sight>& driver, double roomTime) {
    const auto next = std::ranges::upper_bound(driver, roomTime, {}, &Sight::roomTime);
    if (next == driver.begin() || next == driver.end()) return {};
    const Sight &a = next[-1], &b = *next;
    const auto share = static_cast<float>((roomTime - a.roomTime) / (b.roomTime - a.roomTime));
    return Sight{roomTime, a.gameTime, Lerp(a.position, b.position, share), Slerp(a.rotation, b.rotation, share)};
}

/// A busy machine lets frames come unevenly, and then the clock read in one says little about what it shows: that moves
/// with the game's time. So each frame gets the room's time that its neighbours agree on.
void Steady(std::vector<Sight>& sights) {
    constexpr std::size_t Neighbours = 30; // on either side
    std::vector<double> ahead;
    for (const Sight& sight : sights) ahead.push_back(sight.roomTime - sight.gameTime);
    for (std::size_t i = 0; i < sights.size(); ++i) {
        const auto from = ahead.begin() + static_cast<std::ptrdiff_t>(i - std::min(i, Neighbours));
        std::vector<double> near(from,
                                 ahead.begin() + static_cast<std::ptrdiff_t>(std::min(i + Neighbours, ahead.size())));
        std::ranges::nth_element(near, near.begin() + static_cast<std::ptrdiff_t>(near.size() / 2));
        sights[i].roomTime = sights[i].gameTime + near[near.size() / 2];
    }
}

/// A jump is what the copy moves in a frame beyond what the car itself does in that time.
Result Compare(const std::vector<Sight>& driver, const std::vector<Sight>& watcher) {
    constexpr float Teleport = 1;    // metres in a frame, which the driver's own car does where the course says "place"
    constexpr double Settling = 0.7; // seconds after that
    Result result;
    double ignoredUntil = watcher.empty() ? 0 : watcher.front().roomTime + Settling;
    for (std::size_t i = 1; i < watcher.size(); ++i) {
        const Sight &copy = watcher[i], &last = watcher[i - 1];
        const auto real = At(driver, copy.roomTime), before = At(driver, copy.roomTime - copy.gameTime + last.gameTime);
        if (!real || !before) continue;
        if (Distance(real->position, before->position) > Teleport) ignoredUntil = copy.roomTime + Settling;
        const double distance = Distance(copy.position, real->position);
        const double jump = Distance(copy.position - last.position, real->position - before->position);
        if (copy.roomTime < ignoredUntil) continue;
        result.distance += distance;
        result.furthest = std::max(result.furthest, distance);
        result.turn += AngleBetween(copy.rotation, real->rotation);
        result.jump = std::max(result.jump, jump);
        result.jumps += jump > 0.1;
        ++result.frames;
    }
    result.distance /= std::max(result.frames, 1);
    result.turn /= std::max(result.frames, 1);
    return result;
}

} // namespace

static const Benchmark others("other players' cars: metres from where their drivers see them, at 60 ms", [] {
    const TemporaryFolder folder;
    const KeptPort port;
    const std::string address = "127.0.0.1:" + std::to_string(port.number);
    BadNetwork network(address);
    close(port.file);
    RunningProgram services({Programs / "services", "--port", std::to_string(port.number), "--rooms", network.Address(),
                             "--data", folder.path / "services"});
    services.NextLine(); // they are ready
    Player ann(folder.path, "ann", address, true), bob(folder.path, "bob", address, false);

    std::printf("\n%8s%8s%10s%10s%10s%12s%10s", "ping", "loss", "mean m", "most m", "degrees", "jump m", "> 0.1 m");
    double wanted = 0;
    for (const Line& line : Lines()) {
        network.delay = line.ping / 2000.0;
        network.loss = line.loss;
        std::vector<Sight> driver, watcher;
        for (int frame = 0; frame < static_cast<int>(LineLasts / FrameLasts); ++frame) {
            const auto his = ann.Next(), seen = bob.Next();
            if (his.is_discarded() || seen.is_discarded()) throw std::runtime_error("a game has ended");
            if (his.contains("room")) driver.push_back(SightOf(his, his["car"]));
            if (seen.contains("room") && !seen["others"].empty()) watcher.push_back(SightOf(seen, seen["others"][0]));
        }
        Steady(driver);
        Steady(watcher);
        const Result result = Compare(driver, watcher);
        std::printf("\n%5d ms%7.0f%%%10.3f%10.2f%10.2f%12.3f%6d/%d", line.ping, line.loss * 100, result.distance,
                    result.furthest, result.turn, result.jump, result.jumps, result.frames);
        std::fflush(stdout);
        if (line.ping == 60 && line.loss == 0) wanted = result.distance;
    }
    std::printf("\n%60s", "");
    return wanted;
});
