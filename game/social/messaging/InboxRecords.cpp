#include "game/community/gifting/GiftingWindow.h"
#include "game/community/gifting/Gifts.h"
#include "game/community/profile/Reviews.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/multiplayer/ServerClock.h"
#include "game/social/HearRecord.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/chat/ChatMessages.h"
#include "game/social/chat/ChatRoom.h"
#include "game/social/inbox/Conversation.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/social/messaging/InboxManager.h"
#include "game/social/players/Players.h"
#include "game/startup/RemoteVariables.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/device/Device.h"
#include "platform/net/Rooms.h"

// What the server says.

/// Where it is kept when this machine got its latest message, of all that the player sent and received. Others' services
/// have messages and a clock of their own.
static std::string LastAllMsgsTime() {
    const std::string services = ConfigFile::AreServicesOwn() ? "" : GVariable::Get("ServerID");
    return services.empty() ? "LastAllMsgsTime" : "LastAllMsgsTime at " + services;
}

std::int64_t InboxManager::LatestMessage() {
    return Calendar::ReadStamp(PlayerPrefsWrapper::GetString(LastAllMsgsTime()));
}

void InboxManager::Hear(std::string_view frame) {
    const bool isKnown =
        HearRecord<IMWelcome, IMUserInfo, IMUpdateBanInfo, IMUserBanAction, IMResponeFriends, IMResponeFriend,
                   IMFriendStatus, IMFriendOnline, IMFriendMute, IMFriendNotification, IMFriendRoomStatus,
                   IMResponeMessages, IMMessage, IMResponeNews, IMUserNews, IMNewGiftReceivedNotification>(
            frame, [this](const auto& record) { Hear(record); });
    if (!isKnown) Debug::LogError("Unknown message ", SplitFrame(frame).type);
}

// ---- Coming in ----

void InboxManager::Hear(const IMWelcome& welcome) {
    ServerClock::SetServerTime(welcome.time);
    if (Rooms::AreWeInside()) TellRoom();
    if (GiftingPage::Instance) GiftingPage::Instance->GetGiftingCars(); // one may have come while nobody could tell him
}

void InboxManager::Hear(const IMUserInfo& info) {
    pushState = info.notification_setting;
    onlineState = info.online_state;
    if (ChatManager::Instance) ChatManager::Instance->TellStatus(); // which others see there only if he wants them to
}

/// Who is just about to do what he may no longer do reads so.
void InboxManager::Hear(const IMUpdateBanInfo& bans) {
    const bool losesReviews = bans.reviewBan && !PlayerConfig::reviewBan;
    const bool losesGifts = bans.giftBan && !PlayerConfig::giftBan;
    PlayerConfig::reviewBan = bans.reviewBan;
    PlayerConfig::avatarBan = bans.avatarBan;
    PlayerConfig::giftBan = bans.giftBan;
    PlayerConfig::isBanned = bans.pmBan;
    if (losesReviews && Object::FindFirst<ReviewPage>()) Dialogs::Interrupt(Dialogs::ShowReviewBan());
    if (losesGifts && Object::FindFirst<GiftingWindow>()) Dialogs::Interrupt(Dialogs::ShowGiftBan());
}

void InboxManager::Hear(const IMUserBanAction& ban) {
    PlayerConfig::isBanned = true;
    PlayerConfig::message = ban.message;
    PlayerConfig::banType = ban.ban_type;
    PlayerConfig::SetTimeLeft(ReadNumber<std::int64_t>(ban.timeRemain).value_or(0));
    if (InboxUIHandler::isVisible()) InboxUIHandler::instance->OnClose();
    else if (!Object::FindFirst<ChatRoom>()) return;
    Dialogs::Interrupt(PlayerConfig::TellWhy());
}

// ---- Friends ----

/// All of them. Those who are known already keep what they wrote.
void InboxManager::Hear(const IMResponeFriends& all) {
    std::vector<FriendPtr> friends;
    for (const IMResponeFriend& record : all.friends) {
        FriendPtr known = GetFriendById(record.friendID);
        if (known) static_cast<IMResponeFriend&>(*known) = record;
        else known = std::make_shared<Friend>(record);
        friends.push_back(std::move(known));
    }
    allIMFriends = std::move(friends);
    if (!allIMFriends.empty()) OnReceiveIMFriends.Raise(allIMFriends);

    AskForMessages();
    Send(IMRequestNews{.from = "0"});
}

/// A player who is new to this one, or has a new name. Whoever is known keeps what else is known of him.
void InboxManager::Hear(const IMResponeFriend& record) {
    FriendPtr known = GetFriendById(record.friendID);
    if (!known) known = allIMFriends.emplace_back(std::make_shared<Friend>(record));
    else if (known->isUnknown()) static_cast<IMResponeFriend&>(*known) = record;
    else known->name = record.name;
    if (Players::Instance) Players::Instance->AskAnew(record.friendID); // whose first letter may stand for his face
    OnReceiveIMFriends.Raise({known});
}

void InboxManager::Hear(const IMFriendStatus& change) {
    const FriendPtr known = GetFriendById(change.friendID);
    if (!known)
        return Debug::LogError("STRANGE : Receive status of ", change.friendID,
                               " while its not in my friends list...!!!!");
    known->status = change.status;
    if (!known->isFriend()) {
        known->isOnline = false;
        known->roomID.clear();
    }
    OnReceiveIMFriends.Raise({known});
    Notify(known->isFriendRequestReceived());
    if (change.status != IMFriendStates::STATUS_SEND_ACCEPTED) return; // what the player has asked
    newFriends.push_back(known->name);
    if (newFriends.size() == 1) StartRoutine(Introduce());
}

void InboxManager::Hear(const IMFriendOnline& change) {
    if (const FriendPtr known = GetFriendById(change.friendID)) known->isOnline = change.isOnline;
    OnReceiveIMFriendOnline.Raise(change);
}

void InboxManager::Hear(const IMFriendMute& change) {
    if (const FriendPtr known = GetFriendById(change.friendID)) known->isMute = change.isMute;
    OnReceiveIMFriendMute.Raise(change);
    Notify(false); // what he wrote counts no longer, or again
}

void InboxManager::Hear(const IMFriendNotification& change) {
    if (const FriendPtr known = GetFriendById(change.friendID)) known->isNotification = change.isNotification;
}

void InboxManager::Hear(const IMFriendRoomStatus& change) {
    if (const FriendPtr known = GetFriendById(change.friendID)) known->roomID = change.roomID;
    OnReceiveIMFriendRoomStatus.Raise(change);
}

void InboxManager::Hear(const IMNewGiftReceivedNotification& notification) {
    if (GiftingPage::Instance) GiftingPage::Instance->Receive(notification.request);
}

// ---- Messages ----

/// The server tells them page by page; `lastTime` is how far it has looked.
void InboxManager::Hear(const IMResponeMessages& reply) {
    Receive(reply.messages, false);
    const auto next = Calendar::ReadStamp(reply.lastTime);
    if (next <= Calendar::ReadStamp(requestedFrom)) return SettleUnanswered();
    requestedFrom = reply.lastTime;
    Send(IMRequestMessages{.from = requestedFrom});
}

void InboxManager::Hear(const IMMessage& message) { Receive({message}, true); }

void InboxManager::Receive(std::vector<IMMessage> messages, bool areNew) {
    if (messages.empty()) return;
    std::map<std::string, std::vector<IMMessage>> byFriend;
    std::int64_t latest = LatestMessage();
    for (const IMMessage& message : messages) {
        const bool isMine = IsMe(message.userID);
        const std::string& other = isMine ? message.to : message.userID;
        if (!GetFriendById(other)) // nothing that he wrote may get lost
            allIMFriends.push_back(std::make_shared<Friend>(other, isMine ? message.toName : message.name));
        byFriend[other].push_back(message);
        latest = std::max(latest, TimeOf(message));
    }
    for (const auto& [id, said] : byFriend)
        for (const IMMessage& added : GetFriendById(id)->SaveNewMessages(said))
            if (IsMe(added.userID)) OnArrived(added, areNew);
    PlayerPrefsWrapper::SetString(LastAllMsgsTime(), Text(latest));
    std::ranges::transform(messages, messages.begin(), AsRead);
    OnReceiveIMMessages.Raise(messages);

    const IMMessage& last = messages.back();
    const FriendPtr sender = GetFriendById(last.userID); // none for the player himself
    const bool isUnread = sender && sender->isNotificationEnabled() && sender->UnReadMessageCount() > 0;
    if (areNew && isUnread && Device::isPlayerAway) CallBack(*sender, last);
    const bool isSeen = InboxChatRoom::Instance && InboxChatRoom::Instance->currentChatUserId() == last.userID;
    Notify(areNew && isUnread && !isSeen, messages);
    OnReceiveIMFriends.Raise(allIMFriends);
}

/// On the player's desktop, if he wants to hear of it there.
void InboxManager::CallBack(Friend& sender, const IMMessage& message) const {
    using enum PushNotificationState;
    const bool isWanted = pushState == NOTIFICAITION_ALL || (pushState == NOTIFICAITION_FRIEND && sender.isFriend());
    if (isWanted && sender.isNotification) Device::Notify(sender.name, message.shortMessage);
}

// ---- News ----

void InboxManager::Hear(const IMResponeNews& reply) {
    knowsNews = true;
    std::set<std::string> read;
    for (const IMNews& known : std::exchange(latestNews, {}))
        if (known.read) read.insert(known.createTime);
    Receive(reply.news, false);
    for (const IMNews& news : latestNews) // he may have read some while the servers were away
        if (!news.read && read.contains(news.createTime)) MarkNewsAsRead(news.createTime);
}

/// The list that he has asked for may have brought it already.
void InboxManager::Hear(const IMUserNews& news) {
    if (std::ranges::count(latestNews, news.createTime, &IMNews::createTime) == 0)
        Receive(std::vector<IMNews>{news}, true);
}

void InboxManager::Receive(const std::vector<IMNews>& news, bool areNew) {
    latestNews.insert(latestNews.end(), news.begin(), news.end());
    std::ranges::stable_sort(latestNews, std::greater(), &IMNews::createTime);
    OnReceiveIMNews.Raise();
    Notify(areNew);
    if (areNew && Device::isPlayerAway && pushState == PushNotificationState::NOTIFICAITION_ALL)
        for (const IMNews& item : news) Device::Notify(item.header, item.detail);
}
