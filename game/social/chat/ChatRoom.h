#pragma once

#include "game/social/chat/ChatView.h"
#include "game/social/chat/GroupMenu.h"

/// Where the player reads and writes in the channels, one at a time.
class ChatRoom final : public Component {
public:
    enum class RoomType { Global, Club, Local, Game, Group }; // Local: his country's

    RoomType roomType = RoomType::Global;
    Ref<ChatView> chatView;
    Ref<BetterListDragView> view; // scrolls it
    Ref<UIInput> userInput;
    Ref<UIControl> sendButton;
    Ref<UILabel> currentChatLabel;
    Ref<Object> notConnectedLabel;
    Ref<UITextureDynamic> flag; // of his country
    Ref<Object> globalButton, localButton, clubButton, gameButton, groupsButton;
    Ref<Object> pmBtn, inviteButton, friendBtn, groupBtn, muteBtn, reportBtn;
    Ref<SelectGroup> groups; // lies over it

    bool IsInGroup() const { return roomType == RoomType::Group; }
    void OpenGroup(const std::string& id);
    void LeaveGroup(); // the one that is open
    void BeginLine();  // what is typed now is said here

    // ---- Messages of the buttons ----
    void DoSend();
    void OnGlobal() { Open(RoomType::Global); }
    void OnLocal() { Open(RoomType::Local); }
    void OnClub() { Open(RoomType::Club); }
    void OnGame() { Open(RoomType::Game); }
    void OnGroups() { groups->Setup(); }
    void AskIntoGroup(std::string player) { groups->Setup(player); }
    void ShowPM() { Choose(ChatAction::Message); }
    void ShowMute();
    void ShowInvite();
    void ShowFriend() { Choose(ChatAction::Friend); }
    void ShowGroup() { Choose(ChatAction::Group); }
    void ShowReport() { Choose(ChatAction::Report); }

    static void Describe(Description<ChatRoom>& page);
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void Open(RoomType type);
    void Show(RoomType type, const std::string& channel, const std::string& ownName = "");
    void Choose(ChatAction action);
    void OnSubscribed(std::string channel);

    std::string selectedChannelName; // empty: there is none where he could speak
};

/// Opens the inbox, where the player can invite others from the channels unless somebody has written to him.
class OpenBigChat final : public Component {
public:
    void OnClick();

    static void Describe(Description<OpenBigChat>& button) { button.Messages<&OpenBigChat::OnClick>(); }
};

/// Tells the player that somebody has just invited him, though he doesn't look at the chat.
class InvitationNotice final : public Component {
public:
    static void Describe(Description<InvitationNotice>&) {}
    void OnCreate() override;

private:
    void OnLines(std::string channel, std::vector<ChatMessage> added);
};
