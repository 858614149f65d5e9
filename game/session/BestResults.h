#pragma once

#include <string>
#include <vector>

struct GameChoice;
struct ModeData;
struct TrackData;

/// The most cones that the player has taken in a trial, or points that he has won in a race: for each level, way to play
/// and difficulty.
namespace BestResults {
int Of(const GameChoice& choice); // 0 before the first
void Keep(const GameChoice& choice, int result);

struct Result {
    const ModeData* mode;
    const TrackData* track;
    std::string difficulty; // or the drift path's name
    int score;
};
std::vector<Result> All(); // with those on drift paths, the highest first
} // namespace BestResults
