#pragma once

#include "platform/net/rooms/RoomPass.h"

/// For servers of rooms that a test or a benchmark runs by itself: "key ann" is ann's pass. Nobody can be nobody.
inline std::string PassOf(const std::string& player) { return "key " + player; }
inline ClaimedPass ReadClaim(std::string_view claim) { return {std::string(claim), claim.empty() ? "" : "key"}; }
