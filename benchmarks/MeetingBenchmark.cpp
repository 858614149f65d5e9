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
//     benchmark "players who collide"

namespace {

constexpr double FrameLasts = 1 / 60.0; // seconds, like all times here

/// A line as players know it: `ping` to the server and back, so that a state takes as long from one player to the
/// other.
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

constexpr double Settled = 20; // from the first frame until both are there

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

int FreePort() {
    const int probe = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    socklen_t size = sizeof address;
    address.sin_family = AF_INET;
    bind(probe, reinterpret_cast<const sockaddr*>(&address), size);
    getsockname(probe, reinterpret_cast<sockaddr*>(&address), &size);
    close(probe);
    return ntohs(address.sin_port);
}

const std::filesystem::path Programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();

using States = std::vector<nlohmann::json>; // of one game, frame by frame

/// Two games in one room. On each line they play the same again.
class Meeting {
public:
    /// The inputs are those of "play --inputs".
    Meeting(const char* inputsOfAnn, const char* inputsOfBob, double seconds) : lineLasts(seconds) {
        services.NextLine(); // they are ready
        ann.emplace(Words("ann", inputsOfAnn));
        bob.emplace(Words("bob", inputsOfBob));
    }

    template <class Use>
    void OnEachLine(const Use& use) {
        double end = Settled;
        for (const Line& line : Lines()) {
            network.delay = line.ping / 2000.0;
            network.loss = line.loss;
            end += lineLasts;
            States anns, bobs;
            double annsTime = 0, bobsTime = 0;
            while (std::min(annsTime, bobsTime) < end - 2 * FrameLasts) {
                const bool isAnn = annsTime <= bobsTime; // who is behind
                const auto state = nlohmann::json::parse((isAnn ? ann : bob)->NextLine(), nullptr, false);
                if (state.is_discarded()) throw std::runtime_error("a game has ended");
                (isAnn ? annsTime : bobsTime) = state["time"];
                if (state.contains("room") && !state["others"].empty()) (isAnn ? anns : bobs).push_back(state);
            }
            std::printf("\n%5d ms%7.0f%%", line.ping, line.loss * 100);
            use(line, anns, bobs);
            std::fflush(stdout);
        }
    }

private:
    std::vector<std::string> Words(const std::string& player, const char* inputs) const {
        std::vector<std::pair<double, std::string>> lines;
        const double end = Settled + lineLasts * static_cast<double>(Lines().size());
        for (double time = Settled; time < end; time += FrameLasts) lines.emplace_back(time, "state");
        for (double start = Settled; start < end; start += lineLasts) {
            std::istringstream text(inputs);
            double time;
            for (std::string what; text >> time && std::getline(text, what);) lines.emplace_back(start + time, what);
        }
        std::ranges::stable_sort(lines, {}, &std::pair<double, std::string>::first);
        std::string text;
        for (const auto& [time, what] : lines) text += std::to_string(time) + ' ' + what + '\n';
        const std::filesystem::path file = folder.path / (player + ".inputs");
        Files::Replace(file, text);
        std::vector<std::string> words{Programs / "tolvane", "--headless"};
        const std::pair<const char*, std::string> options[] = {{"--data", folder.path / player},
                                                               {"--services", server},
                                                               {"--scene", "AirportRizid"},
                                                               {"--mode", "free"},
                                                               {"--player", player},
                                                               {"--room", "yard"},
                                                               {"--inputs", file},
                                                               {"--seconds", std::to_string(end + 1)}};
        for (const auto& [name, value] : options) words.insert(words.end(), {name, value});
        return words;
    }

    const double lineLasts; // seconds
    const TemporaryFolder folder;
    const int port = FreePort();
    const std::string server = "127.0.0.1:" + std::to_string(port);
    BadNetwork network{server};
    RunningProgram services{{Programs / "services", "--port", std::to_string(port), "--rooms", network.Address(),
                             "--data", folder.path / "services"}};
    std::optional<RunningProgram> ann, bob;
};

// ---- How true a copy is ----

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

} // namespace

static const Benchmark others("other players' cars: metres from where their drivers see them, at 60 ms", [] {
    std::printf("\n%8s%8s%10s%10s%10s%12s%10s", "ping", "loss", "mean m", "most m", "degrees", "jump m", "> 0.1 m");
    double wanted = 0;
    Meeting(Course, "0 place 60 0.5 -20 0", 16)
        .OnEachLine([&](const Line& line, const States& anns, const States& bobs) {
            std::vector<Sight> driver, watcher;
            for (const auto& state : anns) driver.push_back(SightOf(state, state["car"]));
            for (const auto& state : bobs) watcher.push_back(SightOf(state, state["others"][0]));
            Steady(driver);
            Steady(watcher);
            const Result result = Compare(driver, watcher);
            std::printf("%10.3f%10.2f%10.2f%12.3f%6d/%d", result.distance, result.furthest, result.turn, result.jump,
                        result.jumps, result.frames);
            if (line.ping == 60 && line.loss == 0) wanted = result.distance;
        });
    std::printf("\n%60s", "");
    return wanted;
});

// One drives into the other one, who stands. Neither may be thrown away, and both have to agree in the end.
static const Benchmark collision("players who collide at 14 m/s: metres between what both see afterwards", [] {
    std::printf("\n%8s%8s%10s%10s%10s%10s", "ping", "loss", "most m/s", "most m up", "pushed m", "differ m");
    double worst = 0;
    const auto see = [&](const Line&, const States& anns, const States& bobs) {
        float fastest = 0, highest = 0;
        for (const States* game : {&anns, &bobs})
            for (const auto& state : *game)
                for (const auto& car : {state["car"], state["others"][0]}) {
                    const double time = state["time"];
                    if (time < (*game)[60]["time"] || time > game->end()[-60]["time"]) continue; // they are put there
                    fastest = std::max<float>(fastest, car["speed"]);
                    highest = std::max<float>(highest, car["position"][1]);
                }
        const Vector3 pushed = SightOf(bobs.end()[-60], bobs.end()[-60]["car"]).position;
        const float differ = Distance(pushed, SightOf(anns.end()[-60], anns.end()[-60]["others"][0]).position);
        std::printf("%10.1f%10.2f%10.1f%10.2f", fastest, highest, Distance(pushed, {20, 0, 5}), differ);
        worst = std::max<double>(worst, differ);
    };
    Meeting("0 place 20 0.1 -18 0 14", "0 place 20 0.1 5 0", 7).OnEachLine(see);
    std::printf("\n%60s", "");
    return worst;
});
