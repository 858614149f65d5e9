#pragma once

#include "game/backend/scoring/PlayerTotals.h"

#include <filesystem>
#include <mutex>

/// What a player has reached, as it lasts between runs: every total in a fixed order. Any thread may write it.
///
/// Other games of the same player may write it, too: each adds only what it has counted itself.
class ProfileFile {
public:
    explicit ProfileFile(std::filesystem::path path) : path(std::move(path)) {}

    /// Totals that older files lack, or that lie behind damage, are those that the servers counted last, if they ever
    /// did. False when there is no profile: then all are.
    bool Read(PlayerTotals& totals);

    /// Takes no time. Write() brings the latest ones to the disk, on whatever thread.
    void Keep(const PlayerTotals& totals);
    void Write();

    /// Writes those of the servers, who have counted what all games sent.
    void Replace(const PlayerTotals& totals);

private:
    bool Read(const std::filesystem::path& file, PlayerTotals& totals) const;

    const std::filesystem::path path;
    std::mutex fileLock, latestLock;
    PlayerTotals known; // as this game has last read or written them
    std::optional<PlayerTotals> latest;
    std::string copy; // of the servers' totals, until it is written
};
