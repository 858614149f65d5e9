#pragma once

#include <string>
#include <vector>

class GameSession;
struct ModeData;
struct TrackData;

/// The most cones, goals or points that the player has won in a game: for each level, way to play and difficulty.
namespace BestResults {
int In(const GameSession& game); // that is being played, as it stands
int Of(const GameSession& game); // the best in all that were like it; 0 before the first
void Keep(const GameSession& game);

struct Result {
    const ModeData* mode;
    const TrackData* track;
    std::string difficulty; // or the drift path's name
    int score;
};
std::vector<Result> All(); // with those on drift paths, the highest first
} // namespace BestResults
