#pragma once

#include "game/backend/messages/Boards.h"
#include "game/ui/widgets/Tabs.h"
#include "platform/ui/UILabel.h"

/// When a trial is over: the ten who have taken most cones in trials of this difficulty, and where the player stands
/// among all. Tabs lead to the other difficulties.
class LeaderBoardView final : public Component {
public:
    Ref<Object> board; // with what follows; there as soon as the servers have told who is best
    Ref<UILabel> rankLabel;
    Ref<TabButtonsGroup> difficulties; // "Easy", "Medium", "Hard"
    std::vector<Ref<Object>> rows;     // as RankBoard has them

    static void Describe(Description<LeaderBoardView>& view);
    void OnCreate() override;
    void OnEnable() override;

private:
    void AskAgain();
    Routine Poll();
    void Fill(int difficulty);

    std::optional<ScoreReplay> reply;
};
