#include "game/social/support/Support.h"

#include "game/backend/Ask.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/Dates.h"
#include "game/core/text/LocalizeContainer.h"
#include "game/core/text/TextTools.h"
#include "game/multiplayer/ServerClock.h"
#include "game/social/chat/ChatMessages.h"
#include "game/social/inbox/Conversation.h"
#include "game/social/inbox/NotificationCounters.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Hash.h"
#include "platform/base/Numbers.h"
#include "platform/base/Words.h"
#include "platform/device/Account.h"
#include "platform/ui/UICamera.h"

static const Register<SupportChatView> registerView;
static const Register<SupportChatChecker> registerChecker;
static const Register<UILabelSupport> registerLabel;

static constexpr Stored<std::string> lastSaid{"LastSupportText"};
static constexpr Stored<std::string> unsentTexts{"UnsentSupportTexts"}; // a line each

void SupportChatView::Describe(Description<SupportChatView>& page) {
    using V = SupportChatView;
    page.Fields<&V::list, &V::view, &V::userInput, &V::hint>();
    page.Messages<&V::DoSend>();
}

void SupportChatView::OnCreate() {
    instance = this;
    list->fill = [this](Object& row, int entry) { return ShowMessage(row, entry); };
    const std::string waiting = unsentTexts;
    for (const std::string_view text : SplitText(waiting, "\n"))
        if (!text.empty()) unsent.emplace_back(text);
}

void SupportChatView::OnEnable() {
    constexpr const char* alone = "Your game runs its own servers. Nobody else reads what you write here.";
    if (ConfigFile::AreServicesOwn()) hint->Get<LocalizeContainer>()->SetKey(alone);
    UICamera::Select(&userInput->object);
    list->Show(int(supportMessages.size() + unsent.size()));
    StartRoutine(Talk());
}

void SupportChatView::OnFrame() {
    hint->SetActive(supportMessages.empty() && unsent.empty());
    view->FollowPageKeys();
}

void SupportChatView::DoSend() {
    const std::string text(Trimmed(userInput->text));
    if (text.empty()) return;
    // Nobody would get it. It stays where he wrote it.
    if (!NetworkChecker::CheckInternetConnection()) return void(Dialogs::ShowConnectThenTryAgain());
    if (!Account::IsSignedIn()) return void(Dialogs::ShowYouMustSignIn(&NetworkChecker::Instance->object));
    unsent.push_back(text);
    KeepUnsent();
    userInput->SetText("");
    nextUpdate = 0;
    list->Show(int(supportMessages.size() + unsent.size()));
}

/// For the next time, if he leaves before the servers have it.
void SupportChatView::KeepUnsent() const {
    std::string lines;
    for (const std::string& text : unsent) lines += text + '\n';
    unsentTexts = lines;
}

Routine SupportChatView::Talk() {
    std::string once = NewSecret(); // of the first that is unsent: its answer may get lost
    while (true) {
        co_await Until([this] { return Time::RealNow() > nextUpdate && NetworkChecker::CheckInternetConnection(); });
        Questions::TalkToSupport talk{.playerName = playerName.Or("NoName!!"),
                                      .playerEmail = storedEmail.Or("NoEmail!!"),
                                      .from = int(supportMessages.size())};
        if (knowsTalk && !unsent.empty()) {
            talk.message = unsent.front();
            talk.once = once;
        }
        const auto reply = co_await Ask(talk);
        if (reply) {
            if (talk.message) unsent.pop_front();
            once = NewSecret();
            Receive(reply);
            KeepUnsent();
        } else Debug::Log("support error ", reply.failure);
        nextUpdate = reply && !unsent.empty() ? 0 : Time::RealNow() + interval;
    }
}

void SupportChatView::Receive(const SupportRespond& reply) {
    if (reply.NextUpdate >= 1) interval = float(reply.NextUpdate);
    if (reply.Reset) supportMessages.clear();
    supportMessages.insert(supportMessages.end(), reply.Messages.begin(), reply.Messages.end());
    if (!std::exchange(knowsTalk, true) && !unsent.empty()) {
        // He may have left before he heard that the first one had arrived.
        const auto said = std::find_if(supportMessages.rbegin(), supportMessages.rend(),
                                       [](const SupportMessage& message) { return message.AdminName.empty(); });
        if (said != supportMessages.rend() && said->Message == unsent.front()) unsent.pop_front();
    }
    if (!supportMessages.empty()) lastSaid = supportMessages.back().Message;
    const int count = int(supportMessages.size() + unsent.size());
    if (reply.Reset || !reply.Messages.empty()) list->Show(count);
    else list->Extend(count); // they are a little older now
}

float SupportChatView::ShowMessage(Object& row, int entry) {
    const std::size_t number = std::size_t(entry), known = supportMessages.size();
    if (number >= known + unsent.size()) return 1;
    const SupportMessage message =
        number < known ? supportMessages[number] : SupportMessage{.Message = unsent[number - known]};
    const auto time = ReadNumber<std::int64_t>(message.Time);
    const std::string when = time ? AgeText(ServerClock::ServerTime() - *time, true) : "";
    const bool isMine = message.AdminName.empty();
    return row.Get<MessageBubble>()->Show(
        {.userID = isMine ? ConfigFile::UserId() : "support", .message = message.Message},
        isMine ? when : Sentence("\u2068" + message.AdminName + "\u2069 · " + when),
        list->window->Box().Size().x * 0.76f);
}

// ---- What leads there ----

void UILabelSupport::OnFrame() {
    constexpr std::size_t longest = 70; // has room below the button
    object.Get<UILabel>()->text = UTILES::Beginning(lastSaid.Get(), longest);
}

void SupportChatChecker::Describe(Description<SupportChatChecker>& badge) {
    badge.Fields<&SupportChatChecker::guiObject, &SupportChatChecker::chatCountLabel>();
}

void SupportChatChecker::OnEnable() {
    guiObject->SetActive(false);
    StartRoutine(Ask());
}

/// Who talks reads the answers as they come.
void SupportChatChecker::OnFrame() {
    if (SupportChatView::instance) guiObject->SetActive(false);
}

Routine SupportChatChecker::Ask() {
    float interval = 5; // seconds
    while (true) {
        co_await Until([] { return !SupportChatView::instance && NetworkChecker::CheckInternetConnection(); });
        const Questions::UnreadSupport question{ConfigFile::UserId()};
        const auto reply = co_await ::Ask(question);
        if (reply) {
            ShowNumber(*guiObject, *chatCountLabel, reply.Unread);
            if (reply.NextUpdate >= 1) interval = float(reply.NextUpdate);
        } else Debug::Log("support error ", reply.failure);
        co_await RealSeconds(interval);
    }
}
