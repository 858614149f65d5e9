#include "services/answers/Competitions.h"

#include "game/backend/messages/Done.h"
#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "services/LocalClock.h"
#include "services/answers/Answers.h"
#include "services/answers/HouseDrivers.h"
#include "services/answers/Players.h"
#include "services/answers/Rewards.h"

// Each week is a competition for experience. The house's drivers take part, but win no prizes.

using namespace Questions;

namespace {

constexpr int Winners = 3;

/// What whoever runs the services adds to a week: the addresses of a picture beside its list, of a big one in the list's
/// place, and of the page to which they lead.
struct StoredPoster {
    std::string id, picture, bigPicture, link;

    static void Describe(Description<StoredPoster>& poster) {
        poster.Fields<&StoredPoster::picture, &StoredPoster::bigPicture, &StoredPoster::link>();
    }
};

/// One that has ended.
struct StoredCompetition {
    std::string id; // the number of its week
    std::vector<ScoreRecord> top;

    static void Describe(Description<StoredCompetition>& competition) { competition.Fields<&StoredCompetition::top>(); }
    std::vector<Listed> Lists() const { return {{"ended", "", std::int64_t(std::stoi(id))}}; }
};

std::vector<ScoreRecord> TopOf(int week, Services& services) {
    std::vector<ScoreRecord> top;
    const std::string within = std::to_string(week);
    for (const auto& player :
         services.store.List<StoredPlayer>({.list = "competition", .within = within, .most = 50, .lastFirst = true}))
        top.push_back({ShownName(player), player.CompetitionScore(), player.id, player.country});
    return top;
}

CompetitionInfoDetail DetailOf(int week) {
    const std::int64_t start = (week * 7ll - 3) * Calendar::Day - LocalClock::Zone() * 1000ll; // a Monday
    return {.ID = week,
            .Name = "Week",
            .Start = Text(start),
            .End = Text(start + 7 * Calendar::Day),
            .NumberOfWinners = Winners,
            .Rewards = GrandPrizes(),
            .Message = "You were among the best of the week"};
}

void End(int week, Services& services) {
    services.store.Together([&] { // whoever dies here leaves nobody without his reward
        LetHouseDriversFinish(week, services);
        const std::vector<ScoreRecord> top = TopOf(week, services);
        bool isNew = false;
        services.store.Change<StoredCompetition>(std::to_string(week), [&](StoredCompetition& competition) {
            isNew = competition.top.empty();
            if (isNew) competition.top = top;
        });
        const Reward best{.Type = "Competition", .Message = "You were the best of the week!", .Rewards = GrandPrizes()};
        const Reward good{.Type = "Competition", .Message = DetailOf(week).Message, .Rewards = {"nos_20", "smoke_20"}};
        for (int i = 0; isNew && i < int(top.size()) && PlaceOf(i, top) <= Winners; ++i)
            if (const std::string& winner = top[std::size_t(i)].guid; !IsOfHouse(winner))
                GiveReward(winner, Text("competition ", week), PlaceOf(i, top) == 1 ? best : good, services);
    });
}

/// Weeks that are still to come have ended, too, where a clock was once ahead: they shall end again.
int LatestEnded(int last, Services& services) {
    while (true) {
        const auto known = services.store.List<StoredCompetition>({.list = "ended", .most = 1, .lastFirst = true});
        const int latest = known.empty() ? last : std::stoi(known[0].id);
        if (latest <= last + 1) return latest; // another server may be a moment ahead
        services.store.Remove<StoredCompetition>(known[0].id);
    }
}

} // namespace

/// Also those that ended while nobody played: on a player's own machine that may be weeks.
void EndCompetitions(Services& services) {
    constexpr int Year = 52;
    const int last = Period::Current().week - 1;
    if (services.endedWeek == last) return;
    for (int week = std::max(LatestEnded(last, services), last - Year); week <= last; ++week) End(week, services);
    services.endedWeek = last;
}

CompetitionReply Answer(const GetCompetition& wish, const std::string& account, Services& services) {
    LetHouseDriversDrive(services);
    const int now = Period::Current().week, week = ReadNumber<int>(wish.id.value_or("")).value_or(now);
    CompetitionReply reply{
        .Detail = DetailOf(week), .Now = Text(LocalClock::Seconds() * 1000), .Top = {}, .list = {}, .Error = ""};
    const auto poster = services.store.Find<StoredPoster>(std::to_string(week));
    reply.Detail.ImageURL = poster.picture;
    reply.Detail.ImageURL2 = poster.bigPicture;
    reply.Detail.CompetitionURL = poster.link;
    reply.Top = week == now ? TopOf(now, services) : services.store.Find<StoredCompetition>(std::to_string(week)).top;
    const auto own = std::ranges::find(reply.Top, account, &ScoreRecord::guid);
    if (own != reply.Top.end()) {
        reply.Rank = PlaceOf(int(own - reply.Top.begin()), reply.Top);
        reply.Score = own->score;
    } else if (week == now) { // he is further behind
        const auto player = services.store.Find<StoredPlayer>(account);
        reply.Rank = RankOf(player, services, "competition");
        if (reply.Rank > 0) reply.Score = player.CompetitionScore();
    }
    if (wish.list == 1) {
        const Wanted latest{.list = "ended", .most = 10, .lastFirst = true};
        for (const auto& competition : services.store.List<StoredCompetition>(latest))
            if (!competition.top.empty()) reply.list.insert(reply.list.begin(), std::stoi(competition.id));
    }
    return reply;
}

/// For the running one.
std::string PostCompetition(const Form& form, Services& services) {
    NeedOneOf(form, {"image", "image2", "link"});
    services.store.Change<StoredPoster>(std::to_string(Period::Current().week), [&](StoredPoster& poster) {
        poster.picture = FieldOf(form, "image");
        poster.bigPicture = FieldOf(form, "image2");
        poster.link = FieldOf(form, "link");
    });
    return ToJson(Done());
}
