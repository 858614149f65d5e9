#pragma once

#include <string_view>

/// Tells the games service what the player has achieved.
class AchievementsHandler {
public:
    static void Unlock(std::string_view achievement);
};
