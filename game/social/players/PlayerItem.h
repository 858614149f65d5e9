#pragma once

#include "game/social/players/Players.h"
#include "platform/ui/UILabel.h"

/// A row of a list that shows a player: his face and his name, and behind it his flag and his badge.
class PlayerItem : public Component {
public:
    Ref<PlayerFace> face;
    Ref<UILabel> nameLabel;
    Ref<UIArea> flag;
    Ref<UIWidget> ground;

    /// A white row is that of the player himself or of whom he has chosen.
    void ShowPlayer(const std::string& id, const std::string& name, bool isWhite);

    static void Describe(Description<PlayerItem>& row);
    void OnFrame() override;
};

/// One in a list that says who has most points.
class RankedItem : public PlayerItem {
public:
    Ref<UILabel> rank, points;

    void ShowRanked(const std::string& id, const std::string& name, bool isWhite, int index, int count);

    static void Describe(Description<RankedItem>& row);
};
