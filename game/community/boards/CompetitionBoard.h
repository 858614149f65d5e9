#pragma once

#include "game/backend/messages/Rewards.h"
#include "game/community/rewards/PrizeCards.h"
#include "game/social/players/Players.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/widgets/RecycledList.h"
#include "platform/ui/UILabel.h"

/// One competition: who leads it and what the best can win, or who has won it. The ended ones are a step back.
class CompetitionBoard final : public Component {
public:
    struct Winner {
        Ref<PlayerFace> image;
        Ref<UITextureDynamic> flag;
        Ref<UILabel> label;
        Ref<UITexture> medal;

        static void Describe(Description<Winner>& winner);
    };

    Ref<BetterList> list;
    Ref<Object> listPage;                      // with it
    Ref<UITextureDynamic> competetionBigImage; // in its place, if the servers have one
    Ref<UILabel> infoLabel, rankLabel, xpLabel;
    Ref<Object> empty;                      // nobody has won experience in it
    Ref<Object> prizes;                     // while it runs
    Ref<PrizeCards> cars;                   // there: what can be won
    Ref<UITextureDynamic> competetionImage; // there, if the servers have one; like the big one it may lead to a page
    Ref<Object> winnersPanel;               // when it is over
    std::vector<Winner> winners;
    Ref<Object> prevButton, nextButton;

    static void Open(const CompetitionReply& running);

    void UpdateItems(int firstSeen);
    void PrevButtonClicked() { Step(-1); }
    void NextButtonClicked() { Step(1); }
    void onClickBigImage();

    static void Describe(Description<CompetitionBoard>& board);
    void OnStart() override;
    void OnFrame() override;

private:
    Routine Follow(int id);
    void Step(int by);
    void Show();
    void ShowWinners() const;
    void ShowPicture(const std::string& address, std::string& shown, const Ref<UITextureDynamic>& image);
    bool IsRunning() const;

    static inline CompetitionReply Current; // also while a player's card covers the board
    static inline int firstSeen = 0;        // in its list, likewise
    std::vector<int> AllCompetitionID;      // the oldest first
    std::optional<WaitingSign> fetching;    // while another one comes
    std::string picture, bigPicture;        // the addresses of what is shown, or soon will be
};
