#pragma once

#include "platform/ui/UIGauges.h"

/// Tells what clubs bring. For members, and for the owner, a bar runs up to how near the next reward is.
class RewardInfo final : public Component {
public:
    Ref<UIBar> progress;
    Ref<Object> ownerReward, memberReward, defaultReward;
    Ref<Object> okButton;
    float progressFillSpeed = 0.01f; // seconds for a hundredth

    void CloseInfo() { object.SetActive(false); }

    static void Describe(Description<RewardInfo>& info);
    void OnEnable() override;

private:
    Routine Fill(int progressToReach);
};
