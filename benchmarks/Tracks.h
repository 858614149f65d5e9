#pragma once

#include "benchmarks/Benchmark.h"
#include "platform/scene/GameLoop.h"
#include "tests/support/TestFolder.h"

class GameSession;

/// Measures something on every track of the game, or on the one that was asked for.
double OnAllTracks(void (*measure)(const std::string& track));

/// Lets casts see what the level draws, from both sides. Nothing meets the layer; only casts that ask for it see it.
void MakePictureSolid(bool withLeaves = true);
constexpr const char* pictureLayer = "carSpawnArea";

/// A game without a network on a new level. A new player's car waits there for a driver.
class GameOnTrack {
public:
    struct Choice { // by the names that the menus use
        const char* logic = "time";
        const char* difficulty = "Easy";
        const char* mode = "Cone Mode";
        unsigned seed = 1;
        std::string car = "StreetComet";
    };
    GameOnTrack(const std::string& track, const Choice& choice);

    GameSession& Session() const;
    void Run(float seconds);
    void Finish(); // or give up after 400 seconds

private:
    const TestFolder folder;
    GameLoop loop;
};
