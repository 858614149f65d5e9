#include "game/backend/scoring/PlayerTotals.h"

#include "platform/base/Debug.h"
#include "platform/base/Numbers.h"

using T = PlayerTotals;
using enum RecordType;

void PlayerTotals::Describe(Description<PlayerTotals>& totals) {
    totals.Fields<&T::MYXP, &T::day_xp, &T::week_xp, &T::month_xp, &T::competition_xp, &T::rank>();
    totals.Fields<&T::ConeEasyCount, &T::ConeMediumCount, &T::ConeHardCount, &T::ConeMultiCount, &T::GoalCount>();
    totals.Fields<&T::Donut10, &T::Donut20, &T::Donut50, &T::wheelie_v1, &T::WheeliePeriod, &T::Wheelie1, &T::Wheelie2,
                  &T::Wheelie3, &T::Wheelie4, &T::AirTimeBest, &T::AirTimeTotal, &T::TyreBurst2, &T::TyreBurst4,
                  &T::BulbBurst5, &T::BulbBurst20, &T::BulbBurst200, &T::FireRizidSolo, &T::FireRizidMulti,
                  &T::FireRizidMulti5, &T::snowman_hit, &T::snowman_hat_off, &T::falcon_sits_on_car_hood,
                  &T::tiger_hits>();
    totals.Fields<&T::DuneTime, &T::dune_1_seconds, &T::dune_2_seconds, &T::dune_3_seconds, &T::dune_4_seconds,
                  &T::dune_5_seconds, &T::raceTime>();
    totals.Fields<&T::done_Goal, &T::done_Wheelie, &T::done_SideWheel, &T::done_BlownTire, &T::done_BulbBurstSingle,
                  &T::done_Doughnut, &T::done_RecordVideo, &T::done_SnowManBursted, &T::done_HatsOff,
                  &T::done_FalconSitsOnCarHood, &T::done_TigerHits, &T::done_AirTime>();
    totals.Fields<&T::VideoRecordedCount, &T::CreditVisit, &T::profile_page_visited, &T::DidValidateScore,
                  &T::gold_medals, &T::silver_medals, &T::bronze_medals, &T::ad_video_watched, &T::ad_video_watched_max,
                  &T::ad_video_watched_cars, &T::share_clicked>();
}

void Scoring::addXP(int count) {
    for (int PlayerTotals::*xp : {&T::MYXP, &T::day_xp, &T::week_xp, &T::month_xp, &T::competition_xp})
        totals.*xp += count;
    if (onAddXP) onAddXP(count);
}

void Scoring::AddGift(int count) {
    addXP(count);
    totals.competition_xp -= count;
}

void Scoring::PayOnce(bool PlayerTotals::*done, int first, int later) {
    const bool isFirst = !std::exchange(totals.*done, true);
    if (isFirst) firstTimes += first, totals.competition_xp -= first;
    if (const int xp = isFirst ? first : later; xp > 0) addXP(xp);
}

void Scoring::Count(const GameRecord& record) {
    const auto countOnce = [this](bool PlayerTotals::*done, int PlayerTotals::*count, int later) {
        PayOnce(done, FirstTime, later);
        ++(totals.*count);
    };
    switch (record.type) {
    case SessionStartedV2: return StartSession(record);
    case SessionFinishedV0:
    case SessionClosedByUserV0: return currentSession.reset();
    case ConeCollectedV0: return CountCone();
    case GoalV0: return CountGoal();
    case DonutV2: return CountDonut();
    case BulbBurstV2: return CountBulb();
    case TyreBurstV2: return CountTyre();
    case SnowManBurstedV2: return countOnce(&T::done_SnowManBursted, &T::snowman_hit, 1);
    case HatsOffV1: return countOnce(&T::done_HatsOff, &T::snowman_hat_off, 5);
    case FalconSitsOnCarHoodV1: return countOnce(&T::done_FalconSitsOnCarHood, &T::falcon_sits_on_car_hood, 1);
    case TigerHitsV1: return countOnce(&T::done_TigerHits, &T::tiger_hits, 1);
    case VideoRecordedV1: return countOnce(&T::done_RecordVideo, &T::VideoRecordedCount, 1);
    case WheelieV1: return CountWheelie(record.period);
    case WheelieFrontV0:
    case WheelieRearV0:
        if (currentSession) PayOnce(&T::done_Wheelie, FirstTime);
        return;
    case WheelieSideV0:
        if (currentSession) PayOnce(&T::done_SideWheel, FirstTime);
        return;
    case AirTimeV0: return CountAirTime(record.period);
    case ItemCollectedV0:
        if (record.item == 2) addXP(10);
        return;
    case VideoAdWatchedV1:
        ++(record.text.empty() ? totals.ad_video_watched : totals.ad_video_watched_cars[record.text]);
        return;
    case FireRizidV0: ++(IsAmongOthers() ? totals.FireRizidMulti : totals.FireRizidSolo); return;
    case EndGameV0: return CountMatch(record);
    case CreditVisitV0: ++totals.CreditVisit; return;
    case ProfilePageVisitedV0: ++totals.profile_page_visited; return;
    default: return CountClimb(record);
    }
}

void Scoring::StartSession(const GameRecord& record) {
    currentSession.emplace();
    currentSession->Started = record.Time;
    currentSession->Mode = static_cast<SessionV0::GameMode>(record.mode);
    currentSession->Difficulty = static_cast<SessionV0::GameDifficulty>(record.difficulty);
}

bool Scoring::IsAmongOthers() const {
    using enum SessionV0::GameMode;
    return currentSession && (currentSession->Mode == Multiplayer || currentSession->Mode == ClubEvent);
}

void Scoring::CountCone() {
    if (!currentSession) return;
    if (IsAmongOthers()) {
        ++totals.ConeMultiCount;
        return addXP(1);
    }
    // The harder the trial, the fewer cones make a point.
    struct Rule {
        int PlayerTotals::*count;
        int conesForPoint;
    };
    constexpr Rule rules[] = {{}, {&T::ConeEasyCount, 7}, {&T::ConeMediumCount, 5}, {&T::ConeHardCount, 3}};
    const auto difficulty = static_cast<std::size_t>(currentSession->Difficulty);
    if (difficulty == 0 || difficulty >= std::size(rules)) return;
    if (++(totals.*rules[difficulty].count) % rules[difficulty].conesForPoint == 0) addXP(1);
}

void Scoring::CountGoal() {
    using enum SessionV0::GameMode;
    if (!currentSession || (currentSession->Mode != Free && currentSession->Mode != Multiplayer)) return;
    ++totals.GoalCount;
    addXP(1);
    PayOnce(&T::done_Goal, 10);
}

/// So many in one session are worth something.
struct Milestone {
    int every;
    int PlayerTotals::*count;
    int xp;
};

template <std::size_t Size>
static void Reach(Scoring& scoring, PlayerTotals& totals, int number, const Milestone (&milestones)[Size]) {
    for (const Milestone& milestone : milestones) {
        if (number % milestone.every != 0) continue;
        ++(totals.*milestone.count);
        if (milestone.xp > 0) scoring.addXP(milestone.xp);
    }
}

void Scoring::CountDonut() {
    if (!currentSession) return;
    Reach(*this, totals, ++currentSession->Donut, {{50, &T::Donut50, 5}, {20, &T::Donut20, 1}, {10, &T::Donut10, 0}});
    PayOnce(&T::done_Doughnut, FirstTime);
}

void Scoring::CountBulb() {
    if (!currentSession) return;
    Reach(*this, totals, ++currentSession->BulbBurst,
          {{200, &T::BulbBurst200, 10}, {20, &T::BulbBurst20, 1}, {5, &T::BulbBurst5, 0}});
    PayOnce(&T::done_BulbBurstSingle, FirstTime);
}

void Scoring::CountTyre() {
    if (!currentSession) return;
    Reach(*this, totals, ++currentSession->TyreBurst, {{4, &T::TyreBurst4, 2}, {2, &T::TyreBurst2, 1}});
    PayOnce(&T::done_BlownTire, FirstTime);
}

/// Records may come from anywhere, and from clocks that were set meanwhile.
static bool CanLast(double seconds) { return seconds > 0 && seconds < 86400; }

void Scoring::CountWheelie(float period) {
    if (!CanLast(period)) return;
    totals.WheeliePeriod += period;
    if (period < 1) return;
    ++totals.wheelie_v1;
    addXP(1);
}

void Scoring::CountAirTime(float period) {
    if (period < 1 || !CanLast(period)) return;
    totals.AirTimeTotal += period;
    totals.AirTimeBest = std::max(totals.AirTimeBest, period);
    PayOnce(&T::done_AirTime, FirstTime);
}

std::optional<double> Scoring::SecondsOfClimb(const GameRecord& finish) const {
    const auto climb = std::ranges::find(Climbs, finish.type, &std::pair<RecordType, RecordType>::second);
    const auto begun = climb == std::end(Climbs) ? climbs.end() : climbs.find(climb->first);
    if (begun == climbs.end()) return {};
    const double seconds = finish.Time - begun->second;
    return CanLast(seconds) ? std::optional(seconds) : std::nullopt;
}

void Scoring::CountClimb(const GameRecord& record) {
    if (std::ranges::find(Climbs, record.type, &std::pair<RecordType, RecordType>::first) != std::end(Climbs))
        climbs[record.type] = record.Time;
    const std::optional<double> seconds = SecondsOfClimb(record);
    if (!seconds) return;
    const int xp = seconds < 2 ? 7 : seconds < 3 ? 4 : seconds < 4 ? 2 : seconds < 5 ? 1 : 0;
    if (xp > 0) addXP(xp);

    const auto best = [seconds](double before) { return before > 0 ? std::min(before, *seconds) : *seconds; };
    const bool isDune = record.type == DuneFinishV1 || record.type == Dune2FinishV0;
    if (!isDune) return void(totals.raceTime = best(totals.raceTime));
    totals.DuneTime = Text(best(ReadNumber<double>(totals.DuneTime).value_or(0)));
    int* const counts[] = {&totals.dune_1_seconds, &totals.dune_2_seconds, &totals.dune_3_seconds,
                           &totals.dune_4_seconds, &totals.dune_5_seconds};
    const auto whole = static_cast<std::size_t>(std::max(*seconds, 1.0)); // 2.5 seconds are 2
    if (whole <= std::size(counts)) ++*counts[whole - 1];
}

/// Who comes last wins no medal, unless the others have given up.
void Scoring::CountMatch(const GameRecord& end) {
    using enum GameRecord::EndGameType;
    const bool isLast = end.rank >= end.max_players && end.result != int(WIN);
    int* const medals[] = {&totals.gold_medals, &totals.silver_medals, &totals.bronze_medals};
    if (isLast || end.result == int(ABANDON) || end.rank < 1 || end.rank > 3) return;
    ++*medals[end.rank - 1];
}
