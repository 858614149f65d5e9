#pragma once

#include "game/social/messaging/Friend.h"
#include "game/social/players/Players.h"
#include "game/ui/widgets/UnevenList.h"
#include "platform/scene/Only.h"
#include "platform/ui/UIInput.h"

/// What the player and another one write to each other, and what he can do about that one.
class InboxChatRoom final : public Component {
public:
    static inline Only<InboxChatRoom> Instance;

    Ref<PlayerFace> face;
    Ref<UILabel> chatNameLabel;
    Ref<Object> statusON, notConnectedLabel;
    Ref<UnevenList> chatView;
    Ref<BetterListDragView> view; // scrolls it
    Ref<UIInput> userInput;
    Ref<UIControl> sendButton;

    Ref<Object> addFriendButton, acceptButton, pendingFriendRequest, giftButton;
    Ref<Object> playWithMeButton, inviteButton; // to where he drives, or where this player does
    Ref<Object> menu, profileButton, deleteChatButton, deleteFriendButton, inspectButton;
    Ref<UILabel> muteFriendButton, notifFriendButton; // their texts

    void LoadChat(const FriendPtr& other);
    std::string currentChatUserId() const { return other ? other->friendID : ""; }
    bool CloseMenu(); // false when it wasn't open

    // ---- Messages of the buttons, and of the questions that some of them ask ----
    void DoSend();
    void DoPlay();
    void DoInvite();
    void DoGift();
    void OnViewProfile();
    void DoAddFriend();
    void _DoAddFriendOK();
    void DoAccept();
    void DoDeleteFriend();
    void _DoDeleteFriendOk();
    void DoBlockFriend();
    void _DoBlockFriendOK();
    void DoDeleteChat();
    void _DoDelete();
    void DoMuteFriend();
    void DoNotifyMe();
    void Inspect(); // for moderators

    static void Describe(Description<InboxChatRoom>& room);
    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    float ShowMessage(Object& row, int entry);
    void OnMessages();
    void OnFriends(std::vector<FriendPtr> changed);
    void UpdateStatus();
    std::string Invitation() const;
    void Close();

    FriendPtr other; // none: no conversation is open
    bool update = false;
    std::string invited; // who was last, and into which room
};

/// One message, on the side of who wrote it.
class MessageBubble final : public Component {
public:
    Ref<UIArea> bubble;
    Ref<UIWidget> ground;
    Ref<UILabel> text, time;

    /// Returns its height in screen units. Without a time the next one follows closely.
    float Show(const IMMessage& message, const std::string& when, float widest);

    static void Describe(Description<MessageBubble>& row);
};
