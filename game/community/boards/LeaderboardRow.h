#pragma once

#include "game/multiplayer/rooms/JoinWatchButton.h"
#include "game/social/players/Players.h"
#include "platform/ui/UILabel.h"

/// The colour of a medal for the first, second or third place; null: there is none.
const char* MedalOf(int place);

std::string RankText(int rank); // "#12", or "-" for who has none

/// One of the best on a board. The player's own row is white.
class LeaderBoardItemIcon final : public Component {
public:
    Ref<PlayerFace> face;
    Ref<UITextureDynamic> flag;
    Ref<UILabel> idLabel, playerlabel, scoreLabel;
    Ref<UIWidget> ground;
    Ref<JoinWatchButton> joinWatchButton; // if there is one

    static constexpr std::size_t MaxNameLength = 15;

    struct Entry {
        int place = 0; // from 1 on
        std::string id, name, country, score;
        std::string guid = id; // which also tells his edition of the game
    };
    void Show(const Entry& entry);

    void OnPress(bool down);
    void OnClick(); // his card opens

    static void Describe(Description<LeaderBoardItemIcon>& row);

private:
    Entry shown, pressed; // the list may change under the finger
};
