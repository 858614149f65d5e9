#pragma once

#include "game/core/data/Catalogue.h"
#include "platform/net/rooms/RoomValues.h"

/// What one press leads into, among other players.
struct OnlineGame {
    static constexpr const char *table = "onlineGames", *kind = "OnlineGame";

    std::string name; // who wants the connection, for NetworkLobby::SetGuiState
    std::string readableName, icon;
    std::string roomType; // see RoomKeys::RoomType

    static void Describe(Description<OnlineGame>& game);

    /// What a room has to be like. Each try asks for less: a club in it, his rank, more or less his rank, anything.
    RoomWish Wish(int attempt, int rank) const;
    static constexpr int AnyRank = 5; // the first attempt that asks for none

    /// A room on the local network that he can join, where his friends are; empty: none. Company counts for more than
    /// what is played: who wants cones or football is led to either, but not to those who just drive about.
    std::string RoomNearby() const;

    std::string NewTrack() const; // for a room that the player opens himself

    static std::string NameOf(std::string_view roomType); // as the player reads it; "" when nobody knows it
    static std::string About(const RoomProperties& room); // as "Football  ·  Football arena"
};
using OnlineGames = Catalogue<OnlineGame>;
