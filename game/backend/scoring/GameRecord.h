#pragma once

#include "platform/base/BinaryStream.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// What a record tells of. The numbers stand in players' files and are read by the server, so they never change; types
/// that nobody writes any more stay readable.
enum class RecordType : std::uint16_t {
    ActionV0 = 0,
    SessionStartedV0 = 1,
    SessionFinishedV0 = 2,
    ConeSpawnedV0 = 3,
    ConeCollectedV0 = 4,
    FireRizidV0 = 5,
    DonutV0 = 6,
    WheelieV0 = 7,
    TyreBurstV0 = 8,
    BulbBurstV0 = 9,
    SnowManBurstedV0 = 10,
    VideoRecordedV0 = 11,
    CreditVisitV0 = 12,
    SessionClosedByUserV0 = 13,
    NosUsedV0 = 14,
    DonutV01 = 15,
    TyreBurstV01 = 16,
    BulbBurstV01 = 17,
    SnowManBurstedV01 = 18,
    DuneStartV0 = 19,
    DuneFinishV0 = 20,
    DuneFinishV1 = 21,
    SmokeUsedV0 = 23,
    VideoAdWatchedV0 = 24,
    ApplicationStartedV0 = 25,
    ProfilePageVisitedV0 = 26,
    FalconSitsOnCarHoodV0 = 27,
    HatsOffV0 = 28,
    RaceStartV0 = 29,
    RaceFinishV0 = 30,
    RaceFinishV1 = 31,
    TigerHitsV0 = 32,
    VideoAdWatchedV1 = 33,
    WheelieFrontV0 = 34,
    WheelieRearV0 = 35,
    WheelieSideV0 = 36,
    TigerHitsV1 = 37,
    FalconSitsOnCarHoodV1 = 38,
    HatsOffV1 = 39,
    SnowManBurstedV2 = 40,
    VideoRecordedV1 = 41,
    ItemSpawnedV0 = 42,
    ItemCollectedV0 = 43,
    BulbBurstV2 = 44,
    TyreBurstV2 = 45,
    DonutV2 = 46,
    EffectUsedV0 = 47,
    WheelieV1 = 48,
    MogaInitializedV0 = 49,
    SupplyUsedV0 = 50,
    LikeUsedV0 = 51,
    Race2StartV0 = 52,
    Race2FinishV1 = 53,
    AirTimeV0 = 54,
    GoalV0 = 55,
    JoinAreaV0 = 70,
    EndGameV0 = 71,
    SessionStartedV2 = 72,
    Dune2StartV0 = 87,
    Dune2FinishV0 = 88,
    Race3StartV0 = 90,
    Race3FinishV0 = 91,
    ShareV1 = 97,
    FacebookPageLikeV0 = 98,
    YoutubeSubscribeV0 = 99,
};

/// The records that begin and end a timed climb: two dunes and three races.
inline constexpr std::pair<RecordType, RecordType> Climbs[] = {
    {RecordType::DuneStartV0, RecordType::DuneFinishV1},   {RecordType::Dune2StartV0, RecordType::Dune2FinishV0},
    {RecordType::RaceStartV0, RecordType::RaceFinishV1},   {RecordType::Race2StartV0, RecordType::Race2FinishV1},
    {RecordType::Race3StartV0, RecordType::Race3FinishV0},
};

/// One thing that a player did. Each type carries some of the fields below; GameRecord.cpp says which.
struct GameRecord {
    enum class EndGameType { ALONE, WIN, LOSE, ABANDON }; // the result of a match

    RecordType type{};

    /// Days since 1899-12-30 in UTC; of climbs and shares, seconds since the game began.
    double Time = 0;

    Vector3 position{};
    float period = 0; // seconds
    std::uint16_t count = 0;
    std::int32_t item = 0;
    std::uint8_t mode = 0, difficulty = 0;
    std::int32_t result = 0, rank = 0, max_players = 0;
    std::string text{}, bundle{};                   // a car, a scene, a product or a player
    bool flag = false;                              // private, or rewarded
    std::vector<Vector3> positions{}, velocities{}; // along a climb, one of each for each sample

    void Write(BinaryWriter& file) const;

    /// The next record of a file. Throws when the rest is damaged.
    static GameRecord Read(BinaryReader& file);

    std::string_view Name() const;
    std::string Dump() const; // "AirTimeV0 , Time = 2026-12-24 18:00:00 , 1.5", for the log
};

/// What can be read of a file: everything before the first damage, such as a power cut leaves.
struct ReadableRecords {
    std::vector<GameRecord> records;
    std::size_t bytes = 0; // that they take
};
ReadableRecords ReadRecords(std::string_view file);
