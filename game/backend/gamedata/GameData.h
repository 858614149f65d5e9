#pragma once

#include "platform/base/Math.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Everything that a player has done and earned. Whatever happens in a session is told here; nothing is kept while it is
/// switched off, as in a replay.
class GameData {
public:
    static inline bool Enable = true;

    static GameData& Current(); // of the player who is signed in

    int rank = 0;
    int ConeMultiCount = 0;
    int ad_video_watched = 0, ad_video_watched_max = 0;
    int gold_medals = 0, silver_medals = 0, bronze_medals = 0;
    bool Uploading = false;

    // ---- A session ----
    enum class Mode { FreeRoam, Vantrel, TimeTrial, Multiplayer, ClubEvent };
    enum class Difficulty { None, Easy, Medium, Hard };
    enum class Result { Alone, Win, Lose, Abandon };
    static void SessionStarted(std::string_view car, Mode mode, Difficulty difficulty, bool isPrivate);
    static void SessionFinished();
    static void SessionClosedByUser();
    static void EndGame(Result result, int rank, int maxPlayers, float seconds);
    static void JoinArea(std::string_view scene);

    // ---- What happens in it ----
    static void Donut();
    static void FireRizid(); // three cones in a row
    static void Wheelie_Front(float seconds);
    static void Wheelie_Rear(float seconds);
    static void Wheelie_Side(float seconds);
    static void ConeSpawnedAt(const Vector3& position);
    static void ConeCollectedAt(const Vector3& position);
    static void GoalAt(const Vector3& position);
    static void FalconSitsOnCarHood();
    static void TigerHits();
    static void HatsOff();
    static void SnowManBursted();
    static void BulbBurst();
    static void NosUsed();
    static void SmokeUsed();
    static void EffectUsed();
    static void SupplyUsed();
    enum class Item { Nos, Smoke, Experience, Effect };
    static void ItemSpawnedAt(const Vector3& position, Item item);
    static void ItemCollectedAt(const Vector3& position, Item item);

    /// A timed climb, with where and how fast the car was on the way.
    enum class Climb { Dune, Dune2, Race, Race2, Race3 };
    static void ClimbStarted(Climb climb);
    static void ClimbFinished(Climb climb, const std::vector<Vector3>& positions,
                              const std::vector<Vector3>& velocities);

    // ---- Elsewhere ----
    static void LikeUsed(std::string_view userId, std::string_view bundle);
    static void ProfilePageVisited();
    static void CreditVisited();
    static void Upload(std::function<void()> onSuccess = {}, std::function<void()> onFailed = {});
    static void UploadEmptyData();
    static void DestroyAll(); // at the end of the program
};
