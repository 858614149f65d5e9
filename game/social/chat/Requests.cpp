#include "game/social/chat/Requests.h"

#include "game/core/ConfigFile.h"
#include "game/core/PlayerIds.h"
#include "game/core/scene/IsGarage.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/social/messaging/InboxManager.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/menus/GarageTutorial.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Unicode.h"
#include "platform/net/Rooms.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIInput.h"

static const Register<PlayerRequests> registerRequests;

struct PlayerRequests::Kind {
    ChatCode code;
    const char* dialog;
    std::string (*about)(const InviteMessage& request); // empty: he asks for nothing that there is
    bool (*isWanted)(const InviteMessage& request);     // he doesn't have it already
    void (*answer)(const InviteMessage& request, bool accepts);
    void (*hear)(const InviteMessage& answer) = nullptr; // what somebody else has answered
};

static bool IsFriend(const InviteMessage& message) {
    const FriendPtr known = InboxManager::instance->GetFriendById(message.SenderId);
    return known && known->isFriend();
}

/// In the inbox, which he can open during a drive.
static bool IsRefused(const InviteMessage& request) {
    const FriendPtr known = InboxManager::instance->GetFriendById(request.SenderId);
    return known && known->status == IMFriendStates::STATUS_RECEIVE_DENIED;
}

/// The inbox holds the same request, but perhaps it hasn't come yet.
static void AnswerFriend(const InviteMessage& request, bool accepts) {
    if (!accepts) return; // it waits in the inbox
    const FriendPtr known = InboxManager::instance->GetFriendById(request.SenderId);
    if (known && known->isFriendRequestReceived()) InboxManager::instance->AcceptFriendRequest(request.SenderId);
    else InboxManager::instance->AddFriend(request.SenderId);
    // Earlier games tell who has asked by this; later ones hear it from the inbox, however it was accepted.
    ChatManager::Instance->SendPrivate(
        request.SenderId, ChatCode::FriendRequest,
        InviteMessage{.Type = 2, .Message = ChatManager::MyName() + " accepted your friend request", .Accept = true});
}

/// Its id begins with its founder's. Else it could be a channel that many hear, and he would think that he talks among
/// friends there.
static bool IsNewGroup(const InviteMessage& request) {
    const Group& group = request.Group;
    return group.GroupId.starts_with(group.Owner + '_') && !ChatManager::Instance->WantsToBeIn(group.GroupId);
}

const PlayerRequests::Kind PlayerRequests::kinds[] = {
    {ChatCode::GroupInvitation, "JoinGroup", [](const InviteMessage& request) { return request.Group.GroupId; },
     IsNewGroup,
     [](const InviteMessage& request, bool accepts) { GroupsManager::Instance->Answer(request.Group, accepts); },
     [](const InviteMessage& answer) { GroupsManager::Instance->Hear(answer); }},
    {ChatCode::FriendRequest, "FriendRequest", [](const InviteMessage&) { return std::string("friend"); },
     [](const InviteMessage& request) { return !IsFriend(request) && !IsRefused(request); }, AnswerFriend},
    {ChatCode::Challenge, "Invitation", [](const InviteMessage& request) { return request.ServerName; },
     [](const InviteMessage& request) {
         return request.ServerName != Rooms::Client().RoomName() && !ChatManager::IsHere(request.SenderId);
     },
     [](const InviteMessage& request, bool accepts) {
         if (accepts) RoomJoiner::Join(request.ServerName);
     }},
};

void PlayerRequests::OnStart() { ChatManager::OnPrivateMessage.Listen(*this, &PlayerRequests::OnPrivate); }

void PlayerRequests::OnPrivate(ChatLine line) {
    const auto kind = std::ranges::find(kinds, ChatCode(line.code), &Kind::code);
    auto message = FromJson<InviteMessage>(line.text);
    if (kind == std::end(kinds) || !message || message->SenderId != line.sender) return;
    message->SenderName = Shortened(OneLine(message->SenderName), 50);
    message->Group.GroupName = Shortened(OneLine(message->Group.GroupName), 50);
    if (message->Accept || message->Reject) {
        if (kind->hear) kind->hear(*message);
        return;
    }
    constexpr int most = 5, mostOfStranger = 3; // who could make up rooms and groups without end
    const std::string about = kind->about(*message);
    if (about.empty() || requests.size() == most || !kind->isWanted(*message)) return;
    const std::string sender = GetFirstPartId(line.sender); // he may have many games
    const auto before = std::ranges::count(asked, sender, &std::pair<std::string, std::string>::first);
    if (before >= mostOfStranger && !IsFriend(*message)) return;
    if (asked.insert({sender, about}).second) requests.push_back({&*kind, *message});
}

static bool Drives() { return !IsGarage(Scene::Name()) || ProgressLoadingLevel::IsOnItsWay(); }

static bool Writes() {
    const UIInput* const line = UICamera::Selected() ? UICamera::Selected()->Get<UIInput>() : nullptr;
    return line && !line->text.empty();
}

/// Nobody is asked while he drives or writes, or while he answers something else. Who has the chat open waits for it, and
/// what the garage tells a new player can wait.
static bool IsFree() {
    const auto isInFront = [](const Component* window) { return window && GuiManager::IsInFront(window->object); };
    return !Drives() && !Writes() &&
           (!GuiManager::IsOpen() || isInFront(InboxUIHandler::instance.Get()) ||
            isInFront(Object::FindFirst<ShowTutorial>()));
}

void PlayerRequests::OnFrame() {
    if (const std::string now = ConfigFile::UserId(); std::exchange(user, now) != now) {
        requests.clear();
        asked.clear();
        isAsking = false;
    }
    const bool wasInterrupted = Drives() || Dialogs::lastMsg;      // a match has begun, or something else is asked
    if (isAsking && !question && wasInterrupted) isAsking = false; // he is asked again after it
    if (isAsking && !question) Answer(false);                      // he has closed it
    if (requests.empty()) return;
    const auto& [kind, message] = requests.front();
    if (!kind->isWanted(message) || !ChatManager::Instance->MayAsk(message.SenderId)) {
        // He has got it meanwhile, perhaps because he asked for the same, or wants to hear nothing of him.
        if (std::exchange(isAsking, false)) question->Destroy();
        return void(TakeFirst(true));
    }
    if (isAsking || !IsFree()) return;
    const std::string& group = message.Group.GroupName;
    const std::string about = group.empty() ? message.SenderName : group + " · " + message.SenderName;
    question = Dialogs::Interrupt(Dialogs::Show(kind->dialog, &object, {.name = about}, "OnAccepted"));
    isAsking = true;
}

void PlayerRequests::Answer(bool accepts) {
    isAsking = false;
    if (requests.empty()) return;
    const Request request = TakeFirst(accepts);
    request.kind->answer(request.message, accepts);
}

/// Who has left the group or the room again may be asked into it once more.
PlayerRequests::Request PlayerRequests::TakeFirst(bool mayComeAgain) {
    const Request request = requests.front();
    requests.erase(requests.begin());
    if (mayComeAgain) asked.erase({GetFirstPartId(request.message.SenderId), request.kind->about(request.message)});
    return request;
}
