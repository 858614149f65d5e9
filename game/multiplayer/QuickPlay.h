#pragma once

#include "platform/net/rooms/RoomValues.h"
#include "platform/scene/Component.h"

/// Leads the player into a match with one press: into one that goes on, with drivers like him if there are any, else into
/// a new one, where others find him.
class MultiplayerQuickPlay : public Component {
public:
    /// What the room has to be like. Each try asks for less: a club in it, his rank, more or less his rank.
    static RoomWish Wish(int attempt, int rank);

    void OnClick();

    static void Describe(Description<MultiplayerQuickPlay>& button);

private:
    Routine QuickPlay();
};
