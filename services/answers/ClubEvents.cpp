#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "services/LocalClock.h"
#include "services/answers/Answers.h"
#include "services/answers/Clubs.h"
#include "services/answers/HouseDrivers.h"
#include "services/answers/Moderation.h"
#include "services/answers/Pictures.h"
#include "services/answers/Players.h"
#include "services/answers/Rewards.h"

namespace {

/// By which events begin and end: they bring prizes.
std::int64_t EventClock() { return LocalClock::Seconds() * 1000; }

const ClubEventTier& TierOf(RizidClubEventType type) { return ClubEventTiers[std::clamp(int(type), 0, 3)]; }

std::vector<ScoreRecord> ScoresOf(const StoredClub& stored, Services& services) {
    std::vector<ScoreRecord> scores;
    for (const StoredMember& member : MembersOf(stored.club.ID, services))
        if (stored.event && member.event == stored.event->ID && member.eventXp > 0)
            scores.push_back(
                {member.member.name, member.eventXp, member.id, services.store.Find<StoredPlayer>(member.id).country});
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
    const std::string now = Text(Calendar::Milliseconds());
    return {.ID = NextNumber("events", services), .clubID = club, .creationTime = now, .start = Text(EventClock())};
}

void SetWorth(RizidClubEvent& event, RizidClubEventType type) {
    event.type = type;
    event.updateTime = Text(Calendar::Milliseconds());
    event.end = Text(std::stoll(event.start) + TierOf(type).days * Calendar::Day);
    event.numberOfWinners = TierOf(type).winners;
}

StoredClub Begin(const RizidClubEvent& event, Services& services) {
    return ChangeClub(event.clubID, services, [&](StoredClub& changed) {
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
    Begin(event, services);
    return ToJson(EventReply{event, ""});
}

} // namespace

/// Games ask for the winners as soon as their own clocks say that it is over, which may be a moment too early.
bool StoredClub::IsEventRunning() const {
    constexpr std::int64_t Moment = 2000; // milliseconds
    return event && std::stoll(event->end) > EventClock() + Moment;
}

StoredClub WithPresentEvent(const StoredClub& stored, Services& services) {
    const StoredClub now = AfterItsEvent(stored, services);
    if (!IsOfHouse(now.club.ownerId) || now.IsEventRunning()) return now;
    RizidClubEvent event = NewEvent(now.club.ID, services);
    event.title = "Free Event";
    SetWorth(event, RizidClubEventType::Free);
    return Begin(event, services);
}

std::string CreateClubEvent(const Form& form, Services& services) { return SetEvent(form, false, services); }
std::string UpgradeClubEvent(const Form& form, Services& services) { return SetEvent(form, true, services); }

std::string GetEventScores(const Form& form, Services& services) {
    const auto player = services.store.Find<StoredMember>(PlayerIn(form, services));
    return ToJson(GetScoreResult{ScoresOf(FindClub(player.member.clubID, services), services), ""});
}
