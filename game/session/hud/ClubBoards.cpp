#include "game/session/hud/ClubBoards.h"

#include "game/core/text/Translations.h"
#include "game/multiplayer/RoomKeys.h"

std::vector<ClubBoard> ClubBoards(const std::vector<const RoomPlayer*>& ranking) {
    std::vector<ClubBoard> clubs; // "" for those who are in none
    std::string main;             // a club of which several play
    for (const RoomPlayer* const player : ranking) {
        const std::string name = PlayerKeys::ClubID.In(player->properties);
        const auto club = std::ranges::find(clubs, name, &ClubBoard::title);
        if (club == clubs.end()) {
            clubs.push_back({name, {player}});
            continue;
        }
        club->players.push_back(player);
        if (!name.empty()) main = name;
    }
    const bool areAllInClubs = std::ranges::find(clubs, "", &ClubBoard::title) == clubs.end();
    const auto together = [&](const char* inClubs) {
        return Translations::Get(areAllInClubs ? inClubs : "Free 4 All");
    };
    if (clubs.size() < 2) return {{together("Practice"), ranking}};
    if (clubs.size() > 2 && main.empty()) return {{together("Club war"), ranking}};
    if (clubs.size() > 2) {
        std::vector<const RoomPlayer*> others = ranking;
        std::erase_if(others,
                      [&](const RoomPlayer* player) { return PlayerKeys::ClubID.In(player->properties) == main; });
        return {*std::ranges::find(clubs, main, &ClubBoard::title), {together("Club mix"), others}};
    }
    if (!main.empty() && clubs[1].title == main) std::swap(clubs[0], clubs[1]);
    for (ClubBoard& club : clubs)
        if (club.title.empty())
            club.title = Translations::Get(club.players.size() < 2 || !main.empty() ? "Lone ranger" : "Free 4 All");
    return clubs;
}
