#pragma once

#include "game/backend/messages/Rewards.h"
#include "platform/scene/Only.h"
#include "platform/ui/UILabel.h"

/// The competition that runs now, in the garage: how long it takes and where the player stands. It leads to its board.
class CompetitionManager final : public Component {
public:
    static inline Only<CompetitionManager> instance;
    static inline std::optional<CompetitionReply> lastSuccees; // what the servers said last

    Ref<UILabel> infoLabel, rankLabel;

    static std::int64_t ServerTime(); // milliseconds since 1970, by the clock that ends competitions and events
    static std::string updateCompetitionTime(); // what is left, as far as it is known

    void OnClick();

    static void Describe(Description<CompetitionManager>& manager);
    void OnCreate() override { instance = this; }
    void OnEnable() override;
    void OnFrame() override;

private:
    Routine Poll();

    static inline std::int64_t serverTimeDiffrent = 0; // milliseconds that the servers' clock is ahead of this one
};

/// What is left of a competition, or until it begins.
std::string CompetitionTime(std::int64_t start, std::int64_t end, std::int64_t now);
