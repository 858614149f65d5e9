#pragma once

#include "platform/scene/Object.h"
#include "platform/ui/UILabel.h"

/// Where the player stands among all by the cones that he has taken in trials of this difficulty, when one is over.
class LeaderBoardView final : public Component {
public:
    Ref<UILabel> rankLabel; // its object above is there only while the rank is known

    static void Describe(Description<LeaderBoardView>& view) { view.Fields<&LeaderBoardView::rankLabel>(); }
    void OnEnable() override;

private:
    Routine Poll();
};
