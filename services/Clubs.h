#pragma once

#include "game/backend/messages/Clubs.h"
#include "services/Services.h"

#include <optional>

/// A club as the services remember it. Its members have records of their own.
struct StoredClub {
    std::string id; // its number
    RizidClub club;
    std::optional<RizidClubEvent> event; // for a day after its end, too
    bool arePrizesGiven = false;

    bool IsEventRunning() const;

    static void Describe(Description<StoredClub>& stored) {
        stored.Fields<&StoredClub::club, &StoredClub::event, &StoredClub::arePrizesGiven>();
    }
    std::vector<Listed> Lists() const; // "names", "best", and "owned" by whom
};

struct ClubCard {
    std::string name, owner;
    int rank = 0, members = 0;
};
std::optional<ClubCard> ClubOf(const std::string& player, Services& services); // none: he is in none

bool IsMember(const std::string& player, std::string_view club, Services& services);

/// What a player has won counts for his club as well. Its event counts only what he won in games played for it.
void CountForClub(const std::string& player, int experience, int inEvents, Services& services);
