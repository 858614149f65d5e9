#include "game/backend/scoring/GameRecord.h"

#include "platform/base/Calendar.h"
#include "platform/base/Debug.h"

#include <ctime>
#include <span>
#include <stdexcept>

namespace {

/// A part of a record's bytes.
struct Field {
    void (*write)(const GameRecord& record, BinaryWriter& file);
    void (*read)(GameRecord& record, BinaryReader& file);
    std::string (*dump)(const GameRecord& record);
};

template <auto Member>
constexpr Field Number = {
    [](const GameRecord& record, BinaryWriter& file) {
        file.Write<std::remove_cvref_t<decltype(record.*Member)>>(record.*Member);
    },
    [](GameRecord& record, BinaryReader& file) {
        record.*Member = file.Read<std::remove_cvref_t<decltype(record.*Member)>>();
    },
    [](const GameRecord& record) { return ::Text(+(record.*Member)); },
};

constexpr std::size_t longestText = 200; // bytes: of a player's id

/// Some come from other players' games. One that is too long would bar all records behind it.
template <auto Member>
constexpr Field Text = {
    [](const GameRecord& record, BinaryWriter& file) { file.WriteText((record.*Member).substr(0, longestText)); },
    [](GameRecord& record, BinaryReader& file) {
        record.*Member = file.ReadText();
        if ((record.*Member).size() > longestText) throw std::runtime_error("a name's length is damaged");
    },
    [](const GameRecord& record) { return record.*Member; },
};

constexpr Field Position = {
    [](const GameRecord& record, BinaryWriter& file) { file.Write(record.position); },
    [](GameRecord& record, BinaryReader& file) { record.position = file.ReadVector3(); },
    [](const GameRecord& record) { return ::Text(record.position.x, ' ', record.position.y, ' ', record.position.z); },
};

constexpr Field Track = {
    [](const GameRecord& record, BinaryWriter& file) {
        file.Write<std::int16_t>(static_cast<std::int16_t>(record.positions.size()));
        for (const auto* samples : {&record.positions, &record.velocities})
            for (const Vector3& sample : *samples) file.Write(sample);
    },
    [](GameRecord& record, BinaryReader& file) {
        const int count = file.Read<std::int16_t>();
        if (count < 0 || file.Left() < std::size_t(count) * 24) throw std::runtime_error("a track is cut short");
        for (auto* samples : {&record.positions, &record.velocities})
            for (int i = 0; i < count; ++i) samples->push_back(file.ReadVector3());
    },
    [](const GameRecord& record) { return ::Text(record.positions.size(), " samples"); },
};

constexpr Field Mode = Number<&GameRecord::mode>, Difficulty = Number<&GameRecord::difficulty>,
                Count = Number<&GameRecord::count>, Period = Number<&GameRecord::period>,
                Item = Number<&GameRecord::item>, Flag = Number<&GameRecord::flag>, Word = Text<&GameRecord::text>;

struct TypeInfo {
    RecordType type;
    std::string_view name;
    std::array<Field, 4> fields{};
};

using enum RecordType;
constexpr TypeInfo Types[] = {
    {ActionV0, "ActionV0"},
    {SessionStartedV0, "SessionStartedV0", {Mode, Difficulty}},
    {SessionFinishedV0, "SessionFinishedV0"},
    {ConeSpawnedV0, "ConeSpawnedV0", {Position}},
    {ConeCollectedV0, "ConeCollectedV0", {Position}},
    {FireRizidV0, "FireRizidV0"},
    {DonutV0, "DonutV0", {Count}},
    {WheelieV0, "WheelieV0", {Period}},
    {TyreBurstV0, "TyreBurstV0", {Count}},
    {BulbBurstV0, "BulbBurstV0", {Count}},
    {SnowManBurstedV0, "SnowManBurstedV0", {Count}},
    {VideoRecordedV0, "VideoRecordedV0"},
    {CreditVisitV0, "CreditVisitV0"},
    {SessionClosedByUserV0, "SessionClosedByUserV0"},
    {NosUsedV0, "NosUsedV0"},
    {DonutV01, "DonutV01"},
    {TyreBurstV01, "TyreBurstV01"},
    {BulbBurstV01, "BulbBurstV01"},
    {SnowManBurstedV01, "SnowManBurstedV01"},
    {DuneStartV0, "DuneStartV0"},
    {DuneFinishV0, "DuneFinishV0"},
    {DuneFinishV1, "DuneFinishV1", {Track}},
    {SmokeUsedV0, "SmokeUsedV0"},
    {VideoAdWatchedV0, "VideoAdWatchedV0"},
    {ApplicationStartedV0, "ApplicationStartedV0"},
    {ProfilePageVisitedV0, "ProfilePageVisitedV0"},
    {FalconSitsOnCarHoodV0, "FalconSitsOnCarHoodV0"},
    {HatsOffV0, "HatsOffV0"},
    {RaceStartV0, "RaceStartV0"},
    {RaceFinishV0, "RaceFinishV0"},
    {RaceFinishV1, "RaceFinishV1", {Track}},
    {TigerHitsV0, "TigerHitsV0"},
    {VideoAdWatchedV1, "VideoAdWatchedV1", {Word, Flag}},
    {WheelieFrontV0, "WheelieFrontV0"},
    {WheelieRearV0, "WheelieRearV0"},
    {WheelieSideV0, "WheelieSideV0"},
    {TigerHitsV1, "TigerHitsV1"},
    {FalconSitsOnCarHoodV1, "FalconSitsOnCarHoodV1"},
    {HatsOffV1, "HatsOffV1"},
    {SnowManBurstedV2, "SnowManBurstedV2"},
    {VideoRecordedV1, "VideoRecordedV1"},
    {ItemSpawnedV0, "ItemSpawnedV0", {Position, Item}},
    {ItemCollectedV0, "ItemCollectedV0", {Position, Item}},
    {BulbBurstV2, "BulbBurstV2"},
    {TyreBurstV2, "TyreBurstV2"},
    {DonutV2, "DonutV2"},
    {EffectUsedV0, "EffectUsedV0"},
    {WheelieV1, "WheelieV1", {Period}},
    {MogaInitializedV0, "MogaInitializedV0"},
    {SupplyUsedV0, "SupplyUsedV0"},
    {LikeUsedV0, "LikeUsedV0", {Word, Text<&GameRecord::bundle>}},
    {Race2StartV0, "Race2StartV0"},
    {Race2FinishV1, "Race2FinishV1", {Track}},
    {AirTimeV0, "AirTimeV0", {Period}},
    {GoalV0, "GoalV0", {Position}},
    {JoinAreaV0, "JoinAreaV0", {Word}},
    {EndGameV0,
     "EndGameV0",
     {Number<&GameRecord::result>, Number<&GameRecord::rank>, Number<&GameRecord::max_players>, Period}},
    {SessionStartedV2, "SessionStartedV2", {Mode, Difficulty, Word, Flag}},
    {Dune2StartV0, "Dune2StartV0"},
    {Dune2FinishV0, "Dune2FinishV0", {Track}},
    {Race3StartV0, "Race3StartV0"},
    {Race3FinishV0, "Race3FinishV0", {Track}},
    {ShareV1, "ShareV1", {Word}},
    {FacebookPageLikeV0, "FacebookPageLikeV0"},
    {YoutubeSubscribeV0, "YoutubeSubscribeV0"},
};

const TypeInfo& InfoOf(RecordType type) {
    for (const TypeInfo& info : Types)
        if (info.type == type) return info;
    throw std::runtime_error("there is no record type " + std::to_string(int(type)));
}

} // namespace

void GameRecord::Write(BinaryWriter& file) const {
    file.Write<std::uint16_t>(static_cast<std::uint16_t>(type));
    file.Write<double>(Time);
    for (const Field& field : InfoOf(type).fields)
        if (field.write) field.write(*this, file);
}

GameRecord GameRecord::Read(BinaryReader& file) {
    GameRecord record{.type = static_cast<RecordType>(file.Read<std::uint16_t>())};
    const TypeInfo& info = InfoOf(record.type);
    record.Time = file.Read<double>();
    for (const Field& field : info.fields)
        if (field.read) field.read(record, file);
    return record;
}

std::string_view GameRecord::Name() const { return InfoOf(type).name; }

std::string GameRecord::Dump() const {
    const bool isClock = type == ShareV1 || std::ranges::any_of(Climbs, [this](const auto& climb) {
                             return type == climb.first || type == climb.second;
                         });
    const auto seconds = std::time_t(Calendar::ToMilliseconds(Time) / 1000);
    char date[20] = "";
    std::strftime(date, sizeof date, "%Y-%m-%d %H:%M:%S", std::gmtime(&seconds));
    std::string line = ::Text(Name(), " , Time = ", isClock ? ::Text(Time) : date);
    for (const Field& field : InfoOf(type).fields)
        if (field.dump) line += " , " + field.dump(*this);
    return line;
}

ReadableRecords ReadRecords(std::string_view file) {
    ReadableRecords read;
    try {
        for (BinaryReader reader(file); !reader.AtEnd(); read.bytes = file.size() - reader.Left())
            read.records.push_back(GameRecord::Read(reader));
    } catch (const std::exception&) { // the rest is lost
    }
    return read;
}
