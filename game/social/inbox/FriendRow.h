#pragma once

#include "game/social/messaging/Friend.h"
#include "game/social/players/PlayerItem.h"

/// A player in one of the inbox's lists. A click opens what he and this one wrote to each other; buttons answer his
/// request and end a block.
class InboxItem final : public PlayerItem {
public:
    Ref<UILabel> shortMsg, unreadCount;
    Ref<Object> marks; // below it, what there is to say of him
    Ref<Object> unreadBg, warning, statusON, mute_icon;
    Ref<Object> acceptButton, refuseButton, unblockButton; // in their place
    Ref<Object> joinButton;                                // beside them, while he drives with others

    FriendPtr who;

    void Setup(const FriendPtr& newWho);

    // ---- Messages of the row and its buttons ----
    void OnPress(bool down);
    void OnClick();
    void OnJoin();
    void OnAccept();
    void OnDelete();
    void Unblock();

    static void Describe(Description<InboxItem>& row);

private:
    FriendPtr pressed; // the list may have changed since
};

/// A player whom a search has found.
class SearchItem final : public PlayerItem {
public:
    IMUserSearch user;

    void Setup(const IMUserSearch& newUser);
    void OnClick();

    static void Describe(Description<SearchItem>& row);
};
