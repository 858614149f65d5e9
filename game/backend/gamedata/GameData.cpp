#include "game/backend/gamedata/GameData.h"

GameData& GameData::Current() {
    static GameData data;
    return data;
}

void GameData::SessionStarted(std::string_view, Mode, Difficulty, bool) {}
void GameData::SessionFinished() {}
void GameData::SessionClosedByUser() {}
void GameData::EndGame(Result, int, int, float) {}
void GameData::JoinArea(std::string_view) {}
void GameData::Donut() {}
void GameData::FireRizid() {}
void GameData::Wheelie_Front(float) {}
void GameData::Wheelie_Rear(float) {}
void GameData::Wheelie_Side(float) {}
void GameData::ConeSpawnedAt(const Vector3&) {}
void GameData::ConeCollectedAt(const Vector3&) {}
void GameData::GoalAt(const Vector3&) {}
void GameData::FalconSitsOnCarHood() {}
void GameData::TigerHits() {}
void GameData::HatsOff() {}
void GameData::SnowManBursted() {}
void GameData::BulbBurst() {}
void GameData::NosUsed() {}
void GameData::SmokeUsed() {}
void GameData::EffectUsed() {}
void GameData::SupplyUsed() {}
void GameData::ItemSpawnedAt(const Vector3&, Item) {}
void GameData::ItemCollectedAt(const Vector3&, Item) {}
void GameData::ClimbStarted(Climb) {}
void GameData::ClimbFinished(Climb, const std::vector<Vector3>&, const std::vector<Vector3>&) {}
void GameData::LikeUsed(std::string_view, std::string_view) {}
void GameData::ProfilePageVisited() {}
void GameData::CreditVisited() {}
void GameData::Upload(std::function<void()>, std::function<void()>) {}
void GameData::UploadEmptyData() {}
void GameData::DestroyAll() {}
