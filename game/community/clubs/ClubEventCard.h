#pragma once

#include "game/backend/messages/Clubs.h"
#include "game/ui/widgets/UITextureDynamic.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UILabel.h"

/// A club's event: its picture, what it is worth, and how long it goes on.
class ClubEventCard final : public Component {
public:
    Ref<UITextureDynamic> eventImage, eventTypeImage;
    Ref<UILabel> eventType, eventName, eventTimeLeft;
    Ref<UIBar> progress; // how much of its time has passed

    void Show(const std::optional<RizidClubEvent>& event);

    static void Describe(Description<ClubEventCard>& card);
    void OnFrame() override;

private:
    void ShowPicture(const std::string& address);

    std::string picture;                   // the address of what is shown, or soon will be
    std::int64_t start = 0, expiresAt = 0; // milliseconds since 1970, by the servers' clock
};

/// What there is to win in an event.
class EventPrizes final : public Component {
public:
    Ref<UILabel> days, winners, charges;

    void Show(RizidClubEventType type);

    static void Describe(Description<EventPrizes>& prizes);
};
