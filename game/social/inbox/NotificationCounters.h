#pragma once

#include "game/social/messaging/InboxManager.h"
#include "game/ui/widgets/Panels.h"

/// Shows how much of something waits for the player. The badge is there only while that is something.
void ShowNumber(Object& badge, UILabel& label, int count);

/// How much waits for the player behind a tab of the inbox. It shows nothing when that is nothing.
class ShowCount final : public Component {
public:
    enum class Of { Requests, Messages, News } of = Of::Messages;
    Ref<Object> notif;
    Ref<UILabel> notif_label;

    static void Describe(Description<ShowCount>& count);
    void OnEnable() override;

private:
    void Update();
};

/// How much waits for the player in the whole inbox, on the button that opens it. It rings for what has just come. A
/// moderator's warning has a mark and a sound of its own.
class ShowInboxCount final : public Component {
public:
    Ref<Object> notif, warningNotif;
    Ref<UILabel> notif_label;

    void OnClick(); // on the button

    static void Describe(Description<ShowInboxCount>& count);
    void OnEnable() override;

private:
    void OnNotification(int count, bool isNew, std::vector<IMMessage> messages);
    void Update(int count, bool isNew = false);

    RoutineHandle waiting;
    bool isWarned = false;
    bool isWarningNew = false; // it hasn't rung yet
};

/// Tells who drives what somebody has just written to him, or that he is invited.
class MessageNotice final : public Component {
public:
    Ref<ActiveText> text;
    void Show(const std::string& said); // when the one before could be read

    static void Describe(Description<MessageNotice>& notice);
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnNotification(int count, bool isNew, std::vector<IMMessage> messages);

    std::deque<std::string> waiting;
    double readAt = 0; // real time; then what stands there could be read
};

/// What rings for new messages.
struct NotificationSound {
    static void Play();
};
