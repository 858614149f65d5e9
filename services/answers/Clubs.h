#pragma once

#include "game/backend/messages/Clubs.h"
#include "services/Services.h"

#include <functional>
#include <optional>

/// A club as the services remember it. Its members have records of their own.
struct StoredClub {
    std::string id; // its number
    RizidClub club;
    std::optional<RizidClubEvent> event; // for a day after its end, too
    bool arePrizesGiven = false;
    std::vector<ScoreRecord> left; // what those who are no longer members have won in it

    bool IsEventRunning() const;
    bool DoesEventCount() const; // a match that has begun before its end does, too

    static void Describe(Description<StoredClub>& stored) {
        stored.Fields<&StoredClub::club, &StoredClub::event, &StoredClub::arePrizesGiven, &StoredClub::left>();
    }
    std::vector<Listed> Lists() const; // "names", "best", "owned" by whom, and "looks" like which name
};

struct StoredMember {
    std::string id;
    RizidClubMember member; // clubID 0: he is in none
    int event = 0, eventXp = 0;
    std::string joined = "0";
    bool wasSentAway = false; // and hasn't looked at others since

    static void Describe(Description<StoredMember>& stored) {
        using M = StoredMember;
        stored.Fields<&M::member, &M::event, &M::eventXp, &M::joined, &M::wasSentAway>();
    }
    std::vector<Listed> Lists() const; // "of" which club
};

// ---- What others ask ----

struct ClubCard {
    std::string name, owner;
    int rank = 0, members = 0;
};
std::optional<ClubCard> ClubOf(const std::string& player, Services& services); // none: he is in none

bool IsInClub(const std::string& player, Services& services);
bool IsMember(const std::string& player, std::string_view club, Services& services);

/// What a player has won counts for his club as well. Its event counts only what he won in games played for it.
void CountForClub(const std::string& player, int experience, int inEvents, Services& services);

// ---- What clubs and their events share ----

inline constexpr char OnlyTheOwner[] = "Only the owner of a club can do that";

StoredClub FindClub(int number, Services& services);
std::optional<StoredClub> ClubOwnedBy(const std::string& player, Services& services);
std::vector<StoredMember> MembersOf(int club, Services& services); // the best first

/// Its members' games see that something is new.
StoredClub ChangeClub(int number, Services& services, const std::function<void(StoredClub&)>& change);

int NextNumber(const char* of, Services& services); // "clubs" or "events"

/// With the event that it holds now: who won the last one has got his prize, and the house's clubs always have one.
StoredClub WithPresentEvent(const StoredClub& stored, Services& services);
