#include "services/answers/Rewards.h"

#include "platform/base/Hash.h"
#include "platform/base/Numbers.h"
#include "services/LocalClock.h"
#include "services/answers/Answers.h"
#include "services/answers/Clubs.h"
#include "services/answers/Competitions.h"
#include "services/answers/Driving.h"

#include <ctime>

using namespace Questions;

namespace {

/// A reward that nobody has claimed yet, or, without one, that somebody has.
struct StoredReward {
    std::string id, player;
    std::optional<Reward> reward;
    std::int64_t won = 0; // microseconds since 1970: one day may bring several
    std::string claim;    // that took it: whoever didn't hear the answer may ask again days later

    static void Describe(Description<StoredReward>& stored) {
        stored.Fields<&StoredReward::player, &StoredReward::reward, &StoredReward::won, &StoredReward::claim>();
    }
    std::vector<Listed> Lists() const {
        if (reward) return {{"open", player, won}};
        if (claim.empty()) return {};
        return {{"claims", player, claim}};
    }
};

std::string IdOf(const std::string& player, const std::string& occasion) { return player + '\n' + occasion; }

std::vector<StoredReward> OpenRewards(const std::string& player, Services& services) {
    return services.store.List<StoredReward>({.list = "open", .within = player});
}

/// On which days somebody has played.
struct StoredDays {
    std::string id;
    int rewardDays = 0, consecutiveDays = 0, last = 0;
    std::int64_t came = 0; // on the last one, in seconds since 1970

    static void Describe(Description<StoredDays>& days) {
        days.Fields<&StoredDays::rewardDays, &StoredDays::consecutiveDays, &StoredDays::last, &StoredDays::came>();
    }

    /// Servers have one midnight for all. Where that lies in the evening, he may come before it and the next time after it.
    bool IsNextDay(int today, std::int64_t now) const {
        constexpr int NextEvening = 30 * 3600; // seconds
        return last == today - 1 || (last == today - 2 && now - came < NextEvening);
    }
};

constexpr int DailyXP = 50;

} // namespace

/// The game offers the first three, without cars that the player has. One of them is always something to use up.
const std::vector<std::string>& GrandPrizes() {
    static const std::vector<std::string> prizes{"windracer",   "skyemir",    "nos_40",
                                                 "jetstallion", "cupcruiser", "smoke_40"};
    return prizes;
}

void GiveReward(const std::string& player, const std::string& occasion, Reward reward, Services& services) {
    const std::string id = IdOf(player, occasion);
    if (!services.store.Find<StoredReward>(id).player.empty()) return;
    // A number that's the same each time, as the game has only that to tell its rewards apart.
    reward.ID = std::stoi(Sha256(id).substr(0, 7), nullptr, 16);
    services.store.Change<StoredReward>(id, [&](StoredReward& stored) {
        if (stored.player.empty()) stored.reward = reward;
        stored.player = player;
        stored.won =
            std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::system_clock::now().time_since_epoch())
                .count();
    });
}

void RewardDriving(const StoredPlayer& player, int before, Services& services) {
    const int now = player.totals.MYXP;
    const Reward milestones[] = {
        {.Type = "Score", .Message = "1,000 XP", .Rewards = {"nos_10", "smoke_10", "effect_10"}},
        {.Type = "Score", .Message = "3,000 XP", .Rewards = {"nos_20", "smoke_20", "effect_20"}},
        {.Type = "Score", .Message = "6,000 XP", .Rewards = GrandPrizes()},
        {.Type = "Score", .Message = "10,000 XP", .Rewards = GrandPrizes()},
        {.Type = "Score", .Message = "15,000 XP", .Rewards = GrandPrizes()},
    };
    static_assert(std::size(milestones) == RewardedExperience.size());
    for (std::size_t i = 0; i < std::size(milestones) && now >= RewardedExperience[i]; ++i)
        GiveReward(player.id, Text(RewardedExperience[i], " XP"), milestones[i], services);
    const Reward later{.Type = "Score", .Message = "Another 5,000 XP!", .Rewards = {"nos_40", "smoke_40", "effect_40"}};
    int reached = now / LaterRewardedExperience * LaterRewardedExperience;
    for (; reached > RewardedExperience.back(); reached -= LaterRewardedExperience) {
        GiveReward(player.id, Text(reached, " XP"), later, services);
        if (reached <= before) break; // earlier drives have brought the others
    }
    const Reward first{
        .Type = "FreeReward", .Message = "Your first drive!", .Rewards = {"nos_5", "smoke_5", "effect_5"}};
    if (!player.cars.empty()) GiveReward(player.id, "first drive", first, services);
    // Older games don't know the helmet and offer only the rest.
    const Reward replay{.Type = "FreeReward2", .Message = "Your first replay!", .Rewards = {"goldhelmet", "nos_20"}};
    if (player.totals.VideoRecordedCount > 0) GiveReward(player.id, "first replay", replay, services);
    const Reward films{
        .Type = "AdWatch", .Message = "Thanks for watching!", .Rewards = {"nos_20", "smoke_20", "effect_20"}};
    if (const int seen = player.totals.ad_video_watched / FilmsForAReward * FilmsForAReward; seen > 0)
        GiveReward(player.id, Text(seen, " films"), films, services);
}

// ---- Days ----

static constexpr char WelcomeBack[] = "Welcome back!";

/// Who hasn't claimed an earlier day's charges finds today's among them: one choice for all. False: he has claimed them.
static bool AddToWaiting(const std::string& player, Services& services) {
    const std::vector<StoredReward> open = OpenRewards(player, services);
    const auto isSame = [](const StoredReward& stored) { return stored.reward->Message == WelcomeBack; };
    const auto waiting = std::ranges::find_if(open, isSame);
    if (waiting == open.end()) return false;
    const int charges = 3 + ReadNumber<int>(waiting->reward->Rewards[0].substr(4)).value_or(0); // of "nos_3"
    bool isWaiting = false; // else another game of his has claimed them just now
    services.store.Change<StoredReward>(waiting->id, [&](StoredReward& stored) {
        isWaiting = stored.reward.has_value();
        if (!isWaiting) return;
        stored.reward->Rewards = {Text("nos_", charges), Text("smoke_", charges), Text("effect_", charges)};
    });
    return isWaiting;
}

static void RewardDay(const StoredDays& days, Services& services) {
    const auto give = [&](const char* type, const char* message, const std::vector<std::string>& products) {
        const Reward reward{.Type = type, .Message = message, .Rewards = products};
        GiveReward(days.id, Text("day ", days.last, ", ", message), reward, services);
    };
    if (!AddToWaiting(days.id, services)) give("Daily", WelcomeBack, {"nos_3", "smoke_3", "effect_3"});
    if (days.consecutiveDays == DaysOfAWeek) give("Weekly", "Seven days in a row!", {"nos_15", "smoke_15"});
    if (days.rewardDays == DaysForACar) give("Daily", "Thirty days!", GrandPrizes());
    if (IsInClub(days.id, services)) give("ClubMemberDaily", ThanksFromClub, {"nos_2"});
}

/// Counted once a day, by this machine's clock. On his first one nothing is given yet for coming back.
DailyXpReply Answer(const GetDailyXp&, const std::string& account, Services& services) {
    EndCompetitions(services); // before his first experience of a new week
    const int today = Period::Current().day;
    bool isNewDay = false, hasComeBack = false;
    StoredDays days;
    services.store.Together([&] {
        days = services.store.Change<StoredDays>(account, [&](StoredDays& changed) {
            isNewDay = changed.last < today || changed.last > today + 1; // then a clock was wrong once
            hasComeBack = isNewDay && changed.last > 0;
            if (!isNewDay) return;
            const std::int64_t now = LocalClock::Seconds();
            changed.consecutiveDays = changed.IsNextDay(today, now) ? changed.consecutiveDays % DaysOfAWeek + 1 : 1;
            changed.rewardDays = changed.rewardDays % DaysForACar + 1;
            changed.last = today;
            changed.came = now;
        });
        if (!hasComeBack) return;
        AddExperience(account, DailyXP, services);
        RewardDay(days, services);
    });
    DailyXpReply reply;
    reply.RewardDays = days.rewardDays;
    reply.ConsecutiveDays = days.consecutiveDays;
    reply.RewardXP = hasComeBack ? DailyXP : 0;
    reply.TotalXP = services.store.Find<StoredPlayer>(account).totals.MYXP;
    if (hasComeBack) reply.Text = Text("Daily visit: +", DailyXP, " XP");
    if (hasComeBack) reply.Image = days.consecutiveDays == DaysOfAWeek ? "icons/fire" : "icons/star";
    return reply;
}

DailyRewardsReturn Answer(const GetDailyRewards&, const std::string&, Services&) { return {GrandPrizes(), ""}; }

// ---- Claiming ----

RewardsReplay Answer(const GetRewards&, const std::string& account, Services& services) {
    RewardsReplay reply;
    for (const StoredReward& stored : OpenRewards(account, services)) reply.WinRewards.push_back(*stored.reward);
    return reply;
}

static bool IsGranted(const std::string& once, const std::string& player, Services& services) {
    const std::string claim = Sha256(once);
    const Wanted granted{.list = "claims", .within = player, .beginsWith = claim, .most = 1};
    return !once.empty() && services.store.Count<StoredReward>(granted) > 0;
}

/// All of them or none, and each once, however many games ask.
CompetitionClaimReplay Answer(const ClaimRewards& wish, const std::string& account, Services& services) {
    const std::vector<int>& ids = wish.competitionIDs;
    if (ids.empty() || ids.size() != wish.products.size()) throw Refusal(400, "these are no claims");
    try {
        services.store.Together([&] {
            const std::vector<StoredReward> open = OpenRewards(account, services);
            for (std::size_t i = 0; i < ids.size(); ++i) {
                const auto isMeant = [&](const StoredReward& stored) { return stored.reward->ID == ids[i]; };
                const auto found = std::ranges::find_if(open, isMeant);
                if (found == open.end()) throw Refusal(409, "it is claimed already");
                services.store.Change<StoredReward>(found->id, [&](StoredReward& stored) {
                    if (!stored.reward) throw Refusal(409, "it is claimed already");
                    const bool isOffered = std::ranges::count(stored.reward->Rewards, wish.products[i]) > 0;
                    if (!isOffered) throw Refusal(409, "that isn't offered");
                    stored.reward.reset();
                    stored.claim = Sha256(wish.once);
                });
            }
        });
    } catch (const Refusal& refusal) {
        if (refusal.status != 409) throw;
        return {"", IsGranted(wish.once, account, services) ? "" : refusal.what()};
    }
    return {};
}
