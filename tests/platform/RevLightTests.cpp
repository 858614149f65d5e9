#include "platform/input/RevLights.h"

#include "platform/base/Files.h"
#include "tests/support/TemporaryFolder.h"

#include <doctest/doctest.h>

TEST_CASE("a wheel's lights follow the engine, and those of other devices stay as they are") {
    const TemporaryFolder folder;
    const auto file = [&](const char* light) { return folder.path / light / "brightness"; };
    const std::array names = {"0003:046D:C24F.0001::RPM1", "0003:046D:C24F.0001::RPM2", "0003:046D:C24F.0001::RPM3",
                              "0003:046D:C29B.0002::RPM1", "input3::capslock"};
    for (const char* name : names) {
        std::filesystem::create_directories(folder.path / name);
        Files::Replace(file(name), "0");
    }
    const auto shown = [&] {
        std::string all;
        for (const char* name : names) all += Files::Read(file(name)).value();
        return all;
    };
    RevLights lights(0xc24f, folder.path);
    for (const auto& [share, expected] :
         {std::pair(0.7f, "11000"), {3.0f, "11100"}, {0.3f, "10000"}, {-1.0f, "00000"}}) {
        lights.Show(share);
        CHECK(shown() == expected);
    }
    RevLights(0xc24f, folder.path / "missing").Show(1);
}
