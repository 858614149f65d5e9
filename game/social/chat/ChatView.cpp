#include "game/social/chat/ChatView.h"

#include "game/community/clubs/ClubManager.h"
#include "game/community/profile/PlayerCard.h"
#include "game/core/ConfigFile.h"
#include "game/core/PlayerIds.h"
#include "game/core/scene/IsGarage.h"
#include "game/core/text/Dates.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/chat/Groups.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/social/messaging/InboxManager.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Colors.h"
#include "platform/base/Words.h"
#include "platform/net/Rooms.h"
#include "platform/scene/Scene.h"

static const Register<ChatView> registerView;
static const Register<ChatIcon> registerIcon;

static bool IsMine(const ChatMessage& line) { return IsMe(line.SenderId); }

/// The room that an invitation leads to, once its match has begun; empty when the player can't go there, as far as the
/// lobby tells him.
static std::string RoomToJoin(const ChatMessage& invitation) {
    if (!invitation.IsInvitation() || IsMine(invitation) || Rooms::AreWeInside()) return "";
    const ChatManager::MemberStatus host = ChatManager::Instance->GetMemberStatus(invitation.SenderId);
    const std::string name = host.IsThere() ? host.Room() : invitation.RoomName;
    const RoomListing* const room = NetworkLobby::LobbyRooms.Find(name);
    // Who wants to be invisible is found in a room that he leads.
    const bool isHis = host.IsThere() || (room && RoomKeys::PlayerName.In(room->properties) == invitation.SenderName);
    const bool isOpen = room ? RoomKeys::GameIsPlaying.In(room->properties) && OpenRooms::ObstacleTo(*room).empty()
                             : Rooms::Client().State() != RoomState::InLobby;
    return isHis && isOpen ? name : "";
}

// ---- The list ----

void ChatView::Describe(Description<ChatView>& view) {
    using V = ChatView;
    view.Fields<&V::list, &V::empty>();
    view.Messages<&V::_DoReportOK, &V::_DoMuteOK, &V::_DoMuteFriendOK, &V::_DoInviteOK, &V::_DoAddFriendOK,
                  &V::_DoJoinOK, &V::OnOK>();
}

void ChatView::OnCreate() {
    list->fill = [this](Object& row, int entry) { return ShowLine(row, entry); };
}

void ChatView::OnEnable() {
    ChatManager::OnReceiveChatMessage.ListenWhileRunning(*this, &ChatView::OnLines);
    ChatManager::OnMemberStatus.ListenWhileRunning(*this, &ChatView::Refresh);
    NetworkLobby::OnRoomListCallback.ListenWhileRunning(*this, &ChatView::Refresh);
    InboxManager::OnReceiveIMFriends.ListenWhileRunning(*this, &ChatView::Refresh); // who was asked isn't asked again
    Rooms::playerLeft.ListenWhileRunning(*this, &ChatView::Refresh);                // who may be invited again
}

void ChatView::OnDisable() {
    if (ChatManager::Instance) ChatManager::Instance->StopWatching(hosts);
    hosts.clear();
}

void ChatView::LoadChat(const std::string& newChannel) {
    channel = newChannel;
    lines.clear();
    Add(ChatManager::Instance->Lines(channel));
    list->Show(int(lines.size()));
}

/// Who comes into the player's room is seen in whatever channel he reads.
void ChatView::OnLines(std::string from, std::vector<ChatMessage> added) {
    if (from != channel) {
        if (from != ChatManager::RoomChannel()) return;
        std::erase_if(added, [](const ChatMessage& line) { return line.Message != JoinNotice; });
    }
    Add(added);
}

/// An invitation is for the two players whom it names, and nobody has to read that he has come in himself.
void ChatView::Add(const std::vector<ChatMessage>& added) {
    for (const ChatMessage& line : added) {
        const bool isMine = IsMine(line);
        if (!line.ReceiverId.empty() && !isMine && !IsMe(line.ReceiverId)) continue;
        if (isMine && line.Message == JoinNotice) continue;
        lines.push_back(line);
        if (!line.IsInvitation() || isMine || std::ranges::count(hosts, line.SenderId)) continue;
        if (hosts.empty() && IsGarage(Scene::Name()) && !Rooms::AreWeInside()) StartRoutine(NetworkLobby::WatchRooms());
        hosts.push_back(line.SenderId);
        ChatManager::Instance->Watch({line.SenderId});
    }
    isNew = true;
}

/// However many have come, they are laid out once a frame; how long ago they came changes by itself.
void ChatView::OnFrame() {
    constexpr double EachTime = 30; // seconds
    if (!isNew && Time::RealNow() < shown + EachTime) return;
    isNew = false;
    shown = Time::RealNow();
    list->Extend(int(lines.size()));
    if (empty) empty->SetActive(lines.empty() && ChatManager::Instance->IsIn(channel)); // else nobody knows
}

float ChatView::ShowLine(Object& row, int entry) {
    constexpr std::int64_t Pause = 5 * 60'000;
    if (entry >= int(lines.size())) return 1;
    const ChatMessage& line = lines[std::size_t(entry)];
    const auto belongsTo = [&](int other) {
        if (other < 0 || other >= int(lines.size())) return false;
        const ChatMessage& beside = lines[std::size_t(other)];
        return beside.SenderId == line.SenderId &&
               std::abs(beside.TimeInMilliseconds() - line.TimeInMilliseconds()) < Pause;
    };
    return row.Get<ChatIcon>()->Show(
        line, {!belongsTo(entry - 1), !belongsTo(entry + 1), list->window->Box().Size().x, action});
}

// ---- What the player does about a line ----

void ChatView::Ask(const ChatMessage& line) {
    asked = line;
    const FriendPtr known = InboxManager::instance->GetFriendById(line.SenderId);
    switch (action) {
    case ChatAction::Mute:
        if (known && known->isFriend()) Dialogs::ShowMuteFriendMessage(&object, line.SenderName);
        else Dialogs::ShowMuteMessage(&object, line.SenderName);
        break;
    case ChatAction::Invite: Dialogs::ShowInviteMessage(&object, line.SenderName); break;
    case ChatAction::Friend: Dialogs::ShowAddFriendMessage(&object, line.SenderName); break;
    case ChatAction::Group: object.SendUp("AskIntoGroup", line.SenderId); break;
    case ChatAction::Report: Dialogs::ShowReportMessage(&object); break;
    case ChatAction::Message:
        if (known && known->isBlocked()) Dialogs::ShowUserIsBlockedMessage(&object, line.SenderName);
        else Dialogs::ShowPrivateMessage(&object, "", line.SenderName);
    }
}

void ChatView::OnOK(std::string text) {
    const bool isEmpty = Trimmed(text).empty();
    if (isEmpty || InboxManager::instance->SendIMessage(asked.SenderId, asked.SenderName, text)) return;
    Dialogs::ShowPrivateMessage(&object, text, asked.SenderName); // so that he needn't write it again
    Dialogs::ShowPMError();
}

void ChatView::_DoMuteOK() {
    ChatManager::Instance->DoMute(asked.SenderId);
    LoadChat(channel);
}

void ChatView::_DoMuteFriendOK() {
    InboxManager::instance->MuteFriend(asked.SenderId, true);
    _DoMuteOK();
}

/// He reads it in the channel, and is asked in his garage.
void ChatView::_DoInviteOK() {
    ChatManager& chat = *ChatManager::Instance;
    if (!chat.DoInvite(channel, asked.SenderId, asked.SenderName))
        return void(Dialogs::ShowServerNotRespondingTryLater());
    chat.SendPrivate(asked.SenderId, ChatCode::Challenge, InviteMessage{.ServerName = Rooms::Client().RoomName()});
}

/// He is one among the friends in the inbox as soon as he has agreed.
void ChatView::_DoAddFriendOK() {
    if (!InboxManager::instance->IsAlive()) return void(Dialogs::ShowServerNotRespondingTryLater());
    InboxManager::instance->AddFriend(asked.SenderId);
    ChatManager& chat = *ChatManager::Instance;
    const std::string text = ChatManager::MyName() + " wants to add you as friend";
    chat.SendPrivate(asked.SenderId, ChatCode::FriendRequest, InviteMessage{.Type = 2, .Message = text});
}

/// With what was said around it, so that a moderator can judge.
void ChatView::_DoReportOK() {
    std::string talk;
    for (const ChatMessage& said : lines) talk += Text(said.SenderName, ": ", said.Message, '\n');
    constexpr std::size_t longest = 4000;
    if (talk.size() > longest) talk.erase(0, talk.size() - longest);
    RizidClubManager::instance->Report(ReportType::REPORT_CHAT_CONTENT, asked.SenderId, talk, asked.Message);
}

void ChatView::AskToJoin(const ChatMessage& invitation) {
    asked = invitation;
    Dialogs::ShowJoinMessage(&object, asked.SenderName);
}

void ChatView::_DoJoinOK() {
    const std::string room = RoomToJoin(asked);
    if (room.empty()) Dialogs::CannotFindRoom();
    else RoomJoiner::Join(room);
}

// ---- A line ----

void ChatIcon::Describe(Description<ChatIcon>& row) {
    using I = ChatIcon;
    row.Fields<&I::bubble, &I::face, &I::messageName, &I::badge, &I::button, &I::join, &I::icon>();
    row.Messages<&I::OnViewProfile, &I::OnAction, &I::DoJoin>();
}

/// He is in this room, or a friend, or was asked to be one.
static bool NeedsNoAsking(const std::string& player, ChatAction action) {
    if (action == ChatAction::Invite) return ChatManager::IsHere(player);
    const FriendPtr known = InboxManager::instance->GetFriendById(player);
    return action == ChatAction::Friend && known && !known->canSendFriendRequest();
}

constexpr float besideFace = 46, nameHeight = 22, gap = 8; // screen units

float ChatIcon::Show(const ChatMessage& newLine, const Looks& looks) {
    line = newLine;
    const bool isMine = IsMine(line), showsName = looks.isFirst && !isMine, canJoin = !RoomToJoin(line).empty();
    const std::int64_t time = line.TimeInMilliseconds();
    const IMMessage message{.userID = isMine ? ConfigFile::UserId() : line.SenderId,
                            .message = TextOf(line, canJoin, Rooms::AreWeInside())};
    const std::string when = looks.isLast && time > 0 ? AgeText(ServerClock::ServerTime() - time) : "";
    const float height = bubble->Show(message, when, looks.room * 0.8f - besideFace);
    bubble->bubble->offset.x = bubble->time->object.Get<UIArea>()->offset.x = isMine ? 0 : besideFace;
    if (line.IsInvitation() && !isMine) bubble->ground->color = ColorNamed("kerb");
    ShowName(showsName, height);
    ShowButtons(looks, canJoin);
    return height + (showsName ? nameHeight : 0);
}

/// With his face, above the first of his lines.
void ChatIcon::ShowName(bool isSeen, float height) {
    face->object.SetActive(isSeen);
    messageName->object.SetActive(isSeen);
    badge->object.SetActive(isSeen && !line.badge.empty());
    if (!isSeen) return;
    const float middle = height + nameHeight / 2 - gap;
    face->Show(line.SenderId, line.SenderName);
    face->object.Get<UIArea>()->offset.y = middle + nameHeight / 2;
    messageName->text = line.SenderName;
    messageName->object.Get<UIArea>()->offset.y = middle;
    badge->SetFile(line.badge);
    badge->object.Get<UIArea>()->offset = {EndOf(*messageName) + 16, middle};
}

/// Beside the bubble: the way to who invites the player, or what he can do about who said it.
void ChatIcon::ShowButtons(const Looks& looks, bool canJoin) {
    constexpr const char* icons[] = {"envelope-simple", "car-profile", "user-plus", "plus", "speaker-x", "flag"};
    const UIArea& said = *bubble->bubble;
    join->offset = button->offset = {said.offset.x + said.size.x + gap, said.offset.y + said.size.y / 2};
    join->object.SetActive(canJoin);
    // One for each player does, but what he is reported for counts.
    const bool isWanted = looks.isLast || looks.action == ChatAction::Report;
    button->object.SetActive(isWanted && !canJoin && !IsMine(line) && !NeedsNoAsking(line.SenderId, looks.action));
    icon->picture = Text("icons/", icons[int(looks.action)]);
}

void ChatIcon::OnViewProfile() {
    const bool isInInbox = InboxUIHandler::isVisible() && !InboxUIHandler::IsOverGame();
    if (isInInbox) UserInfo::Open(line.SenderId, line.SenderName);
}
