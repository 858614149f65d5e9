#pragma once

#include "game/social/chat/ChatView.h"
#include "game/ui/screens/InFront.h"

/// Where the player reads and writes in the channels, one at a time.
class ChatRoom final : public Component {
public:
    enum class RoomType { Global, Club, Local, Game }; // Local: his country's

    RoomType roomType = RoomType::Global;
    Ref<ChatView> chatView;
    Ref<BetterListDragView> view; // scrolls it
    Ref<UIInput> userInput;
    Ref<UIControl> sendButton;
    Ref<UILabel> currentChatLabel;
    Ref<Object> notConnectedLabel;
    Ref<UITextureDynamic> flag; // of his country
    Ref<Object> globalButton, localButton, clubButton, gameButton;
    Ref<Object> pmBtn, muteBtn, inviteButton, reportBtn;

    // ---- Messages of the buttons ----
    void DoSend();
    void OnGlobal() { Open(RoomType::Global); }
    void OnLocal() { Open(RoomType::Local); }
    void OnClub() { Open(RoomType::Club); }
    void OnGame() { Open(RoomType::Game); }
    void ShowPM() { Choose(ChatAction::Message); }
    void ShowMute();
    void ShowInvite();
    void ShowReport() { Choose(ChatAction::Report); }

    static void Describe(Description<ChatRoom>& page);
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void Open(RoomType type);
    void Choose(ChatAction action);
    void OnSubscribed(std::string channel);

    std::string selectedChannelName; // empty: there is none where he could speak
};

/// The channels as a window over what is open: in a level, or in a room whose match hasn't begun.
class ChatWindow final : public InFront {
public:
    static void Open(); // to invite others, or tells why that can't be

    void OnClose() { object.Destroy(); }

    bool IsScreen() const override { return true; }
    bool IsQuestion() const override { return true; }
    bool StepBack() override { return OnClose(), true; }
    void OnClearGui() override { OnClose(); }

    static void Describe(Description<ChatWindow>& window) { window.Messages<&ChatWindow::OnClose>(); }
};

/// Opens that window.
class OpenBigChat final : public Component {
public:
    void OnClick() { ChatWindow::Open(); }

    static void Describe(Description<OpenBigChat>& button) { button.Messages<&OpenBigChat::OnClick>(); }
};
