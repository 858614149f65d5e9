/*
 * Decides from a player's stored record which badges he has and which one others see. One table
 * pairs each name with its test, and listing, showing and pinning all go through it. That a badge
 * was won is stored nowhere: the test runs again each time, so a pinned badge vanishes from view
 * while its condition fails and comes back when it holds again.
 */
#include "services/answers/Badges.h"

#include "game/backend/messages/Profile.h"
#include "services/answers/Answers.h"
#include "services/answers/Clubs.h"
#include "services/answers/Moderation.h"

using namespace Questions;

namespace {

struct Badge {
    std::string_view name;
    // A plain function pointer is enough because the lambdas below capture nothing, and it lets
    // the table be constexpr.
    bool (*isWon)(const StoredPlayer& player, Services& services);
};

constexpr Badge Badges[] = {
    {"Club_badge32X32", [](const StoredPlayer& player, Services& services) { return IsInClub(player.id, services); }},
    {"VIP_badge32X32", [](const StoredPlayer& player, Services&) { return player.daysPlayed >= 7; }},
    {"SK_badge32X32", [](const StoredPlayer& player, Services&) { return player.totals.gold_medals >= 5; }},
    {"BEAST_badge32X32", [](const StoredPlayer& player, Services&) { return player.totals.MYXP >= 5000; }},
    {"admin", [](const StoredPlayer& player, Services& services) { return IsModerator(player.id, services); }},
};

// A name that is not in the table, the empty one included, counts as not won.
bool HasWon(const StoredPlayer& player, std::string_view name, Services& services) {
    const auto badge = std::ranges::find(Badges, name, &Badge::name);
    return badge != std::end(Badges) && badge->isWon(player, services);
}

} // namespace

std::vector<std::string> BadgesOf(const StoredPlayer& player, Services& services) {
    std::vector<std::string> won;
    for (const Badge& badge : Badges)
        if (badge.isWon(player, services)) won.emplace_back(badge.name);
    return won;
}

std::string ShownBadge(const StoredPlayer& player, Services& services) {
    return HasWon(player, player.badge, services) ? player.badge : "";
}

BadgesReply Answer(const GetBadges& wish, Services& services) {
    const auto player = services.store.Find<StoredPlayer>(AccountOf(wish.userID));
    return {BadgesOf(player, services), ShownBadge(player, services), ""};
}

Done Answer(const PinBadge& wish, const std::string& account, Services& services) {
    const bool isWon = HasWon(services.store.Find<StoredPlayer>(account), wish.badge, services);
    // The empty name is never won, yet it is let through: it takes the pinned badge off.
    if (!wish.badge.empty() && !isWon) throw Refusal(403, "he hasn't won that badge");
    services.store.Change<StoredPlayer>(account, [&](StoredPlayer& player) { player.badge = wish.badge; });
    return {};
}
