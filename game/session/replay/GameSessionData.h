#pragma once

#include "game/session/actions/ActionLog.h"

#include <array>
#include <filesystem>
#include <optional>

/// A game that can be watched again: a copy of its log, with a name.
class GameSessionData {
public:
    struct LaterVersion : std::runtime_error {
        using std::runtime_error::runtime_error;
    };
    static constexpr float version = 0.2f; // of the files

    std::string name;               // as the player called it
    std::filesystem::path fileName; // where it is kept; empty as long as it isn't
    float lastBallHitTime = 0;      // unused; files hold it
    ActionLog actions;

    void FillFrom(const GameSession& session);
    void SetTo(GameSession& session) const; // which then can play it, again and again

    float GetPeriod() const;       // seconds from the first action to the last
    std::string WriteText() const; // for people

    std::string Write() const;

    /// Throws LaterVersion for a file of a newer game, std::runtime_error when the bytes aren't those of a whole
    /// replay, and nothing else.
    static GameSessionData Read(std::string_view bytes);
};

/// The replays that the player keeps, each in a place of its own: "replay0.dat" to "replay29.dat" in the data folder.
namespace Replays {

constexpr int maxReplyCount = 30;
constexpr std::size_t longestFile = 100'000'000; // bytes: six cars for half a day

std::filesystem::path FileOf(int slot);
int GetFreeSlot(); // the first one; -1 when there is none

/// Whether it worked; what was in that place before stays there when it didn't.
bool SaveReplay(GameSessionData& replay, int slot);

/// By place; nothing where there is none, or one that can't be opened. One that was read but is damaged is deleted.
std::array<std::optional<GameSessionData>, maxReplyCount> GetReplaies();
std::optional<GameSessionData> LoadReplay(const std::filesystem::path& file);

/// One from anywhere. Throws std::runtime_error, which says why, when it can't be read.
GameSessionData Open(const std::filesystem::path& file);

void Delete(const GameSessionData& replay);

} // namespace Replays
