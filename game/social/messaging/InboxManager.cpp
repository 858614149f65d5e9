/*
 * Keeps the line to the messaging server open and holds what came over it: friends, news and the
 * player's own messages that aren't confirmed yet. The socket's callbacks only queue the frames;
 * OnFrame hands them to Hear one at a time, pings, and connects again after a loss. A sent message
 * stays in `unanswered` until OnArrived finds it or SettleUnanswered gives it up or sends it
 * again. Pages learn of changes by events, which are raised after the lists have changed.
 */
#include "game/social/messaging/InboxManager.h"

#include "game/backend/Ask.h"
#include "game/core/ConfigFile.h"
#include "game/core/scene/IsGarage.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/social/chat/ChatMessages.h"
#include "game/startup/NetworkChecker.h"
#include "game/startup/PlayerName.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Colors.h"
#include "platform/base/Unicode.h"
#include "platform/base/Words.h"
#include "platform/device/Account.h"
#include "platform/device/Device.h"
#include "platform/input/Input.h"
#include "platform/scene/Scene.h"

#include <chrono>

static const Register<InboxManager> registerInboxManager;

// Seconds. A server that hasn't answered for so long is gone.
static constexpr double PingInterval = 6, LongestSilence = 10, CheckInterval = 10;
static constexpr double Patience = 1; // until it is asked what has become of a message
// Marks a message that was sent on an earlier connection. Infinity is neither late in OnFrame nor
// earlier than a question in SettleUnanswered, so such a message isn't taken for a refused one.
static constexpr double Never = std::numeric_limits<double>::infinity();

// Doesn't jump when somebody sets the machine's clock, which would make a living server look
// silent. Only differences between two such times mean something.
static double SteadyNow() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// ---- The way to the server ----

bool InboxManager::authenticated() {
    // Being signed in isn't enough without the configuration's flag: Login sends the token, so it
    // must be there as well.
    return ConfigFile::IOSUnderReview || (Account::IsSignedIn() && !ConfigFile::UserToken().empty());
}

bool InboxManager::IsNamed() { return IsName(playerName); }

void InboxManager::OnStart() {
    NetworkChecker::SignInCallBack.Listen(*this, &InboxManager::OnSignIn);
    NetworkLobby::OnJoinRoomCallback.Listen(*this, &InboxManager::TellRoom);
    NetworkLobby::OnLeftRoomCallback.Listen(*this, &InboxManager::TellRoom);
    NetworkLobby::OnDisconnectedCallback.Listen(*this, &InboxManager::TellRoom); // from a room, perhaps
    // This may do nothing yet, when he has no name for example. OnFrame tries again every 10
    // seconds.
    ConnectSocket();
}

// The socket's callbacks use this manager's members, so it has to go before they do.
void InboxManager::OnDestroy() { socket.reset(); }

bool InboxManager::IsAlive() const {
    // With a ping every 6 seconds, an answer has about 4 more to arrive before the silence exceeds
    // 10.
    return socket && socket->Current() == WebSocket::State::Open && SteadyNow() - lastPong <= LongestSilence;
}

void InboxManager::OnSignIn() {
    server.isElsewhere = false;
    if (!authenticated()) return OnLogout();
    // Must come before ConnectSocket, which does nothing while the former player's socket is still
    // there.
    if (!server.IsForPlayer()) OnLogout(); // what was said to the other one isn't for him
    ConnectSocket();
}

void InboxManager::OnLogout() {
    socket.reset();
    // For the same player only the line is cut. His friends and unanswered messages stay for the
    // next connection.
    if (server.IsForPlayer()) return;
    received.clear();
    allIMFriends.clear();
    latestNews.clear();
    knowsNews = false;
    OnReceiveIMNews.Raise();
    unanswered.clear();
    PlayerConfig::Reset();
    Notify(false);
}

void InboxManager::ConnectSocket() {
    // Makes it harmless to call this again and again: an existing socket is kept, even one that is
    // still connecting.
    if (socket || server.isElsewhere || !IsNamed() || !authenticated()) return;
    if (!NetworkChecker::CheckInternetConnection()) return;
    const std::string address = server.Address("/TolvaneIM/im");
    Debug::Log("Socket connecting to url : ", address);
    socket = std::make_unique<WebSocket>(address);
    socket->opened = [this] {
        // Set before Login, because PostToSocket turns frames away when the last pong is too old.
        lastPong = SteadyNow(); // the server has just answered
        Login();
        // Nobody knows whether these reached the server over the old line. SettleUnanswered sends
        // again those that are still here then.
        for (Sent& lost : unanswered) lost.time = Never;
    };
    socket->ponged = [this] { lastPong = SteadyNow(); };
    socket->received = [this](const std::string& frame) { received.push_back(frame); };
    socket->closed = [this](const std::string& error) {
        server.OnEnd(error);
        if (!server.isElsewhere && !error.empty()) Debug::LogWarning("WS Error : ", error);
        const std::string& here = ConfigFile::localServices;
        // Warns once for each change of place: when the account is taken twice in a row with the
        // same `localServices`, the second time is silent. The order matters, as `takenAt` may
        // change only for this error.
        if (MessagingServer::IsTaken(error) && std::exchange(takenAt, here) != here) StartRoutine(WarnOfOther());
        socket.reset();
    };
}

/// Else he would wait for ever to be connected.
Routine InboxManager::WarnOfOther() {
    co_await Until([] { return IsGarage(Scene::Name()) && !GuiManager::IsOpen(); });
    Dialogs::Interrupt(Dialogs::Show("AccountIsTaken"));
}

/// One after the other, as soon as the game has begun.
Routine InboxManager::Introduce() {
    constexpr float shown = 4; // seconds
    while (!newFriends.empty()) {
        // Waited for before each name, since a level may begin to load while the one before is
        // shown.
        co_await Until([] { return Scene::Name() != "SplashScene" && !ProgressLoadingLevel::IsOnItsWay(); });
        Dialogs::ShowCustomLabelMessage(WithName("{name} is your friend now.", newFriends.front()),
                                        ColorNamed("lagoon"), shown);
        co_await RealSeconds(shown);
        // Removed only after its time is over. Names that were added meanwhile are reached by the
        // same loop.
        newFriends.erase(newFriends.begin());
    }
}

/// What was received is handled bit by bit, so that a long absence doesn't hold up the game.
void InboxManager::OnFrame() {
    const double now = SteadyNow();
    // He is at this machine again, so the next check below may connect and take the account back.
    if (Input::IsUsed()) server.isElsewhere = false;
    const bool isOpen = socket && socket->Current() == WebSocket::State::Open;
    if (isOpen && now - lastPing >= PingInterval) {
        lastPing = now;
        socket->Ping();
    }
    if (!received.empty()) {
        // Taken out of the queue before it is handled, so that it stays whole even if the queue is
        // emptied meanwhile, as OnLogout does.
        const std::string frame = std::move(received.front());
        received.pop_front();
        Hear(frame);
    }
    const auto isLate = [now](const Sent& sent) { return now - sent.time > Patience; };
    // `asked` is 0 while no question is open, so there is one at a time. A message sent at 20.0
    // leads to a question once 21.0 has passed.
    if (asked == 0 && IsAlive() && std::ranges::any_of(unanswered, isLate)) AskForMessages();
    if (now - lastCheck < CheckInterval) return;
    lastCheck = now;
    PlayerConfig::EndIfOver();
    // A socket that is still connecting isn't cut for its silence, as it can't have answered a
    // ping yet.
    if (isOpen && !IsAlive()) socket.reset();
    ConnectSocket();
}

void InboxManager::Login() {
    server.TakePlayer();
    Send(IMLogin{.userID = ConfigFile::UserId(),
                 .name = playerName.Get(),
                 .token = ConfigFile::UserToken(),
                 .bundle = GameConfig::bundleIdentifier(),
                 .devices = {Device::Id(), Device::Model(), Device::Name(), "Desktop"}});
}

void InboxManager::TellRoom() {
    if (IsAlive()) Send(IMFriendRoomStatus{ConfigFile::UserId(), Rooms::Client().RoomName()});
}

// True means that the socket has taken the frame, not that the server has got it; messages are
// therefore kept in `unanswered`. Of the failures only the missing connection is told to the
// player here.
bool InboxManager::PostToSocket(std::string frame) {
    if (!authenticated()) return false;
    if (!NetworkChecker::CheckInternetConnection()) {
        Dialogs::ShowConnectThenTryAgain();
        return false;
    }
    if (!IsAlive()) {
        Debug::LogWarning("nobody hears ", SplitFrame(frame).type);
        return false;
    }
    socket->Send(std::move(frame));
    return true;
}

/// For what the player has just asked for.
static bool SayIfUnheard(bool isSent) {
    // Without a connection PostToSocket has already shown a dialog, and a second one would cover
    // it.
    if (!isSent && NetworkChecker::CheckInternetConnection()) Dialogs::ShowServerNotRespondingTryLater();
    return isSent;
}

// ---- Friends ----

void InboxManager::Ask(const std::string& friendId, IMFriendStates wish) {
    SayIfUnheard(Send(IMRequestFriendStatus{friendId, wish}));
}

// Null when nobody in the list has this id, which is usual for strangers and must be checked.
FriendPtr InboxManager::GetFriendById(std::string_view id) const {
    const std::string player = GetFirstPartId(id); // in the chat an id may name an edition of the game, too
    const auto found = std::ranges::find_if(
        allIMFriends, [&](const FriendPtr& one) { return one->friendID == id || one->friendID == player; });
    return found == allIMFriends.end() ? nullptr : *found;
}

void InboxManager::SortFriends(std::vector<FriendPtr>& friends) {
    // False sorts before true, so those online come first, then names regardless of case: online
    // "zoe" and "Bob" and offline "Adam" become Bob, zoe, Adam.
    std::ranges::stable_sort(friends, {},
                             [](const FriendPtr& one) { return std::pair(!one->isOnline, Upper(one->name)); });
}

void InboxManager::DeleteFriend(const std::string& id) {
    Ask(id, IMFriendStates::STATUS_STRANGER);
    DeleteFriendChat(id);
}

// ---- Messages ----

static std::string BeginningOf(const std::string& text) {
    const std::string start = Shortened(text, 15);
    return start == text ? text : start + "...";
}

// An invitation travels as a fixed text and is translated only here, so that whoever reads it sees
// his own language. The short form has to be made again from the translation.
IMMessage InboxManager::AsRead(IMMessage message) {
    if (message.message != Invitation) return message;
    message.message = Translations::Get(Invitation);
    message.shortMessage = BeginningOf(message.message);
    return message;
}

// False when nothing but blanks was written or the message couldn't be sent, so the caller can
// tell whether it is on its way.
bool InboxManager::SendIMessage(const std::string& to, const std::string& toName, std::string_view message,
                                const std::string& type) {
    const std::string text = OneLine(Trimmed(message));
    if (text.empty()) return false;
    const IMMessage sent{.shortMessage = BeginningOf(text),
                         .type = type,
                         .name = playerName.Get(),
                         .to = to,
                         .toName = toName,
                         .message = text};
    if (!Send(sent)) return false;
    unanswered.push_back({sent, SteadyNow()});
    return true;
}

void InboxManager::AskForMessages() {
    asked = SteadyNow();
    // The last ones before a server ended may have got lost on their way.
    constexpr std::int64_t Minute = 60000;
    // A latest time of 100000 asks from 40000, and 30000 asks from 0. Those that come twice do no
    // harm, as Friend::SaveNewMessages leaves out what it knows.
    requestedFrom = Text(std::max<std::int64_t>(LatestMessage() - Minute, 0));
    Send(IMRequestMessages{.from = requestedFrom});
}

/// Who writes the same again must not take the lost one's place: what comes just now was sent on this connection.
void InboxManager::OnArrived(const IMMessage& mine, bool isNew) {
    const auto isIt = [&](const Sent& one) {
        return SamePlayer(one.message.to, mine.to) &&
               one.message.message.starts_with(mine.message); // it may have been shortened
    };
    // With "ok" lost on the old line and "ok" written again on this one, a new arrival strikes out
    // the second, and the lost one can still be sent again. If none fits the connection, any match
    // will do.
    auto sent =
        std::ranges::find_if(unanswered, [&](const Sent& one) { return isIt(one) && (one.time != Never) == isNew; });
    if (sent == unanswered.end()) sent = std::ranges::find_if(unanswered, isIt);
    if (sent != unanswered.end()) unanswered.erase(sent);
}

/// All that the server had kept when it was asked is known now. What it had heard before and didn't keep it has refused:
/// it takes only so many at once. What was on its way when a server ended, or a line broke, goes again.
void InboxManager::SettleUnanswered() {
    // Setting `asked` to 0 allows the next question. If it was asked at 50, a message from 48
    // counts as refused, while one from 51 still waits for its answer.
    const auto isRefused = [before = std::exchange(asked, 0)](const Sent& sent) { return sent.time < before; };
    const auto refused = std::ranges::find_if(unanswered, isRefused);
    if (refused != unanswered.end() && !PlayerConfig::isBanned) // which he has been told
        Dialogs::ShowCustomLabelMessage(
            WithName("Not sent. Try again in a moment: {name}", refused->message.shortMessage), ColorNamed("signal"),
            5);
    std::erase_if(unanswered, isRefused);
    // The time is set only if sending worked; otherwise the message stays marked as lost for the
    // next round.
    for (Sent& lost : unanswered)
        if (lost.time == Never && Send(lost.message)) lost.time = SteadyNow(); // the others are on their way
}

void InboxManager::MarkAsRead(const std::string& friendId) {
    const FriendPtr known = GetFriendById(friendId);
    if (!known) return;
    const bool hadNew = known->UnReadMessageCount() > 0;
    // Nothing is marked here unless the request went out, so that a later call can try again.
    if (!hadNew || !Send(IMRequestSetRead{friendId, known->lastNewMsgTime()})) return;
    known->MarkAsRead();
    Notify(false);
}

void InboxManager::DeleteFriendChat(const std::string& friendId) {
    const FriendPtr known = GetFriendById(friendId);
    // The request needs the time of the last message, so it must be made before RemoveLocalData,
    // after which that time is "0".
    if (!known || !Send(IMFriendMessagesDelete{friendId, known->lastNewMsgTime()})) return;
    known->RemoveLocalData();
    OnReceiveIMFriends.Raise({known});
    Notify(false);
}

// ---- News and settings ----

void InboxManager::MarkNewsAsRead(const std::string& createTime) {
    const auto news = std::ranges::find(latestNews, createTime, &IMNews::createTime);
    if (news == latestNews.end()) return;
    // Unlike messages, news counts as read here even if the server can't be told.
    news->read = true;
    Notify(false);
    Send(IMUserNewsRead{createTime});
}

bool InboxManager::SetPushNotificationState(PushNotificationState state) {
    // The setting changes only when the request went out, so that what is shown here doesn't run
    // ahead of the server.
    if (!SayIfUnheard(Send(IMRequestPushNotificationSetting{state}))) return false;
    pushState = state;
    return true;
}

bool InboxManager::SetOnlineStatus(OnlineState state) {
    if (!SayIfUnheard(Send(IMRequestOnlineStatusSetting{state}))) return false;
    onlineState = state;
    return true;
}

// ---- What waits for the player ----

int InboxManager::totalRequestsCount() const {
    return int(std::ranges::count_if(allIMFriends, &Friend::isFriendRequestReceived));
}

int InboxManager::totalUnreadMsgsCount() const {
    int count = 0;
    for (const FriendPtr& known : allIMFriends)
        if (known->isNotificationEnabled()) count += known->UnReadMessageCount();
    return count;
}

int InboxManager::totalUnreadNewsCount() const { return int(std::ranges::count(latestNews, false, &IMNews::read)); }

// The total is counted at this moment, so change the lists first. Without `isNew` the badges are
// only refreshed and nothing rings.
void InboxManager::Notify(bool isNew, const std::vector<IMMessage>& messages) {
    OnNewNotification.Raise(totalNotificationCount(), isNew, messages);
}

// ---- Finding players ----

void InboxManager::SearchUser(const std::string& text) { RestartRoutine(FindUsers(text)); }

// Takes the text by value: the routine goes on after the caller's string may be gone, such as the
// local one in SearchPage::DoSearch.
Routine InboxManager::FindUsers(std::string text) {
    const Questions::SearchPlayers question{text};
    // The colons are needed, as the member Ask, which is about friends, would hide the global one.
    const auto found = co_await ::Ask(question);
    if (!found) {
        OnUserSearchReply.Raise(std::nullopt);
        co_return;
    }
    std::vector<IMUserSearch> players;
    for (const IMUserSearch& player : found.users) {
        // Keeps the first of those with the same id and leaves out the player himself: 7, 7, his
        // own and 9 become 7 and 9.
        const bool isKnown = std::ranges::count(players, player.id, &IMUserSearch::id) > 0;
        if (!isKnown && !IsMe(player.id)) players.push_back(player);
    }
    OnUserSearchReply.Raise(players);
}
