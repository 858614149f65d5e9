#include "benchmarks/Benchmark.h"
#include "game/backend/scoring/PlayerTotals.h"
#include "platform/base/Files.h"
#include "tests/support/RunningProgram.h"
#include "tests/support/TemporaryFolder.h"

#include <cstdio>
#include <fstream>
#include <nlohmann/json.hpp>
#include <poll.h>
#include <random>
#include <unistd.h>

namespace {

using Clock = std::chrono::steady_clock;

/// Somebody turns donuts in a real game, one after the other, until it is killed. Each is a line of its output.
class KilledDrive {
public:
    explicit KilledDrive(const std::filesystem::path& folder) : data(folder / "data") {
        const std::filesystem::path inputs = folder / "inputs";
        std::ofstream script(inputs);
        script << "0.1 wait scene ParkingRizid\n";
        for (double time = 5; time < 3000; time += 0.25)
            script << time << " send MAIN didDonut\n" << time << " state\n";
        script.close();
        const std::string game = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "tolvane";
        program.emplace(std::vector<std::string>{game, "--headless", "--offline", "--data", folder, "--scene",
                                                 "ParkingRizid", "--mode", "free", "--inputs", inputs});
    }

    void KillAfter(double seconds) {
        program->NextLine();
        const auto end = Clock::now() + std::chrono::duration<double>(seconds);
        for (donuts.push_back(Clock::now()); Clock::now() < end; donuts.push_back(Clock::now())) program->NextLine();
        killed = Clock::now();
        program->End(SIGKILL);
    }

    /// How much of the drive is missing from what the player's files hold.
    double LostSeconds() const {
        std::size_t kept = 0;
        for (const auto& file : std::filesystem::directory_iterator(data)) {
            const std::string kind = file.path().extension();
            if (kind != ".data" && !kind.starts_with(".session")) continue;
            for (const GameRecord& record : ReadRecords(*Files::Read(file.path())).records)
                kept += record.type == RecordType::DonutV2;
        }
        return kept < donuts.size() ? std::chrono::duration<double>(killed - donuts[kept]).count() : 0;
    }

    int UnreadableFiles() const {
        int count = 0;
        for (const auto& file : std::filesystem::directory_iterator(data)) {
            if (!file.is_regular_file()) continue;
            const std::string bytes = Files::Read(file.path()).value(), kind = file.path().extension();
            if (kind == ".json") count += !nlohmann::json::accept(bytes);
            if (kind == ".data" || kind.starts_with(".session")) count += ReadRecords(bytes).bytes != bytes.size();
            if (kind == ".profile") count += bytes.size() < 200;
        }
        return count;
    }

private:
    const std::filesystem::path data;
    std::optional<RunningProgram> program;
    std::vector<Clock::time_point> donuts;
    Clock::time_point killed;
};

} // namespace

static const Benchmark kills("the most that one of 100 killed games lost", [] {
    std::mt19937 dice(1);
    double most = 0, sum = 0;
    int unreadable = 0;
    for (int run = 0; run < 100; ++run) {
        const TemporaryFolder folder;
        KilledDrive drive(folder.path);
        drive.KillAfter(std::uniform_real_distribution(0.0, 2.0)(dice));
        const double lost = drive.LostSeconds();
        most = std::max(most, lost);
        sum += lost;
        unreadable += drive.UnreadableFiles();
    }
    std::printf("(usually %.0f ms; %d files unreadable) ", sum * 10, unreadable);
    return most * 1000;
});
