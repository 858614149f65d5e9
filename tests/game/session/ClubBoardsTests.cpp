#include "game/session/hud/ClubBoards.h"

#include "game/multiplayer/RoomKeys.h"

#include <doctest/doctest.h>

/// As "Falcons: 1 2 | Lone ranger: 3", for drivers who come the best first.
static std::string Boards(const std::vector<std::string>& clubs) {
    std::vector<RoomPlayer> players;
    for (const std::string& club : clubs)
        players.push_back({int(players.size()) + 1, "", "", {PlayerKeys::ClubID.Is(club)}});
    std::vector<const RoomPlayer*> ranking;
    for (const RoomPlayer& player : players) ranking.push_back(&player);
    std::string all;
    for (const ClubBoard& board : ClubBoards(ranking)) {
        all += (all.empty() ? "" : " | ") + board.title + ":";
        for (const RoomPlayer* const player : board.players) all += " " + std::to_string(player->number);
    }
    return all;
}

TEST_CASE("the players of a match are listed by their clubs") {
    CHECK(Boards({"", ""}) == "Free 4 All: 1 2");
    CHECK(Boards({"A", "A"}) == "Practice: 1 2");
    CHECK(Boards({"A", "B"}) == "A: 1 | B: 2");
    CHECK(Boards({"", "A"}) == "Lone ranger: 1 | A: 2");
    CHECK(Boards({"A", ""}) == "A: 1 | Lone ranger: 2");
    CHECK(Boards({"", "A", ""}) == "Free 4 All: 1 3 | A: 2");
    CHECK(Boards({"", "A", "A"}) == "A: 2 3 | Lone ranger: 1");
    CHECK(Boards({"A", "B", "C"}) == "Club war: 1 2 3");
    CHECK(Boards({"A", "B", ""}) == "Free 4 All: 1 2 3");
    CHECK(Boards({"B", "A", "C", "A"}) == "A: 2 4 | Club mix: 1 3");
    CHECK(Boards({"B", "A", "", "A"}) == "A: 2 4 | Free 4 All: 1 3");
}
