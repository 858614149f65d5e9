#pragma once

#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

/// Who has taken how many cones in a game against others, or his place in a race; the best one on top.
class RankBoard : public Component {
public:
    std::vector<Ref<Object>> rankRows; // each with a "Ground", a "Label" and a "Value"
    bool isResult = false;             // shown once the game is over, not before

    static void Describe(Description<RankBoard>& board);
    void OnFrame() override;
};
