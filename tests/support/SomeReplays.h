#pragma once

#include "game/session/replay/GameSessionData.h"

/// Replays for tests and benchmarks that nobody has driven.
namespace SomeReplays {

/// One action of every kind that the first games knew.
GameSessionData OfEveryKind();

/// Cars that drive in circles, ten places a second each.
GameSessionData Long(int cars, float minutes);

/// The file with a few bytes changed, cut off or added. Uses Random.
std::string Damaged(std::string_view file);

/// Reads a damaged file: whatever is in it, it is a replay or refused. Answers which.
bool IsRead(std::string_view file);

} // namespace SomeReplays
