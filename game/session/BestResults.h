#pragma once

struct GameChoice;

/// The most cones that the player has taken in a trial, or points that he has won in a race: for each level, way to play
/// and difficulty.
namespace BestResults {
int Of(const GameChoice& choice); // 0 before the first
void Keep(const GameChoice& choice, int result);
} // namespace BestResults
