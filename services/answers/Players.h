#pragma once

#include "game/backend/scoring/PlayerTotals.h"
#include "platform/base/Words.h"
#include "services/Form.h"
#include "services/Services.h"

#include <set>

/// Numbers of days, weeks and months, of which totals begin anew.
struct Period {
    int day = 0, week = 0, month = 0;

    static Period At(std::int64_t seconds); // since 1970, by the clock on the wall
    static Period Current();
    int DayOfWeek() const { return day + 4 - week * 7; } // 1 on Mondays
    static void Describe(Description<Period>& period);
};

/// Records that were counted: a game that didn't hear the answer sends them again, before the next ones.
struct CountedRecords {
    int bytes = 0;
    std::string print;

    bool BeginsOf(std::string_view records) const;
    static void Describe(Description<CountedRecords>& counted);
};

/// A player as the services know him.
struct StoredPlayer {
    std::string id, name;
    std::string country;                      // two letters; empty until his game has said it
    std::string picture;                      // its address; empty: he has none
    std::string edition;                      // of the game, as in his ids; empty: the first one
    std::string token;                        // a fingerprint of what he proves himself with; empty until he first did
    int likes = 0;                            // from other players
    std::map<std::string, double> climbs;     // his best times, in days, by their lists
    std::map<std::string, int> cars, areas;   // how often he has driven them, and there
    std::string joined = "0", lastSeen = "0"; // milliseconds since 1970
    int daysPlayed = 0, lostMatches = 0;
    int carsOwned = 0;     // as his game says
    std::string badge;     // beside his name
    std::string invitedBy; // another player; empty when he came by himself
    PlayerTotals totals;
    Period lastWon; // when he last won experience

    std::vector<CountedRecords> counted; // the latest first; he may play on several machines

    static void Describe(Description<StoredPlayer>& player);
    std::vector<Listed> Lists() const; // "names", one for each board, again for his edition, and "strangers"

    /// Experience that counts in a competition: none for coming back or for being given something. Records from before
    /// that was told apart have a total that never began anew.
    int CompetitionScore() const { return std::min(totals.competition_xp, totals.week_xp); }
};

bool IsCountry(std::string_view text); // two capital letters

/// Which one a game says that it is; empty for the first, and for what nobody knows.
std::string EditionOf(const std::optional<std::string>& bundle);

/// What others read, also of who has chosen no name.
std::string ShownName(const StoredPlayer& player);

/// The address of his picture; empty when he has none, or may show none.
std::string ShownPicture(const StoredPlayer& player, Services& services);

/// Whoever knows him and is there reads it at once. Who may write nothing is called as before.
StoredPlayer ChangeName(const std::string& account, const std::string& name, Services& services);

/// Somebody has proven himself with that id.
bool IsPlayer(const std::string& account, Services& services);

/// His place on a board, by experience among all if none is named. 0: he has none.
int RankOf(const StoredPlayer& player, Services& services, std::string_view board = "overall");

/// As names are listed: Á and á are the same letter.
std::string ListedName(std::string_view name);

/// Whose names begin with the text, in capitals or not. Those that nobody has changed for long are still listed with
/// their accents as they were written.
template <class Named>
std::vector<Named> FindByName(std::string_view text, Services& services) {
    std::vector<Named> found;
    for (const std::string& start : std::set{ListedName(text), Lower(text)})
        for (Named& named : services.store.List<Named>({.list = "names", .beginsWith = start, .most = 50}))
            found.push_back(std::move(named));
    return found;
}

bool IsId(const std::string& text);

/// Several editions of the game may give a player ids of their own that begin with his: "ann_#$_edition" is "ann".
/// Throws Refusal for what can't be an id.
std::string AccountOf(const std::string& id);

/// Who asks, as far as his address tells: empty on this machine, which is his who runs the services.
std::string NetworkOfAsker(const Services& services);

/// Throws Refusal when too much has come from there.
void SpendByAddress(Allowances& allowances, Services& services);

/// For those who want to come in: they bring a pass or their token, and never nothing.
void LetIn(const std::string& id, const std::string& proof, Services& services);

/// The account of who asks, after he has proven himself; throws Refusal.
std::string PlayerIn(const Form& form, Services& services);
