/*
 * Works out who stands where on the leaderboards. StoredPlayer::Lists files a player under a list
 * name, a period or country, and a score; Answer and RankOn later ask the store with the same list
 * name and the same Within, so the two sides must change together. The table Boards joins these
 * lists to the score functions and to the reply's fields, so that one loop serves them all. Times
 * on climbs have a list of their own, in which less is better.
 */
#include "game/backend/messages/Boards.h"
#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "services/answers/Answers.h"
#include "services/answers/HouseDrivers.h"
#include "services/answers/Players.h"

using namespace Questions;

namespace {

struct Board {
    std::string_view list;
    int (*score)(const StoredPlayer& player);
    // Pointers to members, so that the loop in Answer can fill the right fields of the reply for
    // whichever board it has reached.
    int ScoreReplay::*rank;
    ScoreReplay::Scores ScoreReplay::*scores;
    int Period::*period = nullptr; // with which it begins anew
    bool isOfCountry = false;
};

// The total is a template argument, so that each instance is an ordinary function whose address
// fits Board::score.
template <int PlayerTotals::*total>
int Total(const StoredPlayer& player) {
    return player.totals.*total;
}
int Likes(const StoredPlayer& player) { return player.likes; }
int Competition(const StoredPlayer& player) { return player.CompetitionScore(); }

using T = PlayerTotals;
using R = ScoreReplay;
constexpr Board Boards[] = {
    {"overall", Total<&T::MYXP>, &R::rank, &R::overall_scores},
    {"day", Total<&T::day_xp>, &R::day_rank, &R::day_scores, &Period::day},
    {"week", Total<&T::week_xp>, &R::week_rank, &R::week_scores, &Period::week},
    {"competition", Competition, &R::competition_rank, &R::competition_scores, &Period::week},
    {"month", Total<&T::month_xp>, &R::month_rank, &R::month_scores, &Period::month},
    {"easy", Total<&T::ConeEasyCount>, &R::easy_rank, &R::easy_scores},
    {"medium", Total<&T::ConeMediumCount>, &R::medium_rank, &R::medium_scores},
    {"hard", Total<&T::ConeHardCount>, &R::hard_rank, &R::hard_scores},
    {"multi", Total<&T::ConeMultiCount>, &R::multi_rank, &R::multi_scores},
    {"goals", Total<&T::GoalCount>, &R::goal_rank, &R::goal_scores},
    {"likes", Likes, &R::like_rank, &R::like_scores},
    {"country", Total<&T::MYXP>, &R::country_rank, &R::country_scores, nullptr, true},
};

/// Of the players of which period, or of which country, this player is one on that board.
std::string Within(const Board& board, const Period& period, const std::string& country) {
    // Empty is the normal value for a board without a period, but on the country board it means
    // that the player has no country.
    if (board.isOfCountry) return country;
    return board.period ? std::to_string(period.*board.period) : "";
}

constexpr const char* OtherEditions[] = {"com.halvex.vantrel", "TolvaneSteam"};

/// Everybody stands on the boards of the first edition, and on those of his own besides.
std::string ListOf(const Board& board, const std::string& edition) {
    return edition.empty() ? std::string(board.list) : Text(board.list, " of ", edition);
}

/// 0: none.
int RankOn(const Board& board, const StoredPlayer& player, Services& services, const std::string& edition = "") {
    const int score = board.score(player);
    const std::string within = Within(board, Period::Current(), player.country);
    if (!edition.empty() && player.edition != edition) return 0;
    // The period of his last win must be the present one: if he last won in week 40 and this is
    // week 41, his week score is an old one and gives no rank.
    if (score <= 0 || Within(board, player.lastWon, player.country) != within) return 0;
    // Counts who stands beyond his place: three of them make him fourth. The count ends at 10'000,
    // so 10'001 is the last rank there is.
    return 1 + services.store.Count<StoredPlayer>(
                   {.list = ListOf(board, edition), .within = within, .after = Listed::Place(score), .most = 10'000});
}

} // namespace

std::string EditionOf(const std::optional<std::string>& bundle) {
    // No bundle, or one that the table doesn't have, gives the empty string, which stands for the
    // first edition.
    const bool isKnown = bundle && std::ranges::count(OtherEditions, *bundle) > 0;
    return isKnown ? *bundle : "";
}

int RankOf(const StoredPlayer& player, Services& services, std::string_view board) {
    // The name must be one of the list names in Boards, as the entry found is used at once.
    return RankOn(*std::ranges::find(Boards, board, &Board::list), player, services);
}

std::vector<Listed> StoredPlayer::Lists() const {
    std::vector<Listed> lists{{"names", "", ListedName(name)}};
    // Files scores under the period of the last win, not under today's. When a new week begins,
    // old entries stay under the old number, where no query for the present week looks, so
    // nobody's record has to be rewritten.
    for (const Board& board : Boards)
        if (const int score = board.score(*this); score > 0 && (!board.isOfCountry || !country.empty()))
            lists.push_back({std::string(board.list), Within(board, lastWon, country), score});
    // The end is fixed before the loop because the vector grows inside it; otherwise the copies
    // would be copied again.
    if (!edition.empty())
        for (std::size_t i = 1, all = lists.size(); i < all; ++i) // without the name
            lists.push_back({Text(lists[i].list, " of ", edition), lists[i].within, lists[i].place});
    // Every game says its player's name and what he has done as soon as he has signed in. Who never does has no game.
    if (name.empty() && joined == "0" && totals.MYXP == 0)
        lists.push_back({"strangers", "", Calendar::ReadStamp(lastSeen)});
    // Climb times are kept in days, so 0.0005 becomes 43'200 milliseconds here, fine enough to
    // sort by.
    for (const auto& [climb, days] : climbs) lists.push_back({"climb", climb, std::int64_t(days * Calendar::Day)});
    return lists;
}

/// After a trial the game doesn't say who asks, but how many cones he has by now.
static StoredPlayer WhoHasCones(const BestPlayers& wish) {
    // What is missing or no number counts as 0, and a board on which his score is 0 gives him rank
    // 0.
    StoredPlayer player;
    const auto count = [](const auto& field) { return ReadNumber<int>(field.value_or("")).value_or(0); };
    player.totals.ConeEasyCount = count(wish.easy_score);
    player.totals.ConeMediumCount = count(wish.medium_score);
    player.totals.ConeHardCount = count(wish.hard_score);
    player.totals.ConeMultiCount = count(wish.multi_score);
    return player;
}

static std::string IdWithEdition(const StoredPlayer& player) {
    return player.edition.empty() ? player.id : Text(player.id, "_#$_", player.edition);
}

ScoreReplay Answer(const BestPlayers& wish, Services& services) {
    SpendByAddress(services.boards, services);
    LetHouseDriversDrive(services);
    const std::string id = wish.userID.value_or("");
    const std::string edition = EditionOf(wish.bundle);
    StoredPlayer asking = id.empty() ? WhoHasCones(wish) : services.store.Find<StoredPlayer>(AccountOf(id));
    // RankOn gives a rank among an edition's players only to one of them, so the nameless player
    // must be given the edition asked for.
    if (id.empty()) asking.edition = edition;
    const Period today = Period::Current();
    ScoreReplay reply;
    for (const Board& board : Boards) {
        const std::string within = Within(board, today, asking.country);
        // Lists files nobody under an empty country, so anyone with experience but no country
        // would come out as first there.
        if (board.isOfCountry && within.empty()) continue;
        for (const auto& player : services.store.List<StoredPlayer>(
                 {.list = ListOf(board, edition), .within = within, .most = 10, .lastFirst = true}))
            (reply.*board.scores)
                .push_back({ShownName(player), board.score(player), IdWithEdition(player), player.country});
        reply.*board.rank = RankOn(board, asking, services, edition);
    }
    // Names only editions that have somebody on their overall board, which must therefore stay the
    // first entry of Boards. One player is enough, so the count ends there.
    for (const char* const other : OtherEditions)
        if (services.store.Count<StoredPlayer>({.list = ListOf(Boards[0], other), .most = 1}) > 0)
            reply.editions.emplace_back(other);
    reply.country_code = asking.country;
    reply.likes = asking.likes;
    return reply;
}

// ---- The best on each climb ----

static std::vector<GetScorePlayerDouble> BestOn(const char* climb, Services& services) {
    std::vector<GetScorePlayerDouble> best;
    // Lists files a player under a climb only when his map has it, so at() finds the entry.
    for (const auto& player : services.store.List<StoredPlayer>({.list = "climb", .within = climb, .most = 10}))
        best.push_back({ShownName(player), player.climbs.at(climb), player.id, player.country});
    return best;
}

GetDuneResult Answer(const DuneScores&, Services& services) {
    LetHouseDriversDrive(services);
    return {"", BestOn("dune", services), BestOn("dune2", services)};
}

GetRaceResult Answer(const RaceScores&, Services& services) {
    LetHouseDriversDrive(services);
    return {"", BestOn("race", services), BestOn("race2", services), BestOn("race3", services)};
}
