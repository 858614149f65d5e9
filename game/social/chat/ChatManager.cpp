#include "game/social/chat/ChatManager.h"

#include "game/community/clubs/ClubManager.h"
#include "game/community/profile/Badges.h"
#include "game/core/ConfigFile.h"
#include "game/core/PlayerIds.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/RoomKeys.h"
#include "game/social/HearRecord.h"
#include "game/social/chat/ChatFilter.h"
#include "game/social/messaging/InboxManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Colors.h"
#include "platform/base/Unicode.h"
#include "platform/base/Words.h"
#include "platform/device/Account.h"
#include "platform/input/Input.h"

static const Register<ChatManager> registerChatManager;

static constexpr double TimeBetweenTries = 10; // seconds

// ---- Who speaks ----

std::string ChatManager::MyCountry() {
    const std::string country = homeCountry;
    return country == ConfigFile::defaultFlag ? "" : country;
}

std::string ChatManager::MyId() { return InThisEdition(ConfigFile::UserId()); }

std::string ChatManager::MyName() {
    const std::string name = playerName, account = Account::IsSignedIn() ? Account::Name() : "";
    return !name.empty() ? name : !account.empty() ? account : ConfigFile::UserId();
}

std::string ChatManager::Now() { return Text(ServerClock::ServerTime()); }

// ---- The connection ----

void ChatManager::OnStart() {
    NetworkLobby::OnJoinRoomCallback.Listen(*this, &ChatManager::FollowRoom);
    NetworkLobby::OnLeftRoomCallback.Listen(*this, &ChatManager::FollowRoom);
    NetworkLobby::OnDisconnectedCallback.Listen(*this, &ChatManager::FollowRoom); // from a room, perhaps
}

std::string ChatManager::RoomChannel() {
    const RoomClient& client = Rooms::Client();
    return client.RoomName().empty() ? "" : client.RoomName() + RoomKeys::ChatSecret.In(client.room.properties);
}

/// Whoever is in a room hears what is said there.
void ChatManager::FollowRoom() {
    const std::string room = RoomChannel();
    if (room != roomChannel) {
        LeaveChannel(std::exchange(roomChannel, room));
        isAnnounced = false;
        JoinChannel(room);
    }
    TellStatus();
}

void ChatManager::OnFrame() {
    const bool isSignedIn = server.IsForPlayer() && !ConfigFile::UserToken().empty();
    if (socket && !isSignedIn) { // or he visits a neighbour
        socket.reset();
        isWelcome = false;
        joined.clear();
        lastTry = -1e9;
    }
    if (Input::IsUsed()) server.isElsewhere = false;
    if (!socket && !server.isElsewhere && Time::RealNow() > lastTry + TimeBetweenTries) Connect();
}

void ChatManager::Connect() {
    if (ConfigFile::UserToken().empty() || !NetworkChecker::CheckInternetConnection()) return;
    lastTry = Time::RealNow();
    if (!server.IsForPlayer()) lines.clear();
    server.TakePlayer();
    socket = std::make_unique<WebSocket>(server.Address("/TolvaneIM/chat"));
    socket->opened = [this] { socket->Send(FrameText(ChatLogin{MyId(), ConfigFile::UserToken()})); };
    socket->received = [this](const std::string& frame) { Hear(frame); };
    socket->closed = [this](const std::string& why) {
        Debug::Log("OnDisconnected : Chat Disconnected ", why);
        server.OnEnd(why);
        isWelcome = false;
        joined.clear();
        socket.reset();
    };
}

void ChatManager::Hear(std::string_view frame) {
    HearRecord<ChatWelcome, ChatSubscribed, ChatLines, ChatPrivate, ChatStatus>(
        frame, [this](const auto& record) { Hear(record); });
}

void ChatManager::Hear(const ChatWelcome&) {
    isWelcome = true;
    wanted.insert(GlobalChannel);
    if (const std::string country = MyCountry(); !country.empty()) wanted.insert(country);
    Send(ChatSubscribe{.channels = {wanted.begin(), wanted.end()}});
    ChatFriends watched;
    for (const auto& [player, count] : watchers) watched.add.push_back(player);
    if (!watched.add.empty()) Send(watched);
    TellStatus();
}

// ---- Channels ----

void ChatManager::JoinChannel(const std::string& name) {
    if (name.empty() || !wanted.insert(name).second) return;
    Send(ChatSubscribe{.channels = {name}});
}

void ChatManager::LeaveChannel(const std::string& name) {
    if (name == GlobalChannel || name == MyCountry() || wanted.erase(name) == 0) return;
    joined.erase(name);
    lines.erase(name);
    Send(ChatUnsubscribe{{name}});
}

/// What was said there last follows, also if he has only been away for a moment.
void ChatManager::Hear(const ChatSubscribed& reply) {
    for (std::size_t i = 0; i < std::min(reply.channels.size(), reply.results.size()); ++i) {
        const std::string& channel = reply.channels[i];
        if (!reply.results[i]) wanted.erase(channel); // until he asks again, who may be let in by then
        const bool wasSentAway = !reply.results[i] && joined.erase(channel);
        if (wasSentAway && channel.starts_with(ClubChannels) && RizidClubManager::instance)
            RizidClubManager::instance->GetClubInfo();
        if (!wanted.contains(channel)) continue;
        joined.insert(channel);
        if (channel == roomChannel && !std::exchange(isAnnounced, true))
            Publish(channel, ChatCode::Line, {.Message = JoinNotice});
        OnSubscribeChannel.Raise(channel);
    }
}

void ChatManager::Hear(const ChatLines& said) {
    if (!joined.contains(said.channel)) return;
    std::deque<ChatMessage>& kept = lines[said.channel];
    std::vector<ChatMessage> added;
    for (const ChatLine& line : said.lines) {
        auto message = FromJson<ChatMessage>(line.text);
        // The service knows who really spoke.
        if (!message || message->SenderId != line.sender) continue;
        message->Message = Shortened(OneLine(message->Message), 500);
        message->SenderName = Shortened(OneLine(message->SenderName), 50);
        if (std::ranges::count(kept, *message)) continue;
        kept.push_back(*message);
        if (IsWanted(*message)) added.push_back(*message);
    }
    if (kept.size() > KeptLines) kept.erase(kept.begin(), kept.end() - KeptLines);
    if (!added.empty()) OnReceiveChatMessage.Raise(said.channel, added);
}

static bool IsBlocked(const std::string& player) {
    const FriendPtr known = InboxManager::instance ? InboxManager::instance->GetFriendById(player) : nullptr;
    return known && known->isBlocked();
}

/// Whom the player has blocked may talk to all, but not ask him for anything.
bool ChatManager::IsWanted(const ChatMessage& line) const {
    return !muted.contains(GetFirstPartId(line.SenderId)) && !(line.IsInvitation() && IsBlocked(line.SenderId));
}

bool ChatManager::MayAsk(const std::string& player) const {
    return !muted.contains(GetFirstPartId(player)) && !IsBlocked(player);
}

void ChatManager::Hear(const ChatPrivate& said) {
    if (MayAsk(said.line.sender)) OnPrivateMessage.Raise(said.line);
}

std::vector<ChatMessage> ChatManager::Lines(const std::string& channel) const {
    std::vector<ChatMessage> heard;
    const auto found = lines.find(channel);
    if (found != lines.end())
        std::ranges::copy_if(found->second, std::back_inserter(heard),
                             [&](const ChatMessage& line) { return IsWanted(line); });
    return heard;
}

// ---- Speaking ----

bool ChatManager::Publish(const std::string& channel, ChatCode code, ChatMessage message) {
    if (!isWelcome || !joined.contains(channel)) return false;
    message.SenderId = MyId();
    message.SenderName = MyName();
    message.Time = Now();
    Send(ChatPublish{channel, {.code = int(code), .text = MessageText(message)}});
    return true;
}

bool ChatManager::DoSend(const std::string& channel, const std::string& text) {
    const std::string clean = ChatFilter::Instance ? ChatFilter::Instance->ProcessText(text) : text;
    const double now = Time::RealNow();
    if (Trimmed(clean).empty()) return false;
    if (text == lastText && now < lastSent + NetworkChecker::ChatInterval) {
        Debug::Log("SPAM --- Same Msg : ", clean);
        Dialogs::ShowCustomLabelMessage(Translations::Get("You have just said that."), ColorNamed("signal"), 3);
        return false;
    }
    const std::string badge = BadgesSystem::Instance ? BadgesSystem::Instance->pinnedBadge : "";
    if (!Publish(channel, ChatCode::Line, {.Message = clean, .badge = badge})) return false;
    lastText = clean;
    lastSent = now;
    return true;
}

bool ChatManager::DoInvite(const std::string& channel, const std::string& receiverId, const std::string& receiverName) {
    Watch({receiverId});
    return Publish(channel, ChatCode::Invitation,
                   {.Type = 1,
                    .Message = "Invite",
                    .ReceiverId = receiverId,
                    .ReceiverName = receiverName,
                    .RoomName = Rooms::Client().RoomName()});
}

std::string& ChatManager::Unsent(const std::string& receiver) {
    return unsent[{ConfigFile::UserId(), ConfigFile::localServices, receiver}];
}

void ChatManager::DoMute(const std::string& player) { muted.insert(GetFirstPartId(player)); }

// ---- What others do ----

void ChatManager::TellStatus() {
    const std::string room = Rooms::Client().RoomName();
    Send(ChatStatus{.status = room.empty() ? OnlineNow : Playing, .message = room});
}

void ChatManager::Watch(const std::vector<std::string>& players) {
    ChatFriends request;
    for (const std::string& id : players)
        if (const std::string player = GetFirstPartId(id); watchers[player]++ == 0) request.add.push_back(player);
    if (!request.add.empty()) Send(request);
}

void ChatManager::StopWatching(const std::vector<std::string>& players) {
    ChatFriends request;
    for (const std::string& id : players) {
        const std::string player = GetFirstPartId(id);
        const auto found = watchers.find(player);
        if (found == watchers.end() || --found->second > 0) continue;
        watchers.erase(found);
        members.erase(player);
        request.remove.push_back(player);
    }
    if (!request.remove.empty()) Send(request);
}

void ChatManager::Hear(const ChatStatus& change) {
    members[change.user] = {change.status, change.message};
    OnMemberStatus.Raise(change.user);
}

bool ChatManager::IsKnown(const std::string& player) const { return members.contains(GetFirstPartId(player)); }

bool ChatManager::IsHere(const std::string& player) {
    return std::ranges::any_of(Rooms::Client().players, [&](const auto& other) {
        return SamePlayer(PlayerKeys::ID.In(other.second.properties), player);
    });
}

ChatManager::MemberStatus ChatManager::GetMemberStatus(const std::string& player) const {
    const auto found = members.find(GetFirstPartId(player));
    return found == members.end() ? MemberStatus() : found->second;
}
