#pragma once

#include "game/backend/messages/Clubs.h"
#include "game/social/players/PlayerItem.h"

/// A member of the player's club. A click joins him where he drives; while the owner chooses whom to remove, it chooses
/// him.
class MemberItem final : public RankedItem {
public:
    Ref<Object> ownerMark; // on his face
    Ref<UIArea> marks;     // before his points:
    Ref<Object> statusON, statusAway, playButton, select;
    Ref<UITexture> tick; // in the last one

    RizidClubMember member;

    void Setup(const RizidClubMember& newMember, int index);
    void UpdateStatus(); // what he is doing now

    // ---- Messages of the row ----
    void OnPress(bool down);
    void OnClick();

    static void Describe(Description<MemberItem>& row);

private:
    RizidClubMember pressed; // the list may have changed since
};

/// What a member has reached in the club's event.
class ResultItem final : public RankedItem {
public:
    void Setup(const ScoreRecord& result, int index);

    static void Describe(Description<ResultItem>& row);
};
