#include "platform/input/RevLights.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fstream>

/// They are called as in "0003:046D:C24F.0001::RPM1": bus, vendor, product, number and light.
RevLights::RevLights(std::uint32_t product, const std::filesystem::path& folder) {
    char model[16];
    std::snprintf(model, sizeof model, ":%04X.", unsigned(product & 0xffff));
    std::error_code none;
    for (const auto& entry : std::filesystem::directory_iterator(folder, none)) {
        const std::string name = entry.path().filename().string();
        if (name.find(model) != std::string::npos && name.find("::RPM") != std::string::npos)
            lights.push_back(entry.path() / "brightness");
    }
    std::ranges::sort(lights);
}

void RevLights::Show(float share) {
    const auto wanted = std::size_t(std::lround(std::clamp(share, 0.0f, 1.0f) * float(lights.size())));
    for (std::size_t i = std::min(lit, wanted); i < std::max(lit, wanted); ++i)
        std::ofstream(lights[i]) << (i < wanted ? 1 : 0);
    lit = wanted;
}
