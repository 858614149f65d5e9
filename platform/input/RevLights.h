#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

/// The row of lights on some steering wheels that tells the engine's speed. Linux has a folder for each; whether players
/// may switch them is up to its rules.
class RevLights {
public:
    explicit RevLights(std::uint32_t product, const std::filesystem::path& folder = "/sys/class/leds");

    void Show(float share); // of the row, 0 to 1

private:
    std::vector<std::filesystem::path> lights;
    std::size_t lit = 0;
};
