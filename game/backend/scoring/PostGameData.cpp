#include "game/backend/scoring/PostGameData.h"

#include "platform/base/Debug.h"
#include "platform/base/Numbers.h"

void Achivements::Describe(Description<Achivements>& achivements) {
    using A = Achivements;
    achivements.Fields<&A::done_goal, &A::goal_count, &A::easy_cones, &A::medium_cones, &A::hard_cones, &A::multi_cones,
                       &A::fire_rizid_solo, &A::fire_rizid_multi, &A::fire_rizid_multi_5, &A::_360_10, &A::_360_20,
                       &A::_360_50, &A::wheelie_v1, &A::wheelie, &A::wheelie_1, &A::wheelie_2, &A::wheelie_3,
                       &A::wheelie_4, &A::two_tyres_burst, &A::four_tyres_burst, &A::airport_burst_5,
                       &A::airport_burst_20, &A::airport_burst_200>();
    achivements.Fields<&A::video_recorded, &A::credit_visit, &A::profile_page_visited, &A::ad_video_watched,
                       &A::ad_video_watched_v1, &A::car_ad_video_watched, &A::share_clicked, &A::snowman_hit,
                       &A::snowman_hat_off, &A::falcon_sits_on_car_hood, &A::tiger_hits, &A::dune, &A::race,
                       &A::dune_1_seconds, &A::dune_2_seconds, &A::dune_3_seconds, &A::dune_4_seconds,
                       &A::dune_5_seconds, &A::air_time_best, &A::air_time_total>();
    achivements.Fields<&A::done_TigerHits, &A::done_FalconSitsOnCarHood, &A::done_HatsOff, &A::done_SnowManBursted,
                       &A::done_BulbBurstSingle, &A::done_BlownTire, &A::done_RecordVideo, &A::done_Doughnut,
                       &A::done_Wheelie, &A::done_SideWheel>();
}

void PostGameDataReturn::Describe(Description<PostGameDataReturn>& reply) {
    using R = PostGameDataReturn;
    reply.Fields<&R::score, &R::day_score, &R::week_score, &R::month_score, &R::competition_score, &R::easy_score,
                 &R::medium_score, &R::hard_score, &R::multi_score, &R::achivements, &R::gold_medals, &R::silver_medals,
                 &R::bronze_medals, &R::ad_video_watched_max, &R::rank, &R::Error>();
}

/// Which field stands for which, for both directions.
template <class Totals, class Reply, class Copy>
static void Match(Totals& total, Reply& reply, const Copy& copy) {
    auto& a = *reply.achivements;
    copy(total.MYXP, reply.score);
    copy(total.day_xp, reply.day_score);
    copy(total.week_xp, reply.week_score);
    copy(total.month_xp, reply.month_score);
    copy(total.competition_xp, reply.competition_score);
    copy(total.rank, reply.rank);
    copy(total.gold_medals, reply.gold_medals);
    copy(total.silver_medals, reply.silver_medals);
    copy(total.bronze_medals, reply.bronze_medals);
    copy(total.ad_video_watched_max, reply.ad_video_watched_max);

    copy(total.ConeEasyCount, a.easy_cones);
    copy(total.ConeMediumCount, a.medium_cones);
    copy(total.ConeHardCount, a.hard_cones);
    copy(total.ConeMultiCount, a.multi_cones);
    copy(total.GoalCount, a.goal_count);
    copy(total.done_Goal, a.done_goal);
    copy(total.FireRizidSolo, a.fire_rizid_solo);
    copy(total.FireRizidMulti, a.fire_rizid_multi);
    copy(total.FireRizidMulti5, a.fire_rizid_multi_5);
    copy(total.Donut10, a._360_10);
    copy(total.Donut20, a._360_20);
    copy(total.Donut50, a._360_50);
    copy(total.wheelie_v1, a.wheelie_v1);
    copy(total.WheeliePeriod, a.wheelie);
    copy(total.Wheelie1, a.wheelie_1);
    copy(total.Wheelie2, a.wheelie_2);
    copy(total.Wheelie3, a.wheelie_3);
    copy(total.Wheelie4, a.wheelie_4);
    copy(total.TyreBurst2, a.two_tyres_burst);
    copy(total.TyreBurst4, a.four_tyres_burst);
    copy(total.BulbBurst5, a.airport_burst_5);
    copy(total.BulbBurst20, a.airport_burst_20);
    copy(total.BulbBurst200, a.airport_burst_200);
    copy(total.VideoRecordedCount, a.video_recorded);
    copy(total.CreditVisit, a.credit_visit);
    copy(total.profile_page_visited, a.profile_page_visited);
    copy(total.ad_video_watched, a.ad_video_watched);
    copy(total.ad_video_watched_cars, a.car_ad_video_watched);
    copy(total.share_clicked, a.share_clicked);
    copy(total.snowman_hit, a.snowman_hit);
    copy(total.snowman_hat_off, a.snowman_hat_off);
    copy(total.falcon_sits_on_car_hood, a.falcon_sits_on_car_hood);
    copy(total.tiger_hits, a.tiger_hits);
    copy(total.raceTime, a.race);
    copy(total.dune_1_seconds, a.dune_1_seconds);
    copy(total.dune_2_seconds, a.dune_2_seconds);
    copy(total.dune_3_seconds, a.dune_3_seconds);
    copy(total.dune_4_seconds, a.dune_4_seconds);
    copy(total.dune_5_seconds, a.dune_5_seconds);
    copy(total.AirTimeBest, a.air_time_best);
    copy(total.AirTimeTotal, a.air_time_total);

    copy(total.done_TigerHits, a.done_TigerHits);
    copy(total.done_FalconSitsOnCarHood, a.done_FalconSitsOnCarHood);
    copy(total.done_HatsOff, a.done_HatsOff);
    copy(total.done_SnowManBursted, a.done_SnowManBursted);
    copy(total.done_BulbBurstSingle, a.done_BulbBurstSingle);
    copy(total.done_BlownTire, a.done_BlownTire);
    copy(total.done_RecordVideo, a.done_RecordVideo);
    copy(total.done_Doughnut, a.done_Doughnut);
    copy(total.done_Wheelie, a.done_Wheelie);
    copy(total.done_SideWheel, a.done_SideWheel);
}

template <class To, class From>
static void Assign(To& to, const From& from) {
    if constexpr (std::is_arithmetic_v<To>) to = static_cast<To>(from);
    else to = from;
}

PostGameDataReturn ReplyFrom(const PlayerTotals& totals) {
    PostGameDataReturn reply;
    reply.achivements.emplace();
    Match(totals, reply, [](const auto& total, auto& answer) { Assign(answer, total); });
    reply.achivements->dune = ReadNumber<double>(totals.DuneTime).value_or(0);
    return reply;
}

void TakeOver(PlayerTotals& totals, const PostGameDataReturn& reply) {
    Match(totals, reply, [](auto& total, const auto& answer) { Assign(total, answer); });
    const Achivements& a = *reply.achivements;
    totals.ConeEasyCount += reply.easy_score; // of two lists that the server keeps
    totals.ConeMediumCount += reply.medium_score;
    totals.ConeHardCount += reply.hard_score;
    totals.ConeMultiCount += reply.multi_score;
    totals.ad_video_watched += a.ad_video_watched_v1;
    totals.DuneTime = Text(a.dune);
    totals.done_AirTime = a.air_time_total > 0;
    totals.DidValidateScore = 1;
}
