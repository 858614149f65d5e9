#pragma once

#include <string>

/// What is played. The menus choose it, each game's log begins with it, and the session follows it.
struct GameChoice {
    std::string gameType;                // "single player" or "multiplayer"
    std::string gameMode;                // a name of the mode catalogue
    std::string gameDifficulty = "Easy"; // or "Medium", "Hard"
    std::string gameLogicType =
        "time";           // or "free", "race", "multiplayer", "path"; empty: nothing, the level is only looked at
    std::string roomType; // "Free": a room without a match
};

std::string NameOf(const GameChoice& choice); // as the player calls this way to play
