#include "game/community/rewards/MergedRewards.h"

#include <doctest/doctest.h>

static Reward Won(int id, const char* type, std::vector<std::string> products) {
    return {.Type = type, .ID = id, .Rewards = std::move(products)};
}

TEST_CASE("small things that a club has won come as one of each kind") {
    const auto groups =
        GroupRewards({Won(1, "ClubOwn", {}), Won(2, "ClubMemberDaily", {"nos_5"}), Won(3, "ClubEvent", {"QRN_nos_3"}),
                      Won(4, "ClubMemberXP", {"smoke_2"}), Won(5, "ClubOwn", {"nos_5", "windracer"}),
                      Won(6, "Daily", {"nos_5"}), Won(7, "ClubOwn", {"nos_many"})});
    REQUIRE(groups.size() == 6);
    CHECK(groups[0].GetIdsArray() == std::vector{2, 3});
    CHECK(groups[0].GetProducts() == std::vector<std::string>{"nos_5", "QRN_nos_3"});
    CHECK(groups[0].count == 8);
    CHECK(groups[1].count == 2);
    for (std::size_t i = 2; i < 6; ++i) CHECK(groups[i].count == 0);
    CHECK(groups[5].GetIdsArray() == std::vector{1}); // there is nothing to choose, so it holds nothing up
}

TEST_CASE("a product says what it is and how much") {
    const auto count = [](const char* product, const Consumable& of) {
        const auto portion = PortionOf(product);
        return portion && portion->what == &of ? portion->count : 0;
    };
    CHECK(count("NOS_20", Consumables::Nos) == 20);
    CHECK(count("QRN_smoke_3", Consumables::Smoke) == 3);
    CHECK(count("effect_1", Consumables::Effect) == 1);
    for (const char* none : {"windracer", "nos", "nos_", "nos_-4", "nos_x", ""}) CHECK(!PortionOf(none));
}
