#pragma once

#include "game/community/rewards/MergedRewards.h"
#include "game/community/rewards/PrizeCards.h"
#include "game/ui/widgets/UITextureDynamic.h"
#include "platform/ui/UILabel.h"

/// The screen on which the player gets what he has won: he chooses one of up to three things, and then comes his next
/// reward.
class RewardClaimGui final : public Component {
public:
    Ref<UITextureDynamic> CompetitionImage;
    Ref<UILabel> CompetitionMessage;
    Ref<UILabel> hint; // that he may choose
    Ref<PrizeCards> cars;

    // ---- Messages of the things, and of the question that follows ----
    void OnClick(CarButton* button);
    void OnYes();
    void OnNo() { OnClick_clicked = false; }

    static bool IsClaiming();                              // what he has chosen isn't his yet
    static Routine Claim(Ref<RewardClaimGui> screen = {}); // asks for it, from a later garage without its screen

    static void Describe(Description<RewardClaimGui>& screen);
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void ShowPicture(const Reward& reward);
    Routine Wait(); // for the answer

    MergedReward currentReward;
    std::string chosen;
    bool OnClick_clicked = false; // a thing was chosen; others wait for the answer
    bool claimSucceed = false;
};
