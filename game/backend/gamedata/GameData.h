#pragma once

#include "game/backend/gamedata/ProfileFile.h"
#include "game/backend/gamedata/RecordFile.h"
#include "game/backend/scoring/PostGameData.h"
#include "game/garage/economy/Consumables.h"
#include "platform/scene/Event.h"

/// Everything that a player has done and earned. Whatever happens in a session is told here: it becomes a record for
/// the server and counts for his totals at once. Nothing is kept while a replay plays.
class GameData : public PlayerTotals {
public:
    static inline bool Enable = true; // the servers want to know
    static bool Records();            // whether anything is kept now
    static inline Event<int> OnAddXP; // experience won

    static GameData& Current(); // of the player who is signed in
    static GameData& Get(const std::string& userId);

    const std::string Guid;
    bool Uploading() const { return records.IsUploading(); }

    /// A field of the totals as text, for pages that list them by name. An unknown one is logged and reads "0".
    std::string GetFieldValue(std::string_view name) const;

    // ---- A session ----
    using Mode = SessionV0::GameMode;
    using Difficulty = SessionV0::GameDifficulty;
    using EndGameType = GameRecord::EndGameType;
    static void SessionStarted(std::string_view carModel, Mode mode, Difficulty difficulty, bool isPrivate);
    static void SessionFinished();
    static void SessionClosedByUser();
    static void BookUses(const Consumables::Uses& uses); // those of the session that ends
    static void EndGame(EndGameType result, int rank, int maxPlayers, float seconds);
    static void JoinArea(std::string_view scene);

    // ---- What happens in it ----
    static void Donut();
    static void FireRizid(); // he slid round to the next cone
    static void Wheelie_Front(float seconds);
    static void Wheelie_Rear(float seconds);
    static void Wheelie_Side(float seconds);
    static void AirTime(float seconds);
    static void TyreBurst();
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
    static void MogaInitialized();
    static void VideoRecorded();
    enum class Item { Nos, Smoke, Experience, Effect };
    static void ItemSpawnedAt(const Vector3& position, Item item);
    static void ItemCollectedAt(const Vector3& position, Item item);

    /// A timed climb, with where and how fast the car was on the way.
    enum class Climb { Dune, Dune2, Race, Race2, Race3 };
    static void ClimbStarted(Climb climb);
    static void ClimbFinished(Climb climb, const std::vector<Vector3>& positions,
                              const std::vector<Vector3>& velocities);

    // ---- Elsewhere ----
    static void ApplicationStarted();
    static void LikeUsed(std::string_view userId, std::string_view bundle);
    static void Share(std::string_view product);
    static void VideoAdWatched(std::string_view car, bool nosReward); // no car: for nitrous
    static void ProfilePageVisited();
    static void CreditVisited();
    static void DestroyAll(); // at the end of the program: closes all files

    // ---- The profile, which lasts between runs. Whatever changes it is saved beside the game, at once. ----
    void SaveProfile();                            // waits for the disk
    void SetData(const PostGameDataReturn& reply); // the server's totals take the place of these
    void CountUnsent();                            // on top of them, what he has done since

    explicit GameData(const std::string& userId);

    ProfileFile profile;
    RecordFile records; // last: its thread also writes the profile

private:
    void BookRescued() const;
    static GameData* Active();           // null while nothing is kept
    static void Note(GameRecord record); // keeps it and counts it
    static void NoteWheelie(RecordType type, bool PlayerTotals::*done, std::string_view achievement, float seconds);
    /// Most tricks are achieved in a session only.
    static void NoteTrick(RecordType type, std::string_view achievement, bool countsAlways = false);
    static void EndSession(RecordType how);

    Scoring scoring{*this};
};
