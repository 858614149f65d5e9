/*
 * Runs the events of clubs, from their beginning through the ranking of members to the prizes. An
 * event is settled when somebody next asks: AfterItsEvent gives the prizes and later clears the
 * event away, so code that needs the present state goes through it or through WithPresentEvent,
 * which also starts the next event in clubs of the house. Scores come from two places, the
 * members' own records and the club's list of those who have left during the event.
 */
#include "platform/base/Calendar.h"
#include "services/LocalClock.h"
#include "services/answers/Answers.h"
#include "services/answers/Clubs.h"
#include "services/answers/HouseDrivers.h"
#include "services/answers/Moderation.h"
#include "services/answers/Pictures.h"
#include "services/answers/Players.h"
#include "services/answers/Rewards.h"

using namespace Questions;

namespace {

/// By which events begin and end: they bring prizes.
std::int64_t EventClock() { return LocalClock::Seconds() * 1000; }

// A stored type outside the table takes the nearest tier, 7 for example the last, instead of
// reading past its end.
const ClubEventTier& TierOf(RizidClubEventType type) { return ClubEventTiers[std::clamp(int(type), 0, 3)]; }

std::vector<ScoreRecord> ScoresOf(const StoredClub& stored, Services& services) {
    std::vector<ScoreRecord> scores;
    // A member's record keeps the points of an earlier event until he next scores in a new one, so
    // only those with this event's ID count.
    for (const StoredMember& member : MembersOf(stored.club.ID, services))
        if (stored.event && member.event == stored.event->ID && member.eventXp > 0)
            scores.push_back({member.member.name, member.eventXp, member.id, ""});
    if (stored.event) scores.insert(scores.end(), stored.left.begin(), stored.left.end());
    for (ScoreRecord& score : scores) score.country_code = services.store.Find<StoredPlayer>(score.guid).country;
    // Stable, so that among equal scores members stay in the order of MembersOf and come before
    // those who have left.
    std::ranges::stable_sort(scores, std::greater(), &ScoreRecord::score);
    return scores;
}

/// Gives the prizes once the event is over, and forgets it a day later.
StoredClub AfterItsEvent(const StoredClub& stored, Services& services) {
    if (!stored.event || stored.IsEventRunning()) return stored;
    if (!stored.arePrizesGiven) {
        const ClubEventTier& tier = TierOf(stored.event->type);
        const std::vector<std::string> prizes{Text("nos_", tier.charges), Text("smoke_", tier.charges)};
        const auto scores = ScoresOf(stored, services);
        // Needs the falling order of ScoresOf, as it ends at the first whose place is beyond the
        // winners. CountForClub can clear arePrizesGiven and bring the same event here again; the
        // text with its ID is the same then.
        for (int i = 0; i < int(scores.size()) && PlaceOf(i, scores) <= tier.winners; ++i)
            GiveReward(scores[std::size_t(i)].guid, Text("club event ", stored.event->ID),
                       {.Type = "ClubEvent", .Message = stored.event->title, .Rewards = prizes}, services);
    }
    // The absolute value also catches an event set far in the future, which doesn't count as
    // running either and would otherwise stay until its time. One that ended five hours ago is
    // kept, so that its result can still be seen.
    const bool isLongOver = std::abs(Calendar::ReadStamp(stored.event->end) - EventClock()) > Calendar::Day;
    if (stored.arePrizesGiven && !isLongOver) return stored;
    return services.store.Change<StoredClub>(stored.id, [&](StoredClub& changed) {
        if (!changed.event || changed.event->ID != stored.event->ID) return; // others were faster
        changed.arePrizesGiven = true;
        if (isLongOver) changed.event.reset();
    });
}

RizidClubEvent NewEvent(int club, Services& services) {
    const std::string now = Calendar::Stamp();
    return {.ID = NextNumber("events", services), .clubID = club, .creationTime = now, .start = Text(EventClock())};
}

void SetWorth(RizidClubEvent& event, RizidClubEventType type) {
    event.type = type;
    event.updateTime = Calendar::Stamp();
    // Counts from the start, not from now: an upgrade on the third day to a tier of seven days
    // leaves four.
    event.end = Text(Calendar::ReadStamp(event.start) + TierOf(type).days * Calendar::Day);
    event.numberOfWinners = TierOf(type).winners;
}

StoredClub Begin(const RizidClubEvent& event, Services& services) {
    return ChangeClub(event.clubID, services, [&](StoredClub& changed) {
        // An upgrade keeps the ID, and with it the results of those who have left; a new event
        // drops them.
        if (!changed.event || changed.event->ID != event.ID) changed.left.clear(); // else it gets better
        changed.event = event;
        changed.arePrizesGiven = false;
    });
}

EventReply SetEvent(const ClubEventWish& wish, bool isUpgrade, const std::string& account, Services& services) {
    const auto refuse = [](const std::string& why) { return EventReply{std::nullopt, why}; };
    const std::string& picture = wish.image.bytes;
    const Bans bans = BansOf(account, services);
    if (bans.AreMessagesForbidden()) return refuse(MayNotWrite);
    if (bans.avatar && !picture.empty()) return refuse("Moderators have forbidden you to show pictures.");
    const auto owned = ClubOwnedBy(account, services);
    if (!owned) return refuse(OnlyTheOwner);
    if (wish.type < RizidClubEventType::Free || wish.type > RizidClubEventType::Platinum)
        return refuse("There is no such event");
    // Settles the old event first, so that its winners have their prizes before a new one takes
    // its place.
    const StoredClub before = AfterItsEvent(*owned, services);
    // One comparison serves both wishes: an upgrade needs a running event, a new one needs that
    // there is none. Past this line an upgrade can rely on before.event.
    if (isUpgrade != before.IsEventRunning())
        return refuse(isUpgrade ? "There is no event" : "There is an event already");
    if (isUpgrade && wish.type <= before.event->type) return refuse("The event is as good as that already");

    RizidClubEvent event = isUpgrade ? *before.event : NewEvent(owned->club.ID, services);
    SetWorth(event, wish.type);
    event.title = wish.title;
    event.description = wish.description;
    // Without a new picture an upgraded event keeps the one it has.
    if (!picture.empty()) event.imageUrl = KeepPicture(Text("event ", event.ID), picture, services);
    Begin(event, services);
    return {event, ""};
}

} // namespace

/// Games ask for the winners as soon as their own clocks say that it is over, which may be a moment too early. One that
/// began in days to come is over, too: a clock was ahead then, and it would go on until that time.
bool StoredClub::IsEventRunning() const {
    constexpr std::int64_t Moment = 2000; // milliseconds
    return event && Calendar::ReadStamp(event->end) > EventClock() + Moment &&
           Calendar::ReadStamp(event->start) < EventClock() + Calendar::Day;
}

bool StoredClub::DoesEventCount() const {
    constexpr std::int64_t LongestMatch = 600'000; // milliseconds
    // Longer than IsEventRunning allows: a match begun before the end may be reported up to ten
    // minutes after it and still counts.
    return event && Calendar::ReadStamp(event->end) + LongestMatch > EventClock();
}

StoredClub WithPresentEvent(const StoredClub& stored, Services& services) {
    const StoredClub now = AfterItsEvent(stored, services);
    // Only clubs of the house go on by themselves; in others the owner has to begin the next
    // event.
    if (!IsOfHouse(now.club.ownerId) || now.IsEventRunning()) return now;
    RizidClubEvent event = NewEvent(now.club.ID, services);
    event.title = "Free Event";
    SetWorth(event, RizidClubEventType::Free);
    return Begin(event, services);
}

EventReply Answer(const CreateClubEvent& wish, const std::string& account, Services& services) {
    return SetEvent(wish, false, account, services);
}

EventReply Answer(const UpgradeClubEvent& wish, const std::string& account, Services& services) {
    return SetEvent(wish, true, account, services);
}

GetScoreResult Answer(const ClubEventScores&, const std::string& account, Services& services) {
    const auto player = services.store.Find<StoredMember>(account);
    return {ScoresOf(FindClub(player.member.clubID, services), services), ""};
}
