#pragma once

#include "game/social/messaging/Friend.h"
#include "game/ui/screens/InFront.h"
#include "game/ui/widgets/Tabs.h"
#include "platform/scene/Only.h"
#include "platform/ui/UILabel.h"

/// The window with messages, friends, news and chat. Each tab has a list; whom or what the player chooses there is
/// shown beside it. It also opens over a drive, and over a room whose match hasn't begun.
class InboxUIHandler final : public InFront {
public:
    static inline Only<InboxUIHandler> instance;

    /// Opens it where something new is, or says why that can't be.
    static void Show();
    static bool isVisible() { return instance && instance->object.IsActive(); }

    Ref<Tab> inboxButton, friendsReqButton, newsButton, globalChatButton;
    Ref<Object> chatRoom, newsDetails; // beside the lists
    Ref<Object> ground;                // hides what it lies over
    Ref<UILabel> hint;                 // what a list is for

    /// Whether the player waits or drives behind it: then nothing opens that would end this.
    static bool IsOverGame();

    void OpenChat(const FriendPtr& other);
    void OpenNews(const std::string& createTime);
    void Reset(); // closes both

    // ---- Messages of its buttons ----
    void OnTabSelect();
    void OnClose() { object.SetActive(false); }

    bool IsScreen() const override { return true; }
    void StepBack() override; // out of what is open beside the list first

    static void Describe(Description<InboxUIHandler>& window);
    void OnCreate() override { instance = this; }
    void OnFrame() override;
    void OnDisable() override;

private:
    void Refresh();

    Ref<Tab> lastTabSelected; // by the player
    Ref<Object> chosenRow;    // which has opened the conversation
};

/// Opens the inbox.
class InboxButton final : public Component {
public:
    void OnClick() { InboxUIHandler::Show(); }

    static void Describe(Description<InboxButton>& button) { button.Messages<&InboxButton::OnClick>(); }
};
