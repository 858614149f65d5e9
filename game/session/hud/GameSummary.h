#pragma once

#include "platform/ui/UILabel.h"

class GameSession;

/// What is played and how far it is, in the pause and at the end. A game without a goal shows only how long it has
/// lasted.
class GameSummary : public Component {
public:
    Ref<UILabel> title, timeLeft, cones, driven, experience; // each may be missing
    Ref<UILabel> result;                                     // how it has ended
    Ref<UILabel> wrongWays, offRoads, speeding, score;       // fines of a race, and what is left after them
    Ref<Object> buttons;                                     // what to do next
    Ref<Object> first;                                       // the one of them that the keys begin at
    Ref<Object> nextPath;                                    // button to it
    Ref<UILabel> best;                                       // result that he has reached here
    Ref<UILabel> advice;                                     // what to do better, or to try next
    Ref<UILabel> drift;                                      // the longest one of this game
    std::vector<Ref<Object>> notInReplays;                   // which have controls of their own in these places

    static void Describe(Description<GameSummary>& summary);
    void OnEnable() override;
    void OnFrame() override;

private:
    bool TakesKeys() const;
    void SelectFirst(const GameSession& session) const;
    void Fill(const GameSession& session) const;
    void FillDeeds(const GameSession& session) const;
    void FillPoints() const;

    double readyFrom = 0;   // real time at which its buttons come
    bool takesKeys = false; // they are there, and no page or dialog lies over them
};
