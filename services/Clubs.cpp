#include "services/Clubs.h"

#include "game/backend/messages/Clubs.h"
#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/base/Unicode.h"
#include "platform/base/Words.h"
#include "services/Answers.h"
#include "services/LocalClock.h"
#include "services/Moderation.h"
#include "services/Players.h"
#include "services/Rewards.h"

#include <random>

namespace {

const ClubEventTier& TierOf(RizidClubEventType type) { return ClubEventTiers[std::clamp(int(type), 0, 3)]; }

// ---- What is stored ----

struct StoredMember {
    std::string id;
    RizidClubMember member; // clubID 0: he is in none
    int event = 0, eventXp = 0;
    std::string joined = "0";

    static void Describe(Description<StoredMember>& stored) {
        stored.Fields<&StoredMember::member, &StoredMember::event, &StoredMember::eventXp, &StoredMember::joined>();
    }
    std::vector<Listed> Lists() const {
        if (member.clubID == 0) return {};
        return {{"of", std::to_string(member.clubID), member.xp}};
    }
};

struct Numbers { // of clubs and events that there have been
    std::string id;
    int last = 0;

    static void Describe(Description<Numbers>& numbers) { numbers.Fields<&Numbers::last>(); }
};

// ---- Help ----

std::string Now() { return Text(Calendar::Milliseconds()); }

/// By which events begin and end: they bring prizes.
std::int64_t EventClock() { return LocalClock::Seconds() * 1000; }

/// What others read in one line.
std::string LineIn(const Form& form, const char* field, std::size_t units) {
    return Shortened(OneLine(FieldOf(form, field)), units);
}

int NextNumber(const char* of, Services& services) {
    return services.store.Change<Numbers>(of, [](Numbers& numbers) { ++numbers.last; }).last;
}

StoredClub FindClub(int number, Services& services) { return services.store.Find<StoredClub>(std::to_string(number)); }

std::vector<StoredMember> MembersOf(int club, Services& services) {
    const std::string within = std::to_string(club);
    return services.store.List<StoredMember>(
        {.list = "of", .within = within, .most = MostClubMembers, .lastFirst = true});
}

int CountMembers(int club, Services& services) {
    return services.store.Count<StoredMember>({.list = "of", .within = std::to_string(club), .most = MostClubMembers});
}

std::optional<StoredClub> ClubOwnedBy(const std::string& player, Services& services) {
    const auto owned = services.store.List<StoredClub>({.list = "owned", .within = player, .most = 1});
    return owned.empty() ? std::nullopt : std::optional(owned[0]);
}

template <class Change>
StoredClub ChangeClub(int number, Services& services, const Change& change) {
    return services.store.Change<StoredClub>(std::to_string(number), [&](StoredClub& stored) {
        change(stored);
        stored.club.updateTime = Now();
    });
}

/// He leaves the one that he was in.
void Enter(const std::string& player, const std::string& name, int club, Services& services) {
    int before = 0;
    services.store.Change<StoredMember>(player, [&](StoredMember& stored) {
        before = stored.member.clubID;
        if (before == club) return;
        stored = {.id = player, .member = {.profileID = player, .clubID = club}, .joined = Now()};
        stored.member.last_time = Now();
        stored.member.name = name;
    });
    for (const int changed : {before, club})
        if (changed != 0) ChangeClub(changed, services, [](StoredClub&) {}); // so that the others see it
}

int RankOfClub(const RizidClub& club, Services& services) {
    return 1 + services.store.Count<StoredClub>({.list = "best", .after = Listed::Place(club.point), .most = 10'000});
}

RizidClubInfo InfoOf(const StoredClub& stored, const std::string& asking, Services& services) {
    RizidClubInfo info{.club_info = stored.club, .club_event = stored.event, .members = {}};
    if (stored.club.ownerId != asking) info.club_info.password.clear();
    for (const StoredMember& member : MembersOf(stored.club.ID, services)) {
        info.members.push_back(member.member);
        info.members.back().days = int((Calendar::Milliseconds() - std::stoll(member.joined)) / Calendar::Day);
    }
    info.club_info.memberCount = int(info.members.size());
    info.rank = RankOfClub(stored.club, services);
    return info;
}

constexpr char MayNotWrite[] = "Moderators have forbidden you to write for a while.";

std::string Said(const std::string& message, const std::string& error = "") {
    return ToJson(ClubReply{message, error});
}

// ---- Events ----

std::vector<GetScorePlayer3> ScoresOf(const StoredClub& stored, Services& services) {
    std::vector<GetScorePlayer3> scores;
    for (const StoredMember& member : MembersOf(stored.club.ID, services))
        if (stored.event && member.event == stored.event->ID && member.eventXp > 0)
            scores.push_back(
                {member.member.name, member.eventXp, member.id, services.store.Find<StoredPlayer>(member.id).country});
    std::ranges::stable_sort(scores, std::greater(), &GetScorePlayer3::score);
    return scores;
}

/// Gives the prizes once the event is over, and forgets it a day later.
StoredClub AfterItsEvent(const StoredClub& stored, Services& services) {
    if (!stored.event || stored.IsEventRunning()) return stored;
    if (!stored.arePrizesGiven) {
        const ClubEventTier& tier = TierOf(stored.event->type);
        const std::vector<std::string> prizes{Text("nos_", tier.charges), Text("smoke_", tier.charges)};
        const auto scores = ScoresOf(stored, services);
        for (std::size_t i = 0; i < std::min(scores.size(), std::size_t(tier.winners)); ++i)
            GiveReward(scores[i].guid, Text("club event ", stored.event->ID),
                       {.Type = "ClubEvent", .Message = stored.event->title, .Rewards = prizes}, services);
    }
    const bool isLongOver = std::stoll(stored.event->end) + Calendar::Day < EventClock();
    if (stored.arePrizesGiven && !isLongOver) return stored;
    return services.store.Change<StoredClub>(stored.id, [&](StoredClub& changed) {
        if (!changed.event || changed.event->ID != stored.event->ID) return; // others were faster
        changed.arePrizesGiven = true;
        if (isLongOver) changed.event.reset();
    });
}

RizidClubEvent NewEvent(int club, Services& services) {
    return {.ID = NextNumber("events", services), .clubID = club, .creationTime = Now(), .start = Text(EventClock())};
}

void SetWorth(RizidClubEvent& event, RizidClubEventType type) {
    event.type = type;
    event.updateTime = Now();
    event.end = Text(std::stoll(event.start) + TierOf(type).days * Calendar::Day);
    event.numberOfWinners = TierOf(type).winners;
}

/// The house's clubs always hold one.
StoredClub WithHouseEvent(const StoredClub& stored, Services& services) {
    if (!stored.club.ownerId.starts_with("tolvane-") || stored.IsEventRunning()) return stored;
    RizidClubEvent event = NewEvent(stored.club.ID, services);
    event.title = "Free Event";
    SetWorth(event, RizidClubEventType::Free);
    return ChangeClub(stored.club.ID, services, [&](StoredClub& changed) {
        if (changed.IsEventRunning()) return;
        changed.event = event;
        changed.arePrizesGiven = false;
    });
}

std::string SetEvent(const Form& form, bool isUpgrade, Services& services) {
    const std::string account = PlayerIn(form, services);
    const auto answer = [](const std::string& error) { return ToJson(EventReply{std::nullopt, error}); };
    const std::string& picture = FieldOf(form, "image");
    const Bans bans = BansOf(account, services);
    if (bans.AreMessagesForbidden()) return answer(MayNotWrite);
    if (bans.avatar && !picture.empty()) return answer("Moderators have forbidden you to show pictures.");
    const auto owned = ClubOwnedBy(account, services);
    const auto type = RizidClubEventType(ReadNumber<int>(FieldOf(form, "type")).value_or(-1));
    if (!owned) return answer("Only the owner of a club can do that");
    if (type < RizidClubEventType::Free || type > RizidClubEventType::Platinum) return answer("There is no such event");
    const StoredClub before = AfterItsEvent(*owned, services);
    if (isUpgrade != before.IsEventRunning())
        return answer(isUpgrade ? "There is no event" : "There is an event already");
    if (isUpgrade && type <= before.event->type) return answer("The event is as good as that already");

    RizidClubEvent event = isUpgrade ? *before.event : NewEvent(owned->club.ID, services);
    SetWorth(event, type);
    event.title = LineIn(form, "title", 50);
    event.description = LineIn(form, "description", 500);
    if (!picture.empty()) event.imageUrl = KeepPicture(Text("event ", event.ID), picture, services);
    ChangeClub(owned->club.ID, services, [&](StoredClub& changed) {
        changed.event = event;
        changed.arePrizesGiven = false;
    });
    return ToJson(EventReply{event, ""});
}

} // namespace

std::string CreateClubEvent(const Form& form, Services& services) { return SetEvent(form, false, services); }
std::string UpgradeClubEvent(const Form& form, Services& services) { return SetEvent(form, true, services); }

std::string GetEventScores(const Form& form, Services& services) {
    const auto player = services.store.Find<StoredMember>(PlayerIn(form, services));
    return ToJson(GetScoreResult{ScoresOf(FindClub(player.member.clubID, services), services), ""});
}

void CountForClub(const std::string& player, int experience, int inEvents, Services& services) {
    const auto before = services.store.Find<StoredMember>(player);
    if (before.member.clubID == 0 || experience <= 0) return;
    const StoredClub stored = FindClub(before.member.clubID, services);
    services.store.Change<StoredMember>(player, [&](StoredMember& changed) {
        changed.member.xp += experience;
        changed.member.last_time = Now();
        if (!stored.IsEventRunning() || inEvents <= 0) return;
        if (std::exchange(changed.event, stored.event->ID) != stored.event->ID) changed.eventXp = 0;
        changed.eventXp += inEvents;
    });
    const int points =
        ChangeClub(stored.club.ID, services, [&](StoredClub& changed) { changed.club.point += experience; }).club.point;
    const int rewards = points / PointsForClubReward;
    if (rewards > (points - experience) / PointsForClubReward)
        GiveReward(stored.club.ownerId, Text("club ", stored.id, ", reward ", rewards),
                   {.Type = "ClubOwn", .Message = stored.club.name, .Rewards = {"nos_25", "smoke_25"}}, services);
}

// ---- Clubs ----

/// Games ask for the winners as soon as their own clocks say that it is over, which may be a moment too early.
bool StoredClub::IsEventRunning() const {
    constexpr std::int64_t Moment = 2000; // milliseconds
    return event && std::stoll(event->end) > EventClock() + Moment;
}

std::vector<Listed> StoredClub::Lists() const {
    if (club.name.empty()) return {};
    return {{"names", "", Lower(club.name)}, {"best", "", club.point}, {"owned", club.ownerId, club.ID}};
}

std::optional<ClubCard> ClubOf(const std::string& player, Services& services) {
    const int number = services.store.Find<StoredMember>(player).member.clubID;
    if (number == 0) return std::nullopt;
    const RizidClub club = FindClub(number, services).club;
    return ClubCard{club.name, club.ownerId, RankOfClub(club, services), CountMembers(number, services)};
}

bool IsMember(const std::string& player, std::string_view club, Services& services) {
    const int number = services.store.Find<StoredMember>(player).member.clubID;
    return number != 0 && FindClub(number, services).club.name == club;
}

std::string GetClubInfo(const Form& form, Services& services) {
    const std::string account = PlayerIn(form, services);
    const auto player = services.store.Find<StoredMember>(account);
    InfoClubReply reply;
    if (player.member.clubID != 0) {
        const StoredClub joined = AfterItsEvent(FindClub(player.member.clubID, services), services);
        reply.club_join = InfoOf(WithHouseEvent(joined, services), account, services);
    }
    if (const auto owned = ClubOwnedBy(account, services)) reply.club_own = InfoOf(*owned, account, services);
    return ToJson(reply);
}

/// In a small club everybody sees within seconds what others do. A large one changes all the time, and takes longer to tell.
std::string CheckClubUpdate(const Form& form, Services& services) {
    const auto player = services.store.Find<StoredMember>(PlayerIn(form, services));
    const StoredClub stored = FindClub(player.member.clubID, services);
    const int interval = 3000 + 30 * CountMembers(stored.club.ID, services); // milliseconds
    return ToJson(
        RizidClubUpdateReply{stored.club.updateTime.empty() ? "0" : stored.club.updateTime, Text(interval), ""});
}

static std::string NewPin() {
    std::random_device dice;
    return std::to_string(std::uniform_int_distribution(1000, 9999)(dice));
}

/// Returns its number, or 0 when another one has that name, or its owner has one already.
static int FoundClub(const RizidClub& wanted, const std::string& ownerName, Services& services) {
    const int number = NextNumber("clubs", services);
    bool isTaken = false;
    services.store.Together([&] {
        services.store.Change<StoredMember>(wanted.ownerId, [](StoredMember&) {}); // others who found one for him wait
        isTaken = ClubOwnedBy(wanted.ownerId, services).has_value();
        if (isTaken) return;
        // Whoever changes the name's own record has the name.
        services.store.Change<StoredClub>("name " + Lower(wanted.name), [&](StoredClub& holder) {
            isTaken = holder.club.ID != 0;
            if (!isTaken) holder.club.ID = number;
        });
        if (isTaken) return;
        ChangeClub(number, services, [&](StoredClub& stored) {
            stored.club = wanted;
            stored.club.ID = number;
            stored.club.creationTime = Now();
            stored.club.password = NewPin();
        });
        Enter(wanted.ownerId, ownerName, number, services);
    });
    return isTaken ? 0 : number;
}

/// The house's drivers have clubs, so that there is something to join from the first day.
static void FoundHouseClubs(Services& services) {
    if (services.store.Find<Numbers>("clubs").last > 0) return;
    LetHouseDriversDrive(services);
    if (services.store.Find<StoredPlayer>("tolvane-1").token.empty()) return; // there are players enough
    const struct {
        const char *name, *title;
        std::vector<std::string> drivers; // its owner first
    } clubs[] = {
        {"Dune Hawks", "Sand, sun and long slides", {"tolvane-1", "tolvane-3"}},
        {"Night Shift", "We drive when others sleep", {"tolvane-2", "tolvane-4"}},
        {"Harbour Drifters", "Newcomers are welcome", {"tolvane-5"}},
    };
    for (const auto& [name, title, drivers] : clubs) {
        const int number = FoundClub({.name = name, .ownerId = drivers[0], .title = title}, "", services);
        if (number == 0) continue;
        for (const std::string& id : drivers) {
            const auto driver = services.store.Find<StoredPlayer>(id);
            Enter(id, driver.name, number, services);
            services.store.Change<StoredMember>(id, [&](StoredMember& stored) {
                stored.member.name = driver.name;
                stored.member.xp = driver.totals.week_xp;
            });
            ChangeClub(number, services, [&](StoredClub& stored) { stored.club.point += driver.totals.week_xp; });
        }
    }
}

std::string SearchClubs(const Form& form, Services& services) {
    FoundHouseClubs(services);
    const std::string text = Lower(Trimmed(FieldOf(form, "txtSearch")));
    const Wanted best{.list = "best", .most = 50, .lastFirst = true},
        named{.list = "names", .beginsWith = text, .most = 50};
    SearchClubReply reply{.rizidClubs = {}, .refreshInterval = "3000", .lastUpdateTime = Now(), .error = ""};
    for (StoredClub& stored : services.store.List<StoredClub>(text.empty() ? best : named)) {
        stored.club.password.clear();
        reply.rizidClubs.push_back({stored.club, CountMembers(stored.club.ID, services)});
    }
    return ToJson(reply);
}

std::string CreateClub(const Form& form, Services& services) {
    const std::string account = PlayerIn(form, services);
    const std::string name(Trimmed(OneLine(FieldOf(form, "name"))));
    const auto answer = [](const std::string& error) { return ToJson(CreateClubReply{std::nullopt, error}); };
    if (name.empty() || Shortened(name, 25) != name) return answer("A club's name has 1 to 25 letters");
    if (BansOf(account, services).AreMessagesForbidden()) return answer(MayNotWrite);
    if (ClubOwnedBy(account, services)) return answer("You have a club already");
    const RizidClub club{.name = name,
                         .ownerId = account,
                         .isPublic = FieldOf(form, "isPublic") != "False",
                         .title = LineIn(form, "title", 50),
                         .description = LineIn(form, "description", 500)};
    const int number = FoundClub(club, LineIn(form, "memberName", 50), services);
    if (number == 0) return answer("There is a club of that name");
    return ToJson(CreateClubReply{InfoOf(FindClub(number, services), account, services), ""});
}

std::string JoinClub(const Form& form, Services& services) {
    const std::string account = PlayerIn(form, services);
    const int number = services.store.Find<StoredClub>("name " + Lower(Needed(form, "club"))).club.ID;
    const StoredClub stored = FindClub(number, services);
    if (number == 0) return Said("", "There is no such club");
    const bool mayEnter = stored.club.isPublic || stored.club.ownerId == account ||
                          stored.club.password == Trimmed(FieldOf(form, "password"));
    if (!mayEnter) return Said("", "Wrong password!");
    if (CountMembers(number, services) >= MostClubMembers) return Said("", "The club is full");
    Enter(account, LineIn(form, "name", 50), number, services);
    return Said("Welcome to " + stored.club.name);
}

/// Returns the club in which he was; 0 for none.
static int TakeOut(const std::string& player, int club, Services& services) {
    int left = 0;
    if (club != 0 && services.store.Find<StoredMember>(player).member.clubID != club) return 0;
    services.store.Change<StoredMember>(player, [&](StoredMember& stored) {
        if (club == 0 || stored.member.clubID == club) left = std::exchange(stored.member.clubID, 0);
    });
    if (left != 0) ChangeClub(left, services, [](StoredClub&) {});
    return left;
}

std::string LeaveClub(const Form& form, Services& services) {
    return TakeOut(PlayerIn(form, services), 0, services) ? Said("") : Said("", "You are in no club");
}

std::string LockClub(const Form& form, Services& services) {
    const auto owned = ClubOwnedBy(PlayerIn(form, services), services);
    if (!owned) return Said("", "Only the owner of a club can do that");
    ChangeClub(owned->club.ID, services,
               [&](StoredClub& stored) { stored.club.isPublic = FieldOf(form, "isPublic") == "True"; });
    return Said("");
}

namespace {

struct Ids {
    std::vector<std::string> ids;

    static void Describe(Description<Ids>& list) { list.Fields<&Ids::ids>(); }
};

} // namespace

std::string KickFromClub(const Form& form, Services& services) {
    const std::string account = PlayerIn(form, services);
    const auto owned = ClubOwnedBy(account, services);
    const auto list = FromJson<Ids>(Text(R"({"ids":)", Needed(form, "memberIDs", 50'000), '}'));
    if (!owned) return Said("", "Only the owner of a club can do that");
    if (!list || list->ids.size() > MostClubMembers) throw Refusal(400, "memberIDs is no list of members");
    for (const std::string& id : list->ids)
        if (AccountOf(id) != account) TakeOut(AccountOf(id), owned->club.ID, services);
    return Said("They are no longer members.");
}

std::string RenameClubMember(const Form& form, Services& services) {
    services.store.Change<StoredMember>(PlayerIn(form, services),
                                        [&](StoredMember& stored) { stored.member.name = LineIn(form, "name", 50); });
    return Said("");
}
