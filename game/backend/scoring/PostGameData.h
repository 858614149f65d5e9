#pragma once

#include "game/backend/messages/Question.h"
#include "game/backend/scoring/PlayerTotals.h"

// What the server answers when it gets a player's records: his new totals, which take the place of the game's own.

struct Achivements {
    bool done_goal = false;
    int goal_count = 0;
    int easy_cones = 0, medium_cones = 0, hard_cones = 0, multi_cones = 0;
    int fire_rizid_solo = 0, fire_rizid_multi = 0, fire_rizid_multi_5 = 0;
    int _360_10 = 0, _360_20 = 0, _360_50 = 0;
    int wheelie_v1 = 0;
    double wheelie = 0; // seconds
    int wheelie_1 = 0, wheelie_2 = 0, wheelie_3 = 0, wheelie_4 = 0;
    int two_tyres_burst = 0, four_tyres_burst = 0;
    int airport_burst_5 = 0, airport_burst_20 = 0, airport_burst_200 = 0;
    int video_recorded = 0, credit_visit = 0, profile_page_visited = 0;
    int ad_video_watched = 0, ad_video_watched_v1 = 0;
    std::map<std::string, int> car_ad_video_watched, share_clicked;
    int snowman_hit = 0, snowman_hat_off = 0, falcon_sits_on_car_hood = 0, tiger_hits = 0;
    double dune = 0, race = 0;
    int dune_1_seconds = 0, dune_2_seconds = 0, dune_3_seconds = 0, dune_4_seconds = 0, dune_5_seconds = 0;
    double air_time_best = 0, air_time_total = 0;
    bool done_TigerHits = false, done_FalconSitsOnCarHood = false, done_HatsOff = false, done_SnowManBursted = false;
    bool done_BulbBurstSingle = false, done_BlownTire = false, done_RecordVideo = false, done_Doughnut = false;
    bool done_Wheelie = false, done_SideWheel = false;

    static void Describe(Description<Achivements>& achivements);
};

struct PostGameDataReturn {
    int score = 0, day_score = 0, week_score = 0, month_score = 0, competition_score = 0;
    int easy_score = 0, medium_score = 0, hard_score = 0, multi_score = 0;
    std::optional<Achivements> achivements; // a reply without them is none
    int gold_medals = 0, silver_medals = 0, bronze_medals = 0;
    int ad_video_watched_max = 0, rank = 0;
    std::string Error;

    static void Describe(Description<PostGameDataReturn>& reply);
};

PostGameDataReturn ReplyFrom(const PlayerTotals& totals);
void TakeOver(PlayerTotals& totals, const PostGameDataReturn& reply);

namespace Questions {

/// What he has done since the last time, if anything.
struct PostGameData {
    using Question = PlayersQuestion<PostGameDataReturn, "Tolvane/PostGameData">;
    std::string user{}; // his id once more
    std::optional<ShownLine<50>> userName{};
    std::string guid{};
    std::optional<std::string> country{};
    int version = 20;                  // 12: without records
    std::optional<std::string> cars{}; // how many he has
    std::optional<std::string> deviceModel{};
    std::optional<std::string> bundle{}; // the edition that he plays; the game says it of itself
    SentFile actions{};                  // his records

    static void Describe(Description<PostGameData>& wish) {
        using W = PostGameData;
        wish.Fields<&W::user, &W::userName, &W::guid, &W::country, &W::version, &W::cars, &W::deviceModel, &W::bundle,
                    &W::actions>();
    }
};

} // namespace Questions
