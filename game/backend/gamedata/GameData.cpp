#include "game/backend/gamedata/GameData.h"

#include "game/community/rewards/Achievements.h"
#include "game/core/ConfigFile.h"
#include "game/core/Playing.h"
#include "platform/base/Calendar.h"
#include "platform/base/Debug.h"
#include "platform/base/Files.h"

#include <nlohmann/json.hpp>

using enum RecordType;

// ---- One for each player ----

static std::map<std::string, std::unique_ptr<GameData>>& Profiles() {
    static std::map<std::string, std::unique_ptr<GameData>> profiles;
    return profiles;
}

GameData& GameData::Current() { return Get(ConfigFile::UserId()); }

GameData& GameData::Get(const std::string& userId) {
    std::unique_ptr<GameData>& data = Profiles()[userId];
    if (!data) {
        data = std::make_unique<GameData>(userId);
        data->BookRescued();
    }
    return *data;
}

GameData::GameData(const std::string& userId)
    : Guid(userId), profile(Files::ForUser(userId, ".profile")), records(userId, [this] { profile.Write(); }) {
    if (!profile.Read(*this)) CountUnsent();
    scoring.onAddXP = [](int xp) { OnAddXP.Raise(xp); };
}

void GameData::DestroyAll() { Profiles().clear(); }

std::string GameData::GetFieldValue(std::string_view name) const {
    Json fields;
    ClassOf<PlayerTotals>().Write(fields, static_cast<const PlayerTotals*>(this));
    const auto found = fields.find(std::string(name));
    if (found != fields.end()) return found->is_string() ? found->get<std::string>() : found->dump();
    Debug::LogError("field ", name, " is not fount in GameData");
    return "0";
}

void GameData::SaveProfile() {
    profile.Keep(*this);
    profile.Write();
    Debug::Log("Writing profile done");
}

void GameData::SetData(const PostGameDataReturn& reply) {
    TakeOver(*this, reply);
    profile.Replace(*this);
}

void GameData::CountUnsent() {
    Scoring again(*this);
    for (const GameRecord& record : records.NotSent()) again.Count(record);
    profile.Keep(*this);
}

// ---- Records ----

bool GameData::Records() { return Enable && !Playing::Now().IsReplay; }

GameData* GameData::Active() { return Records() ? &Current() : nullptr; }

void GameData::Note(GameRecord record) {
    GameData* const data = Active();
    if (!data) return;
    if (record.Time == 0) record.Time = Calendar::Now();
    if (Debug::Enable) Debug::Log(record.Dump());
    data->scoring.Count(record);
    data->records.Add(std::move(record));
    data->profile.Keep(*data);
}

void GameData::NoteTrick(RecordType type, std::string_view achievement, bool countsAlways) {
    if (!Records()) return;
    Note({.type = type});
    if (countsAlways || Current().scoring.currentSession) AchievementsHandler::Unlock(achievement);
}

// ---- A session ----

void GameData::SessionStarted(std::string_view car, Mode mode, Difficulty difficulty, bool isPrivate) {
    if (!Records()) return;
    Current().records.Hold(true);
    Note({.type = SessionStartedV2,
          .mode = static_cast<std::uint8_t>(mode),
          .difficulty = static_cast<std::uint8_t>(difficulty),
          .text = std::string(car),
          .flag = isPrivate});
}

/// A session goes by its start.
static std::string IdOf(double start) { return std::to_string(std::bit_cast<std::uint64_t>(start)); }

void GameData::BookUses(const Consumables::Uses& uses) {
    const std::optional<SessionV0>& session = Current().scoring.currentSession;
    Consumables::Book(PlayerPrefsWrapper::GetCurrentProfile(), IdOf(session ? session->Started : Calendar::Now()),
                      uses);
}

/// Killed games couldn't book what their last sessions had used up.
void GameData::BookRescued() const {
    for (const std::vector<GameRecord>& session : records.rescued) {
        const auto uses = [&](RecordType type) { return int(std::ranges::count(session, type, &GameRecord::type)); };
        Consumables::Book(Guid, IdOf(session.front().Time),
                          {.nos = uses(NosUsedV0), .smoke = uses(SmokeUsedV0), .effect = uses(EffectUsedV0)});
    }
}

void GameData::EndSession(RecordType how) {
    Note({.type = how});
    if (GameData* const data = Active()) data->records.Hold(false);
}

void GameData::SessionFinished() { EndSession(SessionFinishedV0); }
void GameData::SessionClosedByUser() { EndSession(SessionClosedByUserV0); }

void GameData::EndGame(EndGameType result, int place, int maxPlayers, float seconds) {
    Note({.type = EndGameV0,
          .period = seconds,
          .result = static_cast<std::int32_t>(result),
          .rank = place,
          .max_players = maxPlayers});
}

void GameData::JoinArea(std::string_view scene) { Note({.type = JoinAreaV0, .text = std::string(scene)}); }

// ---- What happens in it ----

void GameData::Donut() {
    GameData* const data = Active();
    if (data && data->scoring.currentSession) NoteTrick(DonutV2, "Doughnut");
}

void GameData::NoteWheelie(RecordType type, bool PlayerTotals::*done, std::string_view achievement, float seconds) {
    GameData* const data = Active();
    if (!data) return;
    if (seconds >= 1) Note({.type = type});
    if (!data->scoring.currentSession) return;
    if (seconds >= 1 || data->*done) AchievementsHandler::Unlock(achievement);
    Note({.type = WheelieV1, .period = seconds});
}

void GameData::Wheelie_Front(float seconds) {
    NoteWheelie(WheelieFrontV0, &PlayerTotals::done_Wheelie, "Wheelie", seconds);
}
void GameData::Wheelie_Rear(float seconds) {
    NoteWheelie(WheelieRearV0, &PlayerTotals::done_Wheelie, "Wheelie", seconds);
}
void GameData::Wheelie_Side(float seconds) {
    NoteWheelie(WheelieSideV0, &PlayerTotals::done_SideWheel, "SideWheel", seconds);
}

void GameData::AirTime(float seconds) {
    GameData* const data = Active();
    if (!data) return;
    if (seconds >= 1) Note({.type = AirTimeV0, .period = seconds});
    if (seconds >= 1 || data->done_AirTime) AchievementsHandler::Unlock("AirTime");
}

void GameData::GoalAt(const Vector3& position) {
    GameData* const data = Active();
    if (!data) return;
    const int before = data->GoalCount;
    Note({.type = GoalV0, .position = position});
    if (data->GoalCount != before) AchievementsHandler::Unlock("Goal");
}

void GameData::BulbBurst() { NoteTrick(BulbBurstV2, "BulbBurstSingle"); }
void GameData::TyreBurst() { NoteTrick(TyreBurstV2, "BlownTire"); }

void GameData::SnowManBursted() { NoteTrick(SnowManBurstedV2, "SnowManBursted", true); }
void GameData::HatsOff() { NoteTrick(HatsOffV1, "HatsOff", true); }
void GameData::FalconSitsOnCarHood() { NoteTrick(FalconSitsOnCarHoodV1, "FalconSitsOnCarHood", true); }
void GameData::TigerHits() { NoteTrick(TigerHitsV1, "TigerHits", true); }
void GameData::VideoRecorded() { NoteTrick(VideoRecordedV1, "RecordVideo", true); }

void GameData::FireRizid() { Note({.type = FireRizidV0}); }
void GameData::ConeSpawnedAt(const Vector3& position) { Note({.type = ConeSpawnedV0, .position = position}); }
void GameData::ConeCollectedAt(const Vector3& position) { Note({.type = ConeCollectedV0, .position = position}); }
void GameData::NosUsed() { Note({.type = NosUsedV0}); }
void GameData::SmokeUsed() { Note({.type = SmokeUsedV0}); }
void GameData::EffectUsed() { Note({.type = EffectUsedV0}); }
void GameData::SupplyUsed() { Note({.type = SupplyUsedV0}); }
void GameData::MogaInitialized() { Note({.type = MogaInitializedV0}); }

void GameData::ItemSpawnedAt(const Vector3& position, Item item) {
    Note({.type = ItemSpawnedV0, .position = position, .item = static_cast<std::int32_t>(item)});
}

void GameData::ItemCollectedAt(const Vector3& position, Item item) {
    Note({.type = ItemCollectedV0, .position = position, .item = static_cast<std::int32_t>(item)});
}

/// Some records tell the seconds since the game began, as exactly as the server expects them.
static float Clock() { return static_cast<float>(Time::Now()); }

// ---- Climbs ----

void GameData::ClimbStarted(Climb climb) {
    Note({.type = Climbs[static_cast<std::size_t>(climb)].first, .Time = Clock()});
}

void GameData::ClimbFinished(Climb climb, const std::vector<Vector3>& positions,
                             const std::vector<Vector3>& velocities) {
    Note({.type = Climbs[static_cast<std::size_t>(climb)].second,
          .Time = Clock(),
          .positions = positions,
          .velocities = velocities});
}

// ---- Elsewhere ----

void GameData::ApplicationStarted() { Note({.type = ApplicationStartedV0}); }
void GameData::ProfilePageVisited() { Note({.type = ProfilePageVisitedV0}); }
void GameData::CreditVisited() { Note({.type = CreditVisitV0}); }
void GameData::VideoAdWatched(std::string_view car, bool nosReward) {
    Note({.type = VideoAdWatchedV1, .text = std::string(car), .flag = nosReward});
}
void GameData::Share(std::string_view product) {
    Note({.type = ShareV1, .Time = Clock(), .text = std::string(product)});
}
void GameData::LikeUsed(std::string_view userId, std::string_view bundle) {
    Note({.type = LikeUsedV0, .text = std::string(userId), .bundle = std::string(bundle)});
}
