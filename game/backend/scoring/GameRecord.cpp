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
    std::string_view name;
    std::array<Field, 4> fields{};
};

using enum RecordType;
#pragma GCC diagnostic error "-Wswitch" // a type without a line here doesn't compile

TypeInfo InfoOf(RecordType type) {
    switch (type) {
    case ActionV0: return {"ActionV0"};
    case SessionStartedV0: return {"SessionStartedV0", {Mode, Difficulty}};
    case SessionFinishedV0: return {"SessionFinishedV0"};
    case ConeSpawnedV0: return {"ConeSpawnedV0", {Position}};
    case ConeCollectedV0: return {"ConeCollectedV0", {Position}};
    case FireRizidV0: return {"FireRizidV0"};
    case DonutV0: return {"DonutV0", {Count}};
    case WheelieV0: return {"WheelieV0", {Period}};
    case TyreBurstV0: return {"TyreBurstV0", {Count}};
    case BulbBurstV0: return {"BulbBurstV0", {Count}};
    case SnowManBurstedV0: return {"SnowManBurstedV0", {Count}};
    case VideoRecordedV0: return {"VideoRecordedV0"};
    case CreditVisitV0: return {"CreditVisitV0"};
    case SessionClosedByUserV0: return {"SessionClosedByUserV0"};
    case NosUsedV0: return {"NosUsedV0"};
    case DonutV01: return {"DonutV01"};
    case TyreBurstV01: return {"TyreBurstV01"};
    case BulbBurstV01: return {"BulbBurstV01"};
    case SnowManBurstedV01: return {"SnowManBurstedV01"};
    case DuneStartV0: return {"DuneStartV0"};
    case DuneFinishV0: return {"DuneFinishV0"};
    case DuneFinishV1: return {"DuneFinishV1", {Track}};
    case SmokeUsedV0: return {"SmokeUsedV0"};
    case VideoAdWatchedV0: return {"VideoAdWatchedV0"};
    case ApplicationStartedV0: return {"ApplicationStartedV0"};
    case ProfilePageVisitedV0: return {"ProfilePageVisitedV0"};
    case FalconSitsOnCarHoodV0: return {"FalconSitsOnCarHoodV0"};
    case HatsOffV0: return {"HatsOffV0"};
    case RaceStartV0: return {"RaceStartV0"};
    case RaceFinishV0: return {"RaceFinishV0"};
    case RaceFinishV1: return {"RaceFinishV1", {Track}};
    case TigerHitsV0: return {"TigerHitsV0"};
    case VideoAdWatchedV1: return {"VideoAdWatchedV1", {Word, Flag}};
    case WheelieFrontV0: return {"WheelieFrontV0"};
    case WheelieRearV0: return {"WheelieRearV0"};
    case WheelieSideV0: return {"WheelieSideV0"};
    case TigerHitsV1: return {"TigerHitsV1"};
    case FalconSitsOnCarHoodV1: return {"FalconSitsOnCarHoodV1"};
    case HatsOffV1: return {"HatsOffV1"};
    case SnowManBurstedV2: return {"SnowManBurstedV2"};
    case VideoRecordedV1: return {"VideoRecordedV1"};
    case ItemSpawnedV0: return {"ItemSpawnedV0", {Position, Item}};
    case ItemCollectedV0: return {"ItemCollectedV0", {Position, Item}};
    case BulbBurstV2: return {"BulbBurstV2"};
    case TyreBurstV2: return {"TyreBurstV2"};
    case DonutV2: return {"DonutV2"};
    case EffectUsedV0: return {"EffectUsedV0"};
    case WheelieV1: return {"WheelieV1", {Period}};
    case MogaInitializedV0: return {"MogaInitializedV0"};
    case SupplyUsedV0: return {"SupplyUsedV0"};
    case LikeUsedV0: return {"LikeUsedV0", {Word, Text<&GameRecord::bundle>}};
    case Race2StartV0: return {"Race2StartV0"};
    case Race2FinishV1: return {"Race2FinishV1", {Track}};
    case AirTimeV0: return {"AirTimeV0", {Period}};
    case GoalV0: return {"GoalV0", {Position}};
    case JoinAreaV0: return {"JoinAreaV0", {Word}};
    case EndGameV0:
        return {"EndGameV0",
                {Number<&GameRecord::result>, Number<&GameRecord::rank>, Number<&GameRecord::max_players>, Period}};
    case SessionStartedV2: return {"SessionStartedV2", {Mode, Difficulty, Word, Flag}};
    case Dune2StartV0: return {"Dune2StartV0"};
    case Dune2FinishV0: return {"Dune2FinishV0", {Track}};
    case Race3StartV0: return {"Race3StartV0"};
    case Race3FinishV0: return {"Race3FinishV0", {Track}};
    case ShareV1: return {"ShareV1", {Word}};
    case FacebookPageLikeV0: return {"FacebookPageLikeV0"};
    case YoutubeSubscribeV0: return {"YoutubeSubscribeV0"};
    }
    throw std::runtime_error("there is no record type " + std::to_string(int(type))); // files hold any number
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
    const TypeInfo info = InfoOf(record.type);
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
