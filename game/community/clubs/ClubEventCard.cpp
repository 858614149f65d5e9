/*
 * Shows a club's event with its picture, time left and progress, and the prizes that go with an
 * event type. ClubEventCard::Show first writes what holds for an event that is over or absent,
 * then calls OnFrame, which replaces the time and the bar for as long as the end lies ahead. Time
 * is measured by CompetitionManager::ServerTime, in milliseconds.
 */
#include "game/community/clubs/ClubEventCard.h"

#include "game/backend/DownloadManager.h"
#include "game/community/boards/Competitions.h"
#include "game/core/text/Dates.h"
#include "game/core/text/LocalizeContainer.h"
#include "game/core/text/Translations.h"
#include "platform/base/Calendar.h"

static const Register<ClubEventCard> registerCard;
static const Register<EventPrizes> registerPrizes;

void ClubEventCard::Describe(Description<ClubEventCard>& card) {
    using C = ClubEventCard;
    card.Fields<&C::eventImage, &C::eventTypeImage, &C::eventType, &C::eventName, &C::eventTimeLeft, &C::progress>();
}

static const char* PictureOf(RizidClubEventType type) {
    switch (type) {
    case RizidClubEventType::Premium: return "event_silver";
    case RizidClubEventType::Gold: return "event_gold";
    case RizidClubEventType::Platinum: return "event_plat";
    default: return "event";
    }
}

static std::string NameOf(RizidClubEventType type) {
    // None is -1, so one is added: None reads index 0 and Platinum, which is 3, reads index 4. The
    // order here must follow the enum's.
    constexpr const char* names[] = {"No event", "Free event", "Premium event", "Gold event", "Platinum event"};
    return Translations::Get(names[int(type) + 1]);
}

void ClubEventCard::Show(const std::optional<RizidClubEvent>& event) {
    const RizidClubEvent shown = event.value_or(RizidClubEvent());
    start = Calendar::ReadStamp(shown.start);
    expiresAt = Calendar::ReadStamp(shown.end);
    eventType->text = NameOf(shown.type);
    eventTypeImage->SetFile(PictureOf(shown.type));
    eventName->text = shown.type == RizidClubEventType::Free ? Translations::Get(shown.title) : shown.title;
    eventTimeLeft->text = event ? Translations::Get("Ended") : "";
    progress->object.SetActive(event.has_value());
    progress->value = 1;
    ShowPicture(shown.imageUrl);
    OnFrame();
}

void ClubEventCard::ShowPicture(const std::string& address) {
    // The new address is stored before the comparison. The same picture again is left alone,
    // without a flash of the usual one; an empty address goes on and puts the usual one back.
    if (std::exchange(picture, address) == address && !address.empty()) return;
    eventImage->SetFile("modes/chase");
    DownloadManager::Show(picture, *this, eventImage);
}

void ClubEventCard::OnFrame() {
    const std::int64_t now = CompetitionManager::ServerTime();
    if (now >= expiresAt) return;
    eventTimeLeft->text = Translations::Get("Ends in") + ' ' + CountdownText(expiresAt - now);
    // With a start at 1000, an end at 5000 and now at 2000 this is 0.25. The return above keeps
    // now below the end.
    progress->value = float(now - start) / float(expiresAt - start);
}

void EventPrizes::Describe(Description<EventPrizes>& prizes) {
    prizes.Fields<&EventPrizes::days, &EventPrizes::winners, &EventPrizes::charges>();
}

static void Count(UILabel& label, int count, const char* one, const char* many) {
    label.text = std::to_string(count);
    label.object.Parent()->FindChild("Label")->Get<LocalizeContainer>()->SetKey(count == 1 ? one : many);
}

void EventPrizes::Show(RizidClubEventType type) {
    // None has no tier of its own and shows that of Free, index 0.
    const ClubEventTier& tier = ClubEventTiers[std::max(int(type), 0)];
    Count(*days, tier.days, "Day of an event", "Days of an event");
    Count(*winners, tier.winners, "Winner", "Winners of an event");
    charges->text = std::to_string(tier.charges);
}
