/*
 * Shows how much waits for the player and rings for what has just come.
 * InboxManager::OnNewNotification drives it: the badges take a new count, and MessageNotice queues
 * the last message of a batch for whoever is driving. ShowInboxCount gathers quick notifications
 * with a delayed call, while MessageNotice spaces its own by a time that it checks in each frame.
 */
#include "game/social/inbox/NotificationCounters.h"

#include "game/cars/input/RelayGUIInput.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/TextTools.h"
#include "game/social/chat/ChatMessages.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/audio/Audio.h"
#include "platform/base/Colors.h"

static const Register<ShowCount> registerCount;
static const Register<ShowInboxCount> registerInboxCount;
static const Register<MessageNotice> registerNotice;

// 99 is written out, 100 becomes "99+"; 0 or less hides the badge.
void ShowNumber(Object& badge, UILabel& label, int count) {
    badge.SetActive(count > 0);
    label.text = count > 99 ? "99+" : Text(count);
}

// ---- Of one kind ----

void ShowCount::Describe(Description<ShowCount>& count) {
    count.Fields<&ShowCount::of, &ShowCount::notif, &ShowCount::notif_label>();
}

void ShowCount::OnEnable() {
    InboxManager::OnNewNotification.ListenWhileRunning(*this, &ShowCount::Update);
    // The event tells only of changes, so what has been waiting already is counted here.
    Update();
}

void ShowCount::Update() {
    if (!InboxManager::instance) return;
    const InboxManager& inbox = *InboxManager::instance;
    const int count = of == Of::Requests   ? inbox.totalRequestsCount()
                      : of == Of::Messages ? inbox.totalUnreadMsgsCount()
                                           : inbox.totalUnreadNewsCount();
    ShowNumber(*notif, *notif_label, count);
}

// ---- Of all ----

void ShowInboxCount::Describe(Description<ShowInboxCount>& count) {
    using C = ShowInboxCount;
    count.Fields<&C::notif, &C::warningNotif, &C::notif_label>();
    count.Messages<&C::OnClick>();
}

void ShowInboxCount::OnEnable() {
    InboxManager::OnNewNotification.ListenWhileRunning(*this, &ShowInboxCount::OnNotification);
    Update(InboxManager::instance ? InboxManager::instance->totalNotificationCount() : 0);
}

void ShowInboxCount::OnClick() {
    isWarned = false;
    warningNotif->SetActive(false);
}

/// Many at once ring once, when the last one is there. After each start the latest ones come again.
void ShowInboxCount::OnNotification(int count, bool isNew, std::vector<IMMessage> messages) {
    for (const IMMessage& message : messages) {
        const FriendPtr sender = InboxManager::instance->GetFriendById(message.userID); // none for the player himself
        // Old messages may come again, so the type isn't enough: the sender must still have an
        // unread warning.
        isWarningNew |= message.type == "banWarning" && sender && sender->UnReadWarningCount() > 0;
    }
    isWarned |= isWarningNew;
    // A new call puts the ring off: calls at 0, 0.3 and 0.6 seconds end in one Update at 1.1, with
    // the last one's count.
    StopRoutine(waiting);
    waiting = CallLater(0.5f, [this, count, isNew] { Update(count, isNew); });
}

void ShowInboxCount::Update(int count, bool isNew) {
    ShowNumber(*notif, *notif_label, count);
    // The mark outlasts the sound, until he presses the button or nothing waits any more.
    isWarned = isWarned && count > 0;
    warningNotif->SetActive(isWarned);
    // Read and cleared in one step, so that ordinary messages later don't sound like a warning.
    const bool warns = std::exchange(isWarningNew, false);
    if (!isNew || count <= 0) return;
    if (warns) Audio::PlayOnce(Audio::Find("interface/error"));
    else NotificationSound::Play();
    constexpr float swelling = 0.3f; // of its size
    Tween(0.35f, [this](float part) {
        // Half a wave: 1 at the start, 1.3 in the middle and 1 at the end, so the badge returns to
        // its own size.
        const float size = 1 + swelling * std::sin(part * std::numbers::pi_v<float>);
        notif->SetLocalScale({size, size, 1});
    });
}

// ---- While one drives ----

void MessageNotice::Describe(Description<MessageNotice>& notice) { notice.Fields<&MessageNotice::text>(); }

void MessageNotice::OnCreate() { InboxManager::OnNewNotification.Listen(*this, &MessageNotice::OnNotification); }

void MessageNotice::OnNotification(int, bool isNew, std::vector<IMMessage> messages) {
    if (!isNew || messages.empty()) return;
    constexpr std::size_t longest = 80;
    const IMMessage& last = messages.back();
    Show(SaidBy(last.name, UTILES::Beginning(last.message, longest)));
}

void MessageNotice::Show(const std::string& said) {
    constexpr std::size_t most = 3;
    waiting.push_back(said);
    if (waiting.size() > most) waiting.pop_front(); // he finds it in the inbox
    OnFrame();
}

void MessageNotice::OnFrame() {
    constexpr double toRead = 3; // seconds
    // What is shown at 0 seconds keeps its place until 3; what comes at 1 stays queued until then.
    if (waiting.empty() || Time::RealNow() < readAt) return;
    readAt = Time::RealNow() + toRead;
    const std::string said = waiting.front();
    waiting.pop_front();
    if (RelayGUIInput::HasPedals()) Dialogs::ShowCustomLabelMessage(said, ColorNamed("plate"), 5);
    else text->SetText(said);
}

// ---- The sound ----

void NotificationSound::Play() {
    constexpr Stored<std::string> chosen{"InboxNotificationSound", "horn"}; // by a button of the inbox' settings
    Audio::PlayOnce(Audio::Find("messages/" + chosen.Get()));
}
