#include "platform/base/Kept.h"

#include <doctest/doctest.h>
#include <memory>

TEST_CASE("content stays for the next scene that wants it, and as long as somebody uses it") {
    Kept<std::shared_ptr<int>> kept;
    int readings = 0;
    const auto read = [&] { return std::make_shared<int>(++readings); };
    const std::shared_ptr<int> used = kept.Find("used", read);
    for (const char* name : {"wanted again", "unwanted"}) kept.Find(name, read);

    KeptContent::BeginScene();
    CHECK(*kept.Find("wanted again", read) == 2);
    KeptContent::ForgetUnused();
    CHECK(*kept.Find("wanted again", read) == 2);
    CHECK(*kept.Find("unwanted", read) == 4);
    CHECK(kept.Find("used", read) == used);
}
