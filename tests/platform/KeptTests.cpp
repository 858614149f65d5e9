#include "platform/base/Kept.h"

#include <doctest/doctest.h>
#include <memory>

TEST_CASE("content stays for some scenes, and as long as somebody uses it") {
    Kept<std::shared_ptr<int>> kept;
    int readings = 0;
    const auto read = [&] { return std::make_shared<int>(++readings); };
    const std::shared_ptr<int> used = kept.Find("used", read);
    kept.Find("unused", read);
    for (int scene = 0; scene < 3; ++scene) KeptContent::ForgetUnused();
    CHECK(*kept.Find("unused", read) == 2); // still there, and wanted again
    for (int scene = 0; scene < 4; ++scene) KeptContent::ForgetUnused();
    CHECK(*kept.Find("unused", read) == 3);
    CHECK(kept.Find("used", read) == used);
}
