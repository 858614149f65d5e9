#pragma once

#include <string>
#include <string_view>

/// Which drift paths a player may drive, and how well he did there; his best results elsewhere are kept here, too, see
/// BestResults. A path goes by a key that level and menu agree on.
class PlayerProgress {
public:
    /// "Curve" is open to everybody; the others open one after another.
    static bool IsUnlocked(std::string_view levelPath);
    static void UnlockLevel(std::string_view levelPath);
    static void LockLevel(std::string_view levelPath);

    static void SetScoreForLevel(std::string_view levelPath, float score);
    static float GetScoreForLevel(std::string_view levelPath); // 0 when there is none
};
