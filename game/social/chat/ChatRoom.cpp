#include "game/social/chat/ChatRoom.h"

#include "game/community/clubs/ClubManager.h"
#include "game/core/PlayerIds.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/ServerClock.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/chat/Groups.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/social/inbox/NotificationCounters.h"
#include "game/social/messaging/InboxManager.h"
#include "game/social/messaging/PlayerConfig.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Colors.h"
#include "platform/base/Words.h"
#include "platform/net/Rooms.h"
#include "platform/ui/UICamera.h"

static const Register<ChatRoom> registerRoom;
static const Register<OpenBigChat> registerOpenBigChat;
static const Register<InvitationNotice> registerNotice;

// Whoever uses a button for the first time is told how.
static constexpr Stored<int, EncryptedPlayerPrefs> knowsMute{"mute_friends_is_used"},
    knowsInvite{"invite_friends_is_used"};

void ChatRoom::Describe(Description<ChatRoom>& page) {
    using R = ChatRoom;
    page.Fields<&R::roomType, &R::chatView, &R::view, &R::userInput, &R::sendButton, &R::currentChatLabel,
                &R::notConnectedLabel, &R::flag, &R::globalButton, &R::localButton, &R::clubButton, &R::gameButton,
                &R::pmBtn, &R::muteBtn, &R::inviteButton, &R::friendBtn, &R::groupBtn, &R::reportBtn, &R::groups,
                &R::groupsButton>();
    page.Messages<&R::DoSend, &R::OnGlobal, &R::OnLocal, &R::OnClub, &R::OnGame, &R::ShowPM, &R::ShowMute,
                  &R::ShowInvite, &R::ShowReport, &R::ShowFriend, &R::ShowGroup, &R::OnGroups, &R::AskIntoGroup>();
}

void ChatRoom::OnEnable() {
    ChatManager::OnSubscribeChannel.ListenWhileRunning(*this, &ChatRoom::OnSubscribed);
    flag->SetFile(FlagOf(ChatManager::MyCountry()));
    groups->object.SetActive(false);
    ShowPM();
    userInput->SetText("");
    ChatManager& chat = *ChatManager::Instance;
    const bool goesOn = chat.WantsToBeIn(selectedChannelName) && !chat.Unsent(selectedChannelName).empty();
    if (goesOn) Show(roomType, selectedChannelName, currentChatLabel->text);
    else Open(Rooms::AreWeInside() ? RoomType::Game : RoomType::Global);
}

void ChatRoom::OnDisable() {
    if (ChatManager::Instance) ChatManager::Instance->Unsent(selectedChannelName) = userInput->text;
}

// ---- The channel ----

void ChatRoom::Open(RoomType type) {
    const auto club = RizidClubManager::instance->joinedClub;
    if (type == RoomType::Club && !(club && club->club_info.active)) {
        Dialogs::ShowYouAreNotInClubMessage();
        return;
    }
    switch (type) {
    case RoomType::Club: return Show(type, Text(ClubChannels, club->club_info.name), club->club_info.name);
    case RoomType::Local: return Show(type, ChatManager::MyCountry());
    case RoomType::Game: return Show(type, ChatManager::RoomChannel());
    default: return Show(type, ChatManager::GlobalChannel);
    }
}

/// In the player's language, which may have changed while the page was closed. Clubs and groups have names of their own.
static std::string TitleOf(ChatRoom::RoomType type, const std::string& ownName) {
    switch (type) {
    case ChatRoom::RoomType::Global: return Translations::Get("Global Chat Room");
    case ChatRoom::RoomType::Local: return Translations::Get("Country Chat Room");
    case ChatRoom::RoomType::Game: return Translations::Get("Game Chat Room");
    default: return ownName;
    }
}

void ChatRoom::Show(RoomType type, const std::string& channel, const std::string& ownName) {
    roomType = type;
    selectedChannelName = channel;
    currentChatLabel->text = TitleOf(type, ownName);
    ChatManager::Instance->JoinChannel(channel);
    const Ref<Object>* const buttons[] = {&globalButton, &clubButton, &localButton, &gameButton, &groupsButton};
    for (int i = 0; i < int(std::size(buttons)); ++i) UIPlate::ShowChosen(**buttons[i], i == int(type));
    chatView->LoadChat(channel);
    if (userInput->text.empty()) userInput->SetText(std::exchange(ChatManager::Instance->Unsent(channel), ""));
    BeginLine();
}

void ChatRoom::BeginLine() { UICamera::Select(&userInput->object); }

void ChatRoom::OpenGroup(const std::string& id) {
    const auto& known = GroupsManager::Instance->MyGroups();
    if (const auto group = known.find(id); group != known.end()) Show(RoomType::Group, id, group->second.GroupName);
}

void ChatRoom::LeaveGroup() {
    GroupsManager::Instance->Leave(selectedChannelName);
    userInput->SetText(""); // it was meant for those there
    OnGlobal();
}

/// What was said there before follows.
void ChatRoom::OnSubscribed(std::string channel) {
    if (channel == selectedChannelName) chatView->LoadChat(channel);
}

void ChatRoom::OnFrame() {
    const bool isInRoom = Rooms::AreWeInside(), isConnected = ChatManager::Instance->IsIn(selectedChannelName);
    const bool hasLeftClub = roomType == RoomType::Club && !RizidClubManager::instance->joinedClub;
    if (hasLeftClub || (roomType == RoomType::Game && !isInRoom)) {
        userInput->SetText(""); // it was meant for those there
        Open(RoomType::Global);
    }
    localButton->SetActive(!ChatManager::MyCountry().empty());
    gameButton->SetActive(isInRoom);
    inviteButton->SetActive(isInRoom);
    groupBtn->SetActive(!GroupsManager::Instance->MyGroups().empty());
    if (!isInRoom && chatView->action == ChatAction::Invite) ShowPM();
    notConnectedLabel->SetActive(!isConnected);
    sendButton->isEnabled = isConnected;
    view->FollowPageKeys();
}

void ChatRoom::DoSend() {
    if (PlayerConfig::isBanned) return void(PlayerConfig::TellWhy());
    std::string text(Trimmed(userInput->text));
    std::ranges::replace(text, '\n', ' ');
    if (ChatManager::Instance->DoSend(selectedChannelName, text)) {
        userInput->SetText("");
        chatView->list->GoToEnd(); // where it will stand
    }
    BeginLine();
}

// ---- What the buttons beside the lines do ----

void ChatRoom::Choose(ChatAction action) {
    chatView->action = action;
    chatView->Refresh();
    const Ref<Object>* const buttons[] = {&pmBtn, &inviteButton, &friendBtn, &groupBtn, &muteBtn, &reportBtn};
    for (int i = 0; i < int(std::size(buttons)); ++i) UIPlate::ShowChosen(**buttons[i], i == int(action));
    if (Object* const line = UICamera::LeftLine()) UICamera::Select(line); // he goes on with it, also by a blank
}

void ChatRoom::ShowMute() {
    Choose(ChatAction::Mute);
    if (knowsMute == 0) Dialogs::ShowHowToUseMute();
    knowsMute = 1;
}

void ChatRoom::ShowInvite() {
    if (!Rooms::AreWeInside()) return;
    Choose(ChatAction::Invite);
    if (knowsInvite == 0) Dialogs::ShowHowToUseInvite();
    knowsInvite = 1;
}

// ---- From a drive or a room ----

void OpenBigChat::OnClick() {
    InboxUIHandler::Show();
    if (!InboxUIHandler::isVisible() || InboxManager::instance->totalUnreadMsgsCount() > 0) return;
    InboxUIHandler::instance->globalChatButton->OnClick(); // news can wait
    ChatRoom* const chat = Object::FindFirst<ChatRoom>();
    chat->OnGlobal();
    chat->ShowInvite();
}

// ---- The notice ----

void InvitationNotice::OnCreate() { ChatManager::OnReceiveChatMessage.Listen(*this, &InvitationNotice::OnLines); }

/// Who comes into a channel hears older ones, too.
void InvitationNotice::OnLines(std::string, std::vector<ChatMessage> added) {
    if (Object::FindFirst<ChatRoom>()) return; // he reads it there
    constexpr std::int64_t isNew = 60'000;     // milliseconds
    MessageNotice* const drive = object.Get<MessageNotice>();
    for (const ChatMessage& line : added) {
        const bool isForMe = line.IsInvitation() && IsMe(line.ReceiverId);
        const bool isThere = Rooms::AreWeInside() && line.RoomName == Rooms::Client().RoomName();
        if (!isForMe || isThere || ServerClock::ServerTime() - line.TimeInMilliseconds() > isNew) continue;
        if (drive) drive->Show(TextOf(line, true, true)); // he is asked when he comes home
        else Dialogs::ShowCustomLabelMessage(TextOf(line, true), ColorNamed("lagoon"), 6);
        if (!drive || object.IsActive()) NotificationSound::Play(); // not in a pause or a replay
    }
}
