/*
 * Founds clubs, moves players in and out, counts what they earn and tells games about it.
 * Membership lives in each player's StoredMember, whose club number is 0 when he has none; a
 * club's record holds no members, so they are found through the list "of". Changes to a club go
 * through ChangeClub, which sets the time by which games notice news. Points from a running event
 * move to the club's list of those who left when a player goes, and back when he returns. Names
 * are held by further StoredClub records under "name ...", which carry only the club's number.
 */
#include "services/answers/Clubs.h"

#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/base/Unicode.h"
#include "platform/base/Words.h"
#include "services/answers/Answers.h"
#include "services/answers/HouseDrivers.h"
#include "services/answers/Moderation.h"
#include "services/answers/Players.h"
#include "services/answers/Rewards.h"

#include <random>

using namespace Questions;

namespace {

struct Numbers { // of clubs and events that there have been
    std::string id;
    int last = 0;

    static void Describe(Description<Numbers>& numbers) { numbers.Fields<&Numbers::last>(); }
};

// The count ends at MostClubMembers, so a club that is over its limit for a while still shows the
// limit.
int CountMembers(int club, Services& services) {
    return services.store.Count<StoredMember>({.list = "of", .within = std::to_string(club), .most = MostClubMembers});
}

/// What he has won in the event that goes on stays there: the owner could send the best away just before its end.
void KeepResult(const StoredMember& gone, Services& services) {
    if (gone.member.clubID == 0) return;
    ChangeClub(gone.member.clubID, services, [&](StoredClub& club) {
        // His older entry goes first, so that he stands there once at most, however often he comes
        // and goes.
        std::erase_if(club.left, [&](const ScoreRecord& before) { return before.guid == gone.id; });
        if (club.event && club.event->ID == gone.event && gone.eventXp > 0)
            club.left.push_back({gone.member.name, gone.eventXp, gone.id, ""});
    });
}

/// Goes on with what he had won there before.
void TakeResult(const std::string& player, int club, Services& services) {
    ScoreRecord before;
    const StoredClub changed = ChangeClub(club, services, [&](StoredClub& stored) {
        // Starts afresh within the change, so that nothing from an earlier run of it could remain.
        before = {};
        const auto found = std::ranges::find(stored.left, player, &ScoreRecord::guid);
        if (found == stored.left.end()) return;
        before = *found;
        stored.left.erase(found);
    });
    // The entry has left the club's list by now. ScoresOf adds that list to the members' own
    // points, so he would count twice if it stood in both.
    if (before.score == 0 || !changed.event) return;
    services.store.Change<StoredMember>(player, [&](StoredMember& stored) {
        // The ID goes with the points: CountForClub sets them back to 0 when it finds another
        // event's ID.
        stored.event = changed.event->ID;
        stored.eventXp = before.score;
    });
}

/// Who may write nothing is called as before, and who has a name that nobody sees as on the boards.
std::string MemberName(const std::string& player, const std::string& wanted, Services& services) {
    const bool isHis = !wanted.empty() && !BansOf(player, services).AreMessagesForbidden();
    return isHis ? wanted : ShownName(services.store.Find<StoredPlayer>(player));
}

/// He leaves the one that he was in; returns that, or 0.
int Enter(const std::string& player, const std::string& name, int club, Services& services) {
    StoredMember left;
    services.store.Change<StoredMember>(player, [&](StoredMember& stored) {
        left = stored;
        // Who is in this club already keeps his record as it is, with his experience and the day
        // he joined.
        if (stored.member.clubID == club) return;
        // Replaces the whole record: experience, event points and the mark of having been sent
        // away all end here. KeepResult therefore works from the copy taken before.
        stored = {.id = player, .member = {.profileID = player, .clubID = club}, .joined = Calendar::Stamp()};
        stored.member.last_time = Calendar::Stamp();
        stored.member.name = name;
    });
    if (left.member.clubID == club) return 0;
    KeepResult(left, services);
    TakeResult(player, club, services);
    return left.member.clubID;
}

/// Who has left a club hears no more of what its members say, whatever his game does.
void LeaveChat(const std::string& player, int club, Services& services) {
    // The channel carries the club's name and not its number, so the club has to be read first.
    if (club != 0) services.channels.Remove(player, Text(ClubChannels, FindClub(club, services).club.name));
}

int RankOfClub(const RizidClub& club, Services& services) {
    return 1 + services.store.Count<StoredClub>({.list = "best", .after = Listed::Place(club.point), .most = 10'000});
}

RizidClubInfo InfoOf(const StoredClub& stored, const std::string& asking, Services& services) {
    RizidClubInfo info{.club_info = stored.club, .club_event = stored.event, .members = {}};
    // Only the owner sees the password; he is the one who passes it on.
    if (stored.club.ownerId != asking) info.club_info.password.clear();
    if (info.club_event && BansOf(stored.club.ownerId, services).avatar) info.club_event->imageUrl.clear();
    for (const StoredMember& member : MembersOf(stored.club.ID, services)) {
        info.members.push_back(member.member);
        // Whole days only: 3 days and 20 hours give 3.
        info.members.back().days = int((Calendar::Milliseconds() - Calendar::ReadStamp(member.joined)) / Calendar::Day);
    }
    // The number is taken from the list just built, not from the club's record.
    info.club_info.memberCount = int(info.members.size());
    info.rank = RankOfClub(stored.club, services);
    return info;
}

} // namespace

/// Two names that people take for each other give the same: letters of other alphabets and digits become the Latin ones
/// that they look like, and what nobody sees goes.
static std::string LooksOf(const std::string& name) {
    constexpr std::u16string_view unseen = u"\u00AD\u200B\u200C\u200D\u200E\u200F\u2060\uFEFF";
    constexpr std::u16string_view alike = u"АВЕКМНОРСТУХІЈЅаеорсухіјѕΑΒΕΖΗΙΚΜΝΟΡΤΥΧοI01|";
    // Each letter stands at the same position as its counterpart above, and the assertion below
    // notices when one is added on one side only. "C1ub" and "CIub" both become "Club".
    constexpr std::u16string_view latin = u"ABEKMHOPCTYXlJSaeopcyxijsABEZHlKMNOPTYXolOll";
    static_assert(alike.size() == latin.size());
    std::u16string looks;
    for (const char16_t letter : ToUtf16(name)) {
        const std::size_t known = alike.find(letter);
        if (unseen.find(letter) == unseen.npos) looks += known == alike.npos ? letter : latin[known];
    }
    return ListedName(ToUtf8(looks));
}

std::vector<Listed> StoredClub::Lists() const {
    // The records that merely hold a name have a number but no name of their own, so they appear
    // in no list and are never found as clubs.
    if (club.name.empty()) return {};
    return {{"names", "", ListedName(club.name)},
            {"best", "", club.point},
            {"owned", club.ownerId, club.ID},
            {"looks", LooksOf(club.name), club.ID}};
}

std::vector<Listed> StoredMember::Lists() const {
    // The record outlives his membership; without a club it is simply in no list of members.
    if (member.clubID == 0) return {};
    return {{"of", std::to_string(member.clubID), member.xp}};
}

int NextNumber(const char* of, Services& services) {
    // Takes the number from the changed record itself. A second read could already see what
    // another caller has counted since.
    return services.store.Change<Numbers>(of, [](Numbers& numbers) { ++numbers.last; }).last;
}

StoredClub FindClub(int number, Services& services) { return services.store.Find<StoredClub>(std::to_string(number)); }

std::optional<StoredClub> ClubOwnedBy(const std::string& player, Services& services) {
    const auto owned = services.store.List<StoredClub>({.list = "owned", .within = player, .most = 1});
    return owned.empty() ? std::nullopt : std::optional(owned[0]);
}

std::vector<StoredMember> MembersOf(int club, Services& services) {
    constexpr int most = MostClubMembers + 10; // its owner comes in last, too, and two may take the last place at once
    const std::string within = std::to_string(club);
    auto members = services.store.List<StoredMember>({.list = "of", .within = within, .most = most, .lastFirst = true});
    std::ranges::sort(members, {}, [](const StoredMember& one) { // of two who are as good, who came first
        // The minus sign puts the highest experience first while the join time still rises: 900
        // since Monday, 900 since Tuesday, then 400.
        return std::pair(-one.member.xp, Calendar::ReadStamp(one.joined));
    });
    return members;
}

StoredClub ChangeClub(int number, Services& services, const std::function<void(StoredClub&)>& change) {
    return services.store.Change<StoredClub>(std::to_string(number), [&](StoredClub& stored) {
        change(stored);
        // Games compare this time to learn of news, so even a change that does nothing makes them
        // read the club again.
        stored.club.updateTime = Calendar::Stamp();
    });
}

// ---- The club of a player ----

std::optional<ClubCard> ClubOf(const std::string& player, Services& services) {
    const int number = services.store.Find<StoredMember>(player).member.clubID;
    if (number == 0) return std::nullopt;
    const RizidClub club = FindClub(number, services).club;
    return ClubCard{club.name, club.ownerId, RankOfClub(club, services), CountMembers(number, services)};
}

bool IsInClub(const std::string& player, Services& services) {
    return services.store.Find<StoredMember>(player).member.clubID != 0;
}

bool IsMember(const std::string& player, std::string_view club, Services& services) {
    const int number = services.store.Find<StoredMember>(player).member.clubID;
    return number != 0 && FindClub(number, services).club.name == club;
}

InfoClubReply Answer(const ClubInfo&, const std::string& account, Services& services) {
    const auto player = services.store.Find<StoredMember>(account);
    InfoClubReply reply;
    const StoredClub joined = FindClub(player.member.clubID, services);
    // Looking at one's club is one of the moments at which an ended event is settled and a club of
    // the house gets its next one.
    if (player.member.clubID != 0) reply.club_join = InfoOf(WithPresentEvent(joined, services), account, services);
    if (const auto owned = ClubOwnedBy(account, services)) reply.club_own = InfoOf(*owned, account, services);
    // Is told each time until he searches for a club or enters one, as both clear the mark.
    if (player.wasSentAway) reply.message = "The owner has removed you from the club.";
    return reply;
}

/// In a small club everybody sees within seconds what others do. A large one changes all the time, and takes longer to
/// tell.
RizidClubUpdateReply Answer(const ClubUpdate&, const std::string& account, Services& services) {
    const auto player = services.store.Find<StoredMember>(account);
    const StoredClub stored = FindClub(player.member.clubID, services);
    // Ten members give 3300 milliseconds, fifty give 4500.
    const int interval = 3000 + 30 * CountMembers(stored.club.ID, services); // milliseconds
    return {stored.club.updateTime.empty() ? "0" : stored.club.updateTime, Text(interval), ""};
}

void CountForClub(const std::string& player, int experience, int inEvents, Services& services) {
    const auto before = services.store.Find<StoredMember>(player);
    // Without a club there is nothing to count for, and without experience no step can be passed.
    if (before.member.clubID == 0 || experience <= 0) return;
    const StoredClub stored = FindClub(before.member.clubID, services);
    const bool isInEvent = stored.DoesEventCount() && inEvents > 0;
    const StoredMember now = services.store.Change<StoredMember>(player, [&](StoredMember& changed) {
        changed.member.xp += experience;
        changed.member.last_time = Calendar::Stamp();
        if (!isInEvent) return;
        // Points of an earlier event don't carry over: with 300 from event 7, a first 50 in event
        // 8 make 50, not 350. The exchange notes the new ID and compares the old one in one go.
        if (std::exchange(changed.event, stored.event->ID) != stored.event->ID) changed.eventXp = 0;
        changed.eventXp += inEvents;
    });
    // Rewards each step that this call has passed. If a step were 1000 XP, going from 950 to 3050
    // would pass three and give "nos_3". The former value is worked out from the changed record,
    // since another call may have added to it after the first read.
    const int steps = now.member.xp / XpForMemberReward;
    if (const int charges = steps - (now.member.xp - experience) / XpForMemberReward; charges > 0)
        GiveReward(player, Text("club ", stored.id, ", ", steps * XpForMemberReward, " XP"),
                   {.Type = "ClubMemberXP", .Message = ThanksFromClub, .Rewards = {Text("nos_", charges)}}, services);
    const auto count = [&](StoredClub& changed) {
        changed.club.point += experience;
        if (isInEvent) changed.arePrizesGiven = false; // one may be his now; who has got one keeps it
    };
    // The changed record is what goes on to WithPresentEvent: with arePrizesGiven cleared, the
    // prizes of an ended event are worked out again with these points in them.
    const StoredClub counted = ChangeClub(stored.club.ID, services, count);
    if (isInEvent) WithPresentEvent(counted, services); // which may have ended while he drove
    const int points = counted.club.point;
    const int rewards = points / PointsForClubReward;
    // Compares steps before and after, so the owner is rewarded when a threshold is passed and not
    // with every match beyond it. The number of the step makes the text differ from one reward to
    // the next.
    if (rewards > (points - experience) / PointsForClubReward)
        GiveReward(stored.club.ownerId, Text("club ", stored.id, ", reward ", rewards),
                   {.Type = "ClubOwn", .Message = stored.club.name, .Rewards = {"nos_25", "smoke_25"}}, services);
}

// ---- Founding ----

static std::string NewPin() {
    std::random_device dice;
    // Begins at 1000, so that a password has four digits and no leading zero that could get lost.
    return std::to_string(std::uniform_int_distribution(1000, 9999)(dice));
}

/// Returns its number, or 0 when another one has that name, or its owner has one already.
static int FoundClub(const RizidClub& wanted, const std::string& ownerName, Services& services) {
    // The number is spent even when founding fails, so there may be gaps between clubs.
    const int number = NextNumber("clubs", services);
    bool isTaken = false;
    services.store.Together([&] {
        services.store.Change<StoredMember>(wanted.ownerId, [](StoredMember&) {}); // others who found one for him wait
        // Compares by looks, so "C1ub" is taken as soon as there is a "Club"; the record below
        // settles who has the very same name, whatever its capitals.
        isTaken = ClubOwnedBy(wanted.ownerId, services).has_value() ||
                  services.store.Count<StoredClub>({.list = "looks", .within = LooksOf(wanted.name), .most = 1}) > 0;
        if (isTaken) return;
        // Whoever changes the name's own record has the name.
        services.store.Change<StoredClub>("name " + Lower(wanted.name), [&](StoredClub& holder) {
            isTaken = holder.club.ID != 0;
            // Answer to JoinClub uses this record, too, to get from a typed name to the club's
            // number.
            if (!isTaken) holder.club.ID = number;
        });
        if (isTaken) return;
        ChangeClub(number, services, [&](StoredClub& stored) {
            // Takes over what the founder wished, then sets what isn't his to choose. The order
            // matters, as the first line overwrites the whole club.
            stored.club = wanted;
            stored.club.ID = number;
            stored.club.creationTime = Calendar::Stamp();
            stored.club.password = NewPin();
        });
        // Belongs to the same Together, so that the club, its name and its owner's membership come
        // about as one. He leaves his former club by this.
        Enter(wanted.ownerId, ownerName, number, services);
    });
    return isTaken ? 0 : number;
}

/// The house's drivers have clubs, so that there is something to join from the first day.
static void FoundHouseClubs(Services& services) {
    // The counter never goes back, so once a club has been founded this ends at its first line.
    if (services.store.Find<Numbers>("clubs").last > 0) return;
    LetHouseDriversDrive(services);
    if (!IsPlayer("tolvane-1", services)) return; // there are players enough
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
            // FoundClub has already let the owner in with an empty name, and Enter changes nothing
            // for one who is there, so his name is set here along with the experience.
            services.store.Change<StoredMember>(id, [&](StoredMember& stored) {
                stored.member.name = driver.name;
                stored.member.xp = driver.totals.week_xp;
            });
            // The club's points are the sum of what its drivers bring: 300 and 200 for the week
            // make 500.
            ChangeClub(number, services, [&](StoredClub& stored) { stored.club.point += driver.totals.week_xp; });
        }
    }
}

SearchClubReply Answer(const SearchClubs& search, const std::string& account, Services& services) {
    FoundHouseClubs(services);
    if (services.store.Find<StoredMember>(account).wasSentAway) // his game has told him, and shows him others
        services.store.Change<StoredMember>(account, [](StoredMember& stored) { stored.wasSentAway = false; });
    const std::string_view text = Trimmed(search.txtSearch);
    const Wanted best{.list = "best", .most = 50, .lastFirst = true};
    SearchClubReply reply{
        .rizidClubs = {}, .refreshInterval = "3000", .lastUpdateTime = Calendar::Stamp(), .error = ""};
    for (StoredClub& stored :
         text.empty() ? services.store.List<StoredClub>(best) : FindByName<StoredClub>(text, services)) {
        // Applies to all clubs found, the searcher's own included; he reads his password in the
        // club's info.
        stored.club.password.clear();
        reply.rizidClubs.push_back({stored.club, CountMembers(stored.club.ID, services)});
    }
    return reply;
}

CreateClubReply Answer(const CreateClub& wish, const std::string& account, Services& services) {
    const auto refuse = [](const std::string& why) { return CreateClubReply{std::nullopt, why}; };
    // Shortened leaves a name within the limit as it is, so a difference means that it is too
    // long.
    if (wish.name.empty() || Shortened(wish.name, 25) != wish.name) return refuse("A club's name has 1 to 25 letters");
    if (BansOf(account, services).AreMessagesForbidden()) return refuse(MayNotWrite);
    if (ClubOwnedBy(account, services)) return refuse("You have a club already");
    const RizidClub club{.name = wish.name,
                         .ownerId = account,
                         .isPublic = wish.isPublic,
                         .title = wish.title,
                         .description = wish.description};
    // Has to be read before FoundClub, which moves him into the new club. Afterwards nothing tells
    // which chat he must leave.
    const int left = services.store.Find<StoredMember>(account).member.clubID;
    const int number = FoundClub(club, MemberName(account, wish.memberName, services), services);
    if (number == 0) return refuse("There is a club of that name");
    LeaveChat(account, left, services);
    return {InfoOf(FindClub(number, services), account, services), ""};
}

// ---- Coming and going ----

namespace {

/// With which strangers have tried to enter a club today.
struct WrongPasswords {
    std::string id; // the club's number, and from where they came
    int day = 0, count = 0;

    static void Describe(Description<WrongPasswords>& wrong) {
        wrong.Fields<&WrongPasswords::day, &WrongPasswords::count>();
    }
};

/// Whoever guesses can have a new id each time, so all from one address count: four digits last for months then. The
/// others may still come in.
constexpr int MostWrongPasswords = 50; // a day

/// Why he may not come in; empty when he may.
std::string Obstacle(const RizidClub& club, std::string_view password, Services& services) {
    const int today = Period::Current().day;
    const std::string id = Text(club.ID, ' ', NetworkOfAsker(services));
    const auto before = services.store.Find<WrongPasswords>(id);
    // Comes before the comparison, so after 50 wrong ones even the right password is refused until
    // the next day. Of the 9000 that NewPin can give, one network can try them all in 180 days at
    // the soonest.
    if (before.day == today && before.count >= MostWrongPasswords)
        return "Too many wrong passwords were tried. Come back tomorrow, or ask the owner to open the club.";
    if (password == club.password) return "";
    services.store.Change<WrongPasswords>(id, [&](WrongPasswords& wrong) {
        // The first wrong password of a new day starts again from 0, so old counts need no
        // clearing.
        if (std::exchange(wrong.day, today) != today) wrong.count = 0;
        ++wrong.count;
    });
    return "Wrong password!";
}

} // namespace

ClubReply Answer(const JoinClub& wish, const std::string& account, Services& services) {
    const int number = services.store.Find<StoredClub>("name " + Lower(wish.club)).club.ID;
    const StoredClub stored = FindClub(number, services);
    if (number == 0) return {"", "There is no such club"};
    const std::string welcome = "Welcome to " + stored.club.name;
    if (services.store.Find<StoredMember>(account).member.clubID == number) return {welcome, ""}; // he didn't hear it
    // The owner needs no password for his own club. An open club never gets to Obstacle, so
    // nothing is counted against those who enter it.
    const bool isOpen = stored.club.isPublic || stored.club.ownerId == account;
    // NewPin writes Western digits, so those of other scripts are turned into them before the
    // comparison.
    const std::string obstacle = isOpen ? "" : Obstacle(stored.club, WesternDigits(Trimmed(wish.password)), services);
    if (!obstacle.empty()) return {"", obstacle};
    const bool isFull = CountMembers(number, services) >= MostClubMembers;
    // Lets the owner in even when the club is full, which is why MembersOf asks for a few more
    // than the limit.
    if (isFull && stored.club.ownerId != account) return {"", "The club is full"};
    // Enter runs first, as its result is the argument: the club he has left, or 0, for which
    // LeaveChat does nothing.
    LeaveChat(account, Enter(account, MemberName(account, wish.name, services), number, services), services);
    return {welcome, ""};
}

/// Returns the club in which he was; 0 for none. Its owner names the club, and the player hears of it; who goes by
/// himself leaves the one in which he is.
static int TakeOut(const std::string& player, int club, Services& services) {
    if (club != 0 && services.store.Find<StoredMember>(player).member.clubID != club) return 0;
    StoredMember left;
    services.store.Change<StoredMember>(player, [&](StoredMember& stored) {
        // Tests the club again within the change, because he may have moved since the line above.
        // An empty record then stands for "nothing to do": KeepResult and LeaveChat both pass over
        // club 0.
        left = club == 0 || stored.member.clubID == club ? stored : StoredMember();
        if (left.member.clubID == 0) return;
        // Only the number is cleared. His other data stay in the record until Enter replaces it.
        stored.member.clubID = 0;
        stored.wasSentAway = club != 0;
    });
    KeepResult(left, services);
    LeaveChat(player, left.member.clubID, services);
    return left.member.clubID;
}

ClubReply Answer(const LeaveClub&, const std::string& account, Services& services) {
    return {"", TakeOut(account, 0, services) ? "" : "You are in no club"};
}

ClubReply Answer(const LockClub& wish, const std::string& account, Services& services) {
    const auto owned = ClubOwnedBy(account, services);
    if (!owned) return {"", OnlyTheOwner};
    // The password stays as it is, so a club that is opened and locked again still has the same
    // one.
    ChangeClub(owned->club.ID, services, [&](StoredClub& stored) { stored.club.isPublic = wish.isPublic; });
    return {};
}

ClubReply Answer(const KickFromClub& wish, const std::string& account, Services& services) {
    const auto owned = ClubOwnedBy(account, services);
    if (!owned) return {"", OnlyTheOwner};
    // Ends oversized lists before the loop, in which each id costs at least one look into the
    // store.
    if (wish.memberIDs.size() > MostClubMembers) throw Refusal(400, "no club has so many members");
    // The owner can't send himself away, and for ids that aren't in his club TakeOut changes
    // nothing.
    for (const std::string& id : wish.memberIDs)
        if (const std::string member = AccountOf(id); member != account) TakeOut(member, owned->club.ID, services);
    return {"They are no longer members.", ""};
}

ClubReply Answer(const RenameClubMember& wish, const std::string& account, Services& services) {
    const std::string name = MemberName(account, wish.name, services);
    const RizidClubMember before = services.store.Find<StoredMember>(account).member;
    // Compares the name that MemberName has decided on, not the one he typed, so a wish that
    // changes nothing doesn't make all the others read the club again.
    if (name == before.name) return {};
    services.store.Change<StoredMember>(account, [&](StoredMember& stored) { stored.member.name = name; });
    if (before.clubID != 0) ChangeClub(before.clubID, services, [](StoredClub&) {}); // the others read it
    return {};
}
