#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

/// What the game was told on its command line, for developers, tests, benchmarks and bug reports.
struct Options {
    std::string scene, mode, difficulty, car; // empty: as the menus would choose
    std::string services, player, room;       // empty: this machine's, the settings', none
    std::filesystem::path replay, inputs, data;
    std::optional<double> seconds; // of game time, after which the program ends
    std::optional<std::uint32_t> seed;
    std::string quality;
    int width = 1280, height = 720;
    bool hasSize = false; // it was asked for
    bool headless = false, check = false, log = false, host = false, offline = false, help = false;

    /// Throws std::runtime_error with one line that says what is wrong.
    static Options Read(const std::vector<std::string>& words);
    static std::string Help();

    /// Frames last exactly 1/60 s, so that a run can be repeated.
    bool HasSteadyFrames() const { return headless || !inputs.empty(); }
};
