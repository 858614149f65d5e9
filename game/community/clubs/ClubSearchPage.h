#pragma once

#include "game/backend/messages/Clubs.h"
#include "game/social/players/PlayerItem.h"
#include "game/ui/widgets/RecycledList.h"
#include "platform/ui/UIInput.h"

/// The clubs that there are: the best, or those whose name begins as the player writes.
class JoinClub final : public Component {
public:
    Ref<UIInput> searchInput;
    Ref<Object> searchButton, resetButton; // in one place
    Ref<BetterList> betterList;
    Ref<UILabel> clubCounLabel, empty;

    // ---- Messages of the input, the buttons and the list ----
    void DoSearch();
    void DoReset();
    void OnSearchInputChanged();
    void UpdateItems(int firstSeen);

    static void Describe(Description<JoinClub>& page);
    void OnEnable() override;
    void OnDisable() override;

private:
    void Refresh();
    void Show(std::vector<RizidClub> found);

    std::vector<RizidClub> clubs; // the best first
    std::string lastSearch;
};

/// One of them. A click joins it; a locked one asks for its password.
class ClubItem final : public RankedItem { // with its owner's face
public:
    Ref<UILabel> about, members;
    Ref<Object> locker, joinButton;

    RizidClub club;

    void Setup(const RizidClub& newClub, int index);

    // ---- Messages of the row, and of the questions whether he leaves his club, and for the password ----
    void OnPress(bool down);
    void OnClick();
    void _DoLeaveOK() { Join(); }
    void OnPasswordSubmit(std::string password);
    void OnPasswordCancel() {}

    static void Describe(Description<ClubItem>& row);

private:
    bool CanBeJoined(const RizidClub& which) const;
    void Join();

    RizidClub pressed; // the list may have changed since
};
