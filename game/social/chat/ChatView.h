#pragma once

#include "game/social/chat/ChatMessages.h"
#include "game/social/inbox/Conversation.h"

/// What a press on a line's button does to who said it.
enum class ChatAction { Message, Invite, Friend, Group, Mute, Report };

/// What is said in a channel, the latest at the lower edge. Beside the lines of others stands a button.
class ChatView final : public Component {
public:
    Ref<UnevenList> list;
    Ref<Object> empty; // says that nobody has written yet
    ChatAction action = ChatAction::Message;

    void LoadChat(const std::string& channel);
    void Refresh() { isNew = true; } // the rows show something else now

    // ---- What the player does about a line ----
    void Ask(const ChatMessage& line); // whether he really wants to
    void AskToJoin(const ChatMessage& invitation);
    void _DoReportOK();
    void _DoMuteOK();
    void _DoMuteFriendOK(); // also in the inbox
    void _DoInviteOK();
    void _DoAddFriendOK();
    void _DoJoinOK();
    void OnOK(std::string text); // a private message

    static void Describe(Description<ChatView>& view);
    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    float ShowLine(Object& row, int entry);
    void OnLines(std::string from, std::vector<ChatMessage> added);
    void Add(const std::vector<ChatMessage>& added);

    std::string channel;
    std::vector<ChatMessage> lines;
    std::vector<std::string> hosts; // who invite the player, and whose rooms one wants to know
    ChatMessage asked;              // what a question is about
    bool isNew = false;
    double shown = 0; // real time
};

/// One line.
class ChatIcon final : public Component {
public:
    Ref<MessageBubble> bubble;
    Ref<PlayerFace> face;
    Ref<UILabel> messageName;
    Ref<UITextureDynamic> badge;
    Ref<UIArea> button, join;
    Ref<UITexture> icon; // on the first of them

    struct Looks {
        bool isFirst, isLast; // of those that one player said in a row
        float room;           // the list's width
        ChatAction action;
    };
    float Show(const ChatMessage& line, const Looks& looks); // returns its height

    // ---- Messages of the buttons ----
    void OnViewProfile(); // in the inbox
    void OnAction() { View().Ask(line); }
    void DoJoin() { View().AskToJoin(line); }

    static void Describe(Description<ChatIcon>& row);

private:
    ChatView& View() const { return *object.GetInParents<ChatView>(); }
    void ShowName(bool isSeen, float height);
    void ShowButtons(const Looks& looks, bool canJoin);

    ChatMessage line; // that is shown
};
