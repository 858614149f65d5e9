#pragma once

#include <map>
#include <utility>

/// What the session counts in a game: everything here begins anew with the next one. A new game is `GameState()`.
struct GameState {
    bool statsRegistered = false;
    bool isReplaySaved = false; // which counts once, however often he does it
    int replayPlace = -1;       // where it is, until something else is kept there
    float totalTime = 0;        // seconds played
    int bestBefore = 0;         // result that the player had reached in games like this one
    double startTime = 0;       // game time at its start
    double lastTime = 0;        // game time at which the latest second was taken off

    int coneSpawned = 0;
    int coneSpreeCount = 0; // taken in a row

    std::map<int, std::pair<int, int>> switched; // each car's switches and gear, as the log has them
};
