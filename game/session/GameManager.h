#pragma once

#include <string>

/// What the player chose to play. The menus write it, the session reads it.
class GameManager {
public:
    static inline std::string gameType = "single player"; // or "multiplayer"
    static inline std::string gameMode;                   // a name of the mode catalogue
    static inline std::string gameDifficulty = "Easy";
    static inline std::string gameLogicType = "time"; // or "free"
    static inline std::string roomType;
    static inline bool IsFullReplay = false;

    static void SetGameLogicType(std::string logic) {
        gameLogicType = std::move(logic);
        IsFullReplay = false;
    }
};
