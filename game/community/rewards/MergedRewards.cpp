/*
 * Turns the rewards from the servers into the groups that the player claims one at a time. A
 * product name is first read as a kind and a count; club rewards that hold just one such product
 * are then added up by kind. Any other reward gets a group of its own, with a count of 0.
 */
#include "game/community/rewards/MergedRewards.h"

#include "platform/base/Numbers.h"
#include "platform/base/Words.h"

// Cuts the mark out wherever it stands, and searches on from the place of the last cut.
std::string WithoutEdition(std::string product) {
    constexpr std::string_view edition = "QRN_";
    for (std::size_t at = 0; (at = product.find(edition)) != product.npos;) product.erase(at, edition.size());
    return product;
}

std::optional<Portion> PortionOf(const std::string& product) {
    // The mark must go before the letters are lowered, as it is matched in capitals. "QRN_NOS_5"
    // becomes "nos_5", which splits into "nos" and 5. The words are views into this string, so it
    // has to outlive them.
    const std::string name = Lower(WithoutEdition(product));
    const std::vector<std::string_view> words = SplitText(name, "_");
    const auto count = words.size() > 1 ? ReadNumber<int>(words[1]) : std::nullopt;
    // Counts below 1 are refused, which lets a group's count above 0 stand for "made of portions".
    if (!count || *count <= 0) return {};
    using namespace Consumables;
    for (const auto& [kind, portion] : {std::pair("nos", Portion{&Nos, "NOS", *count}),
                                        {"smoke", Portion{&Smoke, "Smoke", *count}},
                                        {"effect", Portion{&Effect, "Effect", *count}}})
        if (words[0].find(kind) != words[0].npos) return portion;
    return {};
}

std::vector<int> MergedReward::GetIdsArray() const {
    std::vector<int> ids;
    std::ranges::transform(Merged, std::back_inserter(ids), &Reward::ID);
    return ids;
}

std::vector<std::string> MergedReward::GetProducts() const {
    std::vector<std::string> products;
    // A reward without products leaves an empty string, so that positions still match those of
    // GetIdsArray.
    for (const Reward& reward : Merged) products.push_back(reward.Rewards.empty() ? "" : reward.Rewards[0]);
    return products;
}

static bool IsFromClub(const Reward& reward) {
    constexpr std::string_view types[] = {"ClubOwn", "ClubMemberXP", "ClubMemberDaily", "ClubEvent"};
    return std::ranges::count(types, reward.Type) > 0;
}

std::vector<MergedReward> GroupRewards(const std::vector<Reward>& rewards) {
    std::vector<MergedReward> groups;
    for (const Reward& reward : rewards) {
        const bool isSmall = IsFromClub(reward) && reward.Rewards.size() == 1;
        const auto portion = isSmall ? PortionOf(reward.Rewards[0]) : std::nullopt;
        const std::string type = portion ? portion->name : reward.Type;
        // Only groups with a count can be joined, so a reward that stands alone is never mixed in,
        // even if its type has the same name. "nos_5" and "nos_10" from the club become one "NOS"
        // group with a count of 15.
        const auto isSame = [&](const MergedReward& group) { return portion && group.count > 0 && group.type == type; };
        auto group = std::ranges::find_if(groups, isSame);
        if (group == groups.end()) group = groups.insert(groups.end(), MergedReward{type, {}});
        // Each new group gets its first reward here at once; OffersSomething relies on there being
        // one.
        group->Merged.push_back(reward);
        if (portion) group->count += portion->count;
    }
    std::ranges::stable_partition(groups, &MergedReward::OffersSomething);
    return groups;
}
