#pragma once

#include "game/backend/messages/Boards.h"
#include "game/community/boards/LeaderboardRow.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/widgets/Tabs.h"
#include "platform/scene/Only.h"

/// The window with the eleven boards: the ten best on each, and the player himself. It asks the servers again
/// and again, and opens with what they said last.
class LeaderBoardView2 final : public Component {
public:
    static inline Only<LeaderBoardView2> instance;
    static inline bool Visible = false;

    enum class LeaderboardType {
        Overall,
        Country,
        Daily,
        Weekly,
        Monthly,
        Easy,
        Medium,
        Hard,
        Competition,
        Likes,
        Goals
    };

    bool ingame = false; // over a level, which nobody leaves for a room by accident; its arrow keys are the car's
    Ref<Object> tabs;    // whose children are the boards' tabs
    Ref<TabButtonsGroup> editions; // of the game, each with boards of its own; there once somebody plays another one
    Ref<Object> rows;              // whose children are the rows, one more than the ten best need
    Ref<UILabel> empty;            // says why there is nobody
    Ref<UILabel> caption;          // what the player's own value is
    Ref<UILabel> rankLabel, xpLabel, competitionTimeLabel;

    LeaderboardType LType() const { return lType; }
    void SetLType(LeaderboardType type);

    void checkChange() { hasChanged = true; } // rooms opened or closed, or somebody went into one
    void FocusRows();
    void OnArrow(Object* focus);

    static void Describe(Description<LeaderBoardView2>& view);
    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void ShowEdition(int edition);
    Routine Poll(int edition);
    void Fill();
    void ShowOwn();
    int OwnValue() const;
    void ShowRows();
    std::vector<LeaderBoardItemIcon::Entry> Entries() const;
    void WatchPlayers();
    void Step(int by);
    void FocusTab();
    void LeadAlongRows();

    RoutineHandle polling;
    friend class MultiplayerLeaderboard2;

    static inline LeaderboardType lType = LeaderboardType::Daily; // also while a player's card covers the window
    std::optional<ScoreReplay> replay;                            // none: nothing is known yet
    std::optional<WaitingSign> loading;                           // until the first answer
    std::vector<std::string> friends;                             // whose presence this window follows
    bool hasChanged = false;
};

/// Opens one of its boards.
class leaderBoardDifficultyButton2 final : public Component {
public:
    LeaderBoardView2::LeaderboardType lType = LeaderBoardView2::LeaderboardType::Daily;

    void OnClick();

    static void Describe(Description<leaderBoardDifficultyButton2>& tab);
};

/// Opens the window, and closes it again.
class MultiplayerLeaderboard2 final : public Component {
public:
    void OnClick();

    static void Describe(Description<MultiplayerLeaderboard2>& button) {
        button.Messages<&MultiplayerLeaderboard2::OnClick>();
    }
};
