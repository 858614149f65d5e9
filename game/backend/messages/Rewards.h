#pragma once

#include "game/backend/messages/Clubs.h"

// What players win besides experience.

struct DailyXpReply {
    int RewardDays = 0;      // counted towards the monthly reward
    int ConsecutiveDays = 0; // without a break, towards the weekly one
    int RewardXP = 0;        // for today; 0 when he has got it
    int TotalXP = 0;         // all that the services know of, with this
    std::string Text, Image, Error;

    static void Describe(Description<DailyXpReply>& reply) {
        using R = DailyXpReply;
        reply.Fields<&R::RewardDays, &R::ConsecutiveDays, &R::RewardXP, &R::TotalXP, &R::Text, &R::Image, &R::Error>();
    }
};

struct Reward {
    /// "Daily", "Weekly", "AdWatch", "Score", "ClubOwn", "ClubMemberXP", "ClubMemberDaily", "ClubEvent", "FreeReward",
    /// "FreeReward2" or "Competition".
    std::string Type{};
    int ID = 0; // with which it is claimed
    std::string Message{};
    std::vector<std::string> Rewards{}; // one of which he may choose: a car's id, or "nos_5", "smoke_3", "effect_2"
    std::string ImageURL{};

    static void Describe(Description<Reward>& reward) {
        using R = Reward;
        reward.Fields<&R::Type, &R::ID, &R::Message, &R::Rewards, &R::ImageURL>();
    }
};

/// Who has come back on so many days wins a car, and something smaller for so many without a break.
inline constexpr int DaysForACar = 30, DaysOfAWeek = 7;

/// So much experience brings a reward each time; then every 5,000 more do.
inline constexpr std::array RewardedExperience{1'000, 3'000, 6'000, 10'000, 15'000};
inline constexpr int LaterRewardedExperience = 5'000;

constexpr int NextRewardedExperience(int experience) {
    for (const int next : RewardedExperience)
        if (next > experience) return next;
    return (experience / LaterRewardedExperience + 1) * LaterRewardedExperience;
}

struct RewardsReplay {
    std::vector<Reward> WinRewards;
    std::string Error;

    static void Describe(Description<RewardsReplay>& reply) {
        reply.Fields<&RewardsReplay::WinRewards, &RewardsReplay::Error>();
    }
};

using CompetitionClaimReplay = ToldInCapitals;

/// The cars of which one is won for many days of playing.
struct DailyRewardsReturn {
    std::vector<std::string> Rewards;
    std::string Error;

    static void Describe(Description<DailyRewardsReturn>& reply) {
        reply.Fields<&DailyRewardsReturn::Rewards, &DailyRewardsReturn::Error>();
    }
};

// ---- Competitions ----

struct CompetitionInfoDetail {
    int ID = 0;
    std::string Name{}, Start = "-1", End = "-1"; // milliseconds since 1970; -1: there is none
    std::string ImageURL{}, Type{}, ImageURL2{}, CompetitionURL{};
    int NumberOfWinners = 0;
    std::vector<std::string> Rewards{};
    std::string Message{};

    static void Describe(Description<CompetitionInfoDetail>& detail) {
        using D = CompetitionInfoDetail;
        detail.Fields<&D::ID, &D::Name, &D::Start, &D::End, &D::ImageURL, &D::Type, &D::ImageURL2, &D::CompetitionURL,
                      &D::NumberOfWinners, &D::Rewards, &D::Message>();
    }
};

struct CompetitionReply {
    CompetitionInfoDetail Detail;
    std::string Now;
    std::vector<ScoreRecord> Top;
    std::vector<int> list; // ids of the ended ones, the oldest first; only when the request asks for them
    std::string Error;
    int Rank = 0, Score = 0; // the player's own; 0: he isn't in it

    static void Describe(Description<CompetitionReply>& reply) {
        using R = CompetitionReply;
        reply.Fields<&R::Detail, &R::Now, &R::Top, &R::list, &R::Error, &R::Rank, &R::Score>();
    }
};

// ---- Questions ----

namespace Questions {

/// He plays today.
using GetDailyXp = PlayersQuestion<DailyXpReply, "Tolvane/get_daily_xp.jsp?version=2">;
using GetRewards = PlayersQuestion<RewardsReplay, "TolvaneIAP/get_rewards.jsp?version=2">;
using GetDailyRewards = GuestsQuestion<DailyRewardsReturn, "TolvaneIAP/get_daily_rewards.jsp">;

struct ClaimRewards {
    using Question = PlayersQuestion<CompetitionClaimReplay, "TolvaneIAP/claim_reward.jsp?version=2">;
    std::vector<int> competitionIDs{};   // of the rewards
    std::vector<std::string> products{}; // what he chooses of each
    std::string once = NewSecret();

    static void Describe(Description<ClaimRewards>& wish) {
        wish.Fields<&ClaimRewards::competitionIDs, &ClaimRewards::products, &ClaimRewards::once>();
    }
};

struct GetCompetition {
    using Question = GuestsQuestion<CompetitionReply, "Tolvane/get_competition_2.jsp?version=2">;
    int list = 0;                    // 1: also the ids of the ended ones
    std::optional<std::string> id{}; // none: the running one

    static void Describe(Description<GetCompetition>& wish) {
        wish.Fields<&GetCompetition::list, &GetCompetition::id>();
    }
};

} // namespace Questions
