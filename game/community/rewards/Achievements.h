#pragma once

#include "game/core/data/Economy.h"
#include "game/core/text/Translations.h"
#include "platform/scene/Event.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Tells the games service what the player has achieved.
class AchievementsHandler {
public:
    /// Nothing is kept of somebody who isn't signed in.
    static void Unlock(std::string_view achievement);

    static bool Knows(std::string_view achievement);
    static std::int64_t UnlockedAt(std::string_view achievement); // milliseconds since 1970; 0: not yet
};

/// Something that pays the player. The table "achievementList" says what it is, and "EconomyDataBase" what it is worth.
struct AchievementInfo : EconomyData {
    TextKey name, description;
    std::string imageBG;      // its icon
    bool isCompleted = false; // he was paid, which is stored under its key
    bool isDue() const;       // he has reached it since

    static void Describe(Description<AchievementInfo>& achievement);
};

class AchievementsManager {
public:
    static std::vector<AchievementInfo> All();
    static std::optional<AchievementInfo> GetSocialAchievement(std::string_view key); // in any letters
    static int DueCount(); // how many wait for him to collect what they pay

    /// Pays it if it was never paid, however many games the player has open. Returns what he got.
    static std::optional<AchievementInfo> SocialAchievementCompleted(std::string_view key);

    /// Pays it if it is due by the newest values of all that is stored under its key.
    static std::optional<AchievementInfo> Pay(std::string_view key,
                                              const std::function<bool(const AchievementInfo&)>& isDue);
    static inline Event<> OnPaid;
};
