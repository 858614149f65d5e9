#pragma once

#include <string>

/// What is played. The menus choose it, each game's log begins with it, and the session follows it.
struct GameChoice {
    std::string gameType;                // "single player" or "multiplayer"
    std::string gameMode;                // a name of the mode catalogue
    std::string gameDifficulty = "Easy"; // or "Medium", "Hard"
    /// Which rules hold: "time", "free", "race", "multiplayer" or "path". Empty: none, the level is only looked at.
    std::string gameLogicType = "time";
    std::string roomType; // "Free": a room without a match

    bool IsFree() const { return gameLogicType == "free" || roomType == "Free"; }
};
