#pragma once

#include "game/backend/messages/News.h"
#include "game/ui/widgets/UnevenList.h"
#include "platform/scene/Only.h"
#include "platform/ui/UIInput.h"

#include <deque>

/// The page on which players write to those who run the servers, and read what they answer.
class SupportChatView final : public Component {
public:
    static inline Only<SupportChatView> instance;

    Ref<UnevenList> list;
    Ref<BetterListDragView> view; // scrolls it
    Ref<UIInput> userInput;
    Ref<Object> hint; // while nobody has written anything

    void DoSend();

    static void Describe(Description<SupportChatView>& page);
    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;

private:
    Routine Talk();
    void Receive(const SupportRespond& reply);
    void KeepUnsent() const;
    float ShowMessage(Object& row, int entry);

    std::vector<SupportMessage> supportMessages; // the latest last
    std::deque<std::string> unsent;              // each stays until the servers have it
    bool knowsTalk = false;                      // what was said before
    double nextUpdate = 0;                       // real time
    float interval = 5;                          // seconds
};

/// What was said there last, as far as the player has read it.
class UILabelSupport final : public Component {
public:
    static void Describe(Description<UILabelSupport>&) {}
    void OnFrame() override;
};

/// How many answers the player hasn't read. It shows nothing when that is none.
class SupportChatChecker final : public Component {
public:
    Ref<Object> guiObject;
    Ref<UILabel> chatCountLabel;

    static void Describe(Description<SupportChatChecker>& badge);
    void OnEnable() override;
    void OnFrame() override;

private:
    Routine Ask();
};
