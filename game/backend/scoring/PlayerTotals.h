#pragma once

#include "game/backend/scoring/GameRecord.h"
#include "platform/base/Describe.h"

#include <functional>
#include <map>
#include <optional>

/// Everything that a player has reached so far: experience, tricks counted, first times. Other screens ask for these
/// fields by name.
struct PlayerTotals {
    // Experience
    int MYXP = 0, day_xp = 0, week_xp = 0, month_xp = 0, competition_xp = 0;
    int rank = 10000;

    // Cones and goals
    int ConeEasyCount = 0, ConeMediumCount = 0, ConeHardCount = 0, ConeMultiCount = 0;
    int GoalCount = 0;

    // Tricks. Numbers like Donut50 count how often so many came in one session.
    int Donut10 = 0, Donut20 = 0, Donut50 = 0;
    int wheelie_v1 = 0;
    float WheeliePeriod = 0; // seconds, of all
    int Wheelie1 = 0, Wheelie2 = 0, Wheelie3 = 0, Wheelie4 = 0;
    float AirTimeBest = 0, AirTimeTotal = 0; // seconds
    int TyreBurst2 = 0, TyreBurst4 = 0;
    int BulbBurst5 = 0, BulbBurst20 = 0, BulbBurst200 = 0;
    int FireRizidSolo = 0, FireRizidMulti = 0, FireRizidMulti5 = 0;
    int snowman_hit = 0, snowman_hat_off = 0, falcon_sits_on_car_hood = 0, tiger_hits = 0;

    // Climbs
    std::string DuneTime;
    int dune_1_seconds = 0, dune_2_seconds = 0, dune_3_seconds = 0, dune_4_seconds = 0, dune_5_seconds = 0;
    double raceTime = 0;

    // What happened at least once
    bool done_Goal = false, done_Wheelie = false, done_SideWheel = false, done_BlownTire = false;
    bool done_BulbBurstSingle = false, done_Doughnut = false, done_RecordVideo = false, done_SnowManBursted = false;
    bool done_HatsOff = false, done_FalconSitsOnCarHood = false, done_TigerHits = false;
    bool done_AirTime = true; // until the server says otherwise

    // The rest
    int VideoRecordedCount = 0, CreditVisit = 0, profile_page_visited = 0, DidValidateScore = 0;
    int gold_medals = 0, silver_medals = 0, bronze_medals = 0;
    int ad_video_watched = 0, ad_video_watched_max = 50;
    std::map<std::string, int> ad_video_watched_cars, share_clicked;

    static void Describe(Description<PlayerTotals>& totals);
};

/// What goes on in the session that is being played.
struct SessionV0 {
    enum class GameMode { Free, VozuzAvod, RizidAttack, Multiplayer, ClubEvent };
    enum class GameDifficulty { None, Easy, Medium, Hard };

    GameMode Mode = GameMode::Free;
    GameDifficulty Difficulty = GameDifficulty::None;
    double Started = 0;                          // as its record says
    int Donut = 0, TyreBurst = 0, BulbBurst = 0; // counted
};

/// The rules that turn records into experience. The game and the server count by the same ones, so that both come to
/// the same totals.
class Scoring {
public:
    explicit Scoring(PlayerTotals& totals) : totals(totals) {}

    static constexpr int FirstTime = 500; // experience that most tricks bring once

    std::optional<SessionV0> currentSession;
    std::function<void(int)> onAddXP; // hears of every award
    int firstTimes = 0;               // experience that came for them: it says nothing of how well somebody drives

    void Count(const GameRecord& record);

    /// None for a record that ends no climb, or one whose start isn't known, and for times that can't be.
    std::optional<double> SecondsOfClimb(const GameRecord& finish) const;

    void addXP(int count);
    void AddGift(int count); // experience that wins no competition

private:
    bool IsAmongOthers() const; // in a room or for a club
    void StartSession(const GameRecord& record);
    void CountCone();
    void CountGoal();
    void CountDonut();
    void CountBulb();
    void CountTyre();
    void CountWheelie(float period);
    void CountAirTime(float period);
    void CountClimb(const GameRecord& record);
    void CountMatch(const GameRecord& end);

    /// The first time pays well, later ones little.
    void PayOnce(bool PlayerTotals::*done, int first, int later = 0);

    PlayerTotals& totals;
    std::map<RecordType, double> climbs; // when each began
};
