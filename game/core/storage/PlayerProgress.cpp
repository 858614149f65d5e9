/*
 * Keeps for each level path an open-or-locked switch under the path itself, and a score under the
 * path plus "_Score", both in the current player's profile.
 */
#include "game/core/storage/PlayerProgress.h"

#include "game/core/storage/Stored.h"
#include "platform/base/Debug.h"

bool PlayerProgress::IsUnlocked(std::string_view levelPath) {
    const auto isKnown = [&] { return PlayerPrefsWrapper::HasKey(levelPath); };
    // Nothing is stored for such a path here, but a switch that is already stored wins, even a
    // locked one.
    if (!isKnown() && levelPath.find("Curve") != std::string_view::npos) return true;
    if (!isKnown()) // another game of his may have opened it meanwhile
        PlayerPrefsWrapper::ChangeNewest({levelPath}, [&] {
            // Asked again among the newest values, or this would lock a level that another game
            // has just unlocked.
            if (!isKnown()) LockLevel(levelPath);
        });
    return Stored<bool>{levelPath};
}

void PlayerProgress::UnlockLevel(std::string_view levelPath) { Stored<bool>{levelPath} = true; }
void PlayerProgress::LockLevel(std::string_view levelPath) { Stored<bool>{levelPath} = false; }

void PlayerProgress::SetScoreForLevel(std::string_view levelPath, float score) {
    PlayerPrefsWrapper::SetFloat(Text(levelPath, "_Score"), score);
}

float PlayerProgress::GetScoreForLevel(std::string_view levelPath) {
    return PlayerPrefsWrapper::GetFloat(Text(levelPath, "_Score"));
}
