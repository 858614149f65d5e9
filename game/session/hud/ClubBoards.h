#pragma once

#include "platform/net/RoomClient.h"

/// Some of a match's players under one heading.
struct ClubBoard {
    std::string title; // a club's name, or how a mix of them is called
    std::vector<const RoomPlayer*> players;
};

/// Lists the players of a match, who come the best first, by their clubs: two boards when a club can be told from its
/// opponents, else one.
std::vector<ClubBoard> ClubBoards(const std::vector<const RoomPlayer*>& ranking);
