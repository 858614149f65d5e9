#include "game/social/chat/ChatRoom.h"

#include "game/community/clubs/ClubManager.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/Translations.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/messaging/InboxManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Words.h"
#include "platform/input/Input.h"
#include "platform/net/Rooms.h"
#include "platform/ui/UICamera.h"

static const Register<ChatRoom> registerRoom;
static const Register<ChatWindow> registerWindow;
static const Register<OpenBigChat> registerOpenBigChat;

// Whoever uses a button for the first time is told how.
static constexpr Stored<int, EncryptedPlayerPrefs> knowsMute{"mute_friends_is_used"},
    knowsInvite{"invite_friends_is_used"};

void ChatRoom::Describe(Description<ChatRoom>& page) {
    using R = ChatRoom;
    page.Fields<&R::roomType, &R::chatView, &R::view, &R::userInput, &R::sendButton, &R::currentChatLabel,
                &R::notConnectedLabel, &R::flag, &R::globalButton, &R::localButton, &R::clubButton, &R::gameButton,
                &R::pmBtn, &R::muteBtn, &R::inviteButton, &R::reportBtn>();
    page.Messages<&R::DoSend, &R::OnGlobal, &R::OnLocal, &R::OnClub, &R::OnGame, &R::ShowPM, &R::ShowMute,
                  &R::ShowInvite, &R::ShowReport>();
}

void ChatRoom::OnEnable() {
    ChatManager::OnSubscribeChannel.Listen(*this, &ChatRoom::OnSubscribed);
    userInput->hint = Translations::Get("Write a message");
    userInput->SetText("");
    flag->SetFile(FlagOf(ChatManager::MyCountry()));
    ShowPM();
    Open(Rooms::AreWeInside() ? RoomType::Game : RoomType::Global);
    UICamera::Select(&userInput->object);
}

void ChatRoom::OnDisable() { ChatManager::OnSubscribeChannel.StopListening(*this); }

// ---- The channel ----

void ChatRoom::Open(RoomType type) {
    const auto club = RizidClubManager::instance->joinedClub;
    if (type == RoomType::Club && !(club && club->club_info.active)) {
        Dialogs::ShowYouAreNotInClubMessage();
        return;
    }
    roomType = type;
    ChatManager& chat = *ChatManager::Instance;
    switch (type) {
    case RoomType::Global: selectedChannelName = ChatManager::GlobalChannel; break;
    case RoomType::Local: selectedChannelName = ChatManager::MyCountry(); break;
    case RoomType::Club: selectedChannelName = club->club_info.name; break;
    case RoomType::Game: selectedChannelName = Rooms::Client().RoomName(); break;
    }
    chat.JoinChannel(selectedChannelName);
    constexpr const char* names[] = {"Global Chat Room", "", "Country Chat Room", "Game Chat Room"};
    currentChatLabel->text = type == RoomType::Club ? selectedChannelName : Translations::Get(names[int(type)]);
    const Ref<Object>* const buttons[] = {&globalButton, &clubButton, &localButton, &gameButton};
    for (int i = 0; i < 4; ++i) UIPlate::ShowChosen(**buttons[i], i == int(type));
    chatView->LoadChat(selectedChannelName);
}

/// What was said there before follows.
void ChatRoom::OnSubscribed(std::string channel) {
    if (channel == selectedChannelName) chatView->LoadChat(channel);
}

void ChatRoom::OnFrame() {
    const bool isInRoom = Rooms::AreWeInside(), isConnected = ChatManager::Instance->IsIn(selectedChannelName);
    if (roomType == RoomType::Game && !isInRoom) Open(RoomType::Global);
    localButton->SetActive(!ChatManager::MyCountry().empty());
    gameButton->SetActive(isInRoom);
    inviteButton->SetActive(isInRoom);
    if (!isInRoom && chatView->action == ChatAction::Invite) ShowPM();
    notConnectedLabel->SetActive(!isConnected);
    sendButton->isEnabled = isConnected;
    constexpr float page = 5; // notches
    if (Input::Take(Key::PageUp)) view->OnScroll(page);
    if (Input::Take(Key::PageDown)) view->OnScroll(-page);
}

void ChatRoom::DoSend() {
    std::string text(Trimmed(userInput->text));
    std::ranges::replace(text, '\n', ' ');
    if (ChatManager::Instance->DoSend(selectedChannelName, text)) userInput->SetText("");
    UICamera::Select(&userInput->object);
}

// ---- What the buttons beside the lines do ----

void ChatRoom::Choose(ChatAction action) {
    chatView->action = action;
    chatView->Refresh();
    const Ref<Object>* const buttons[] = {&pmBtn, &muteBtn, &inviteButton, &reportBtn};
    for (int i = 0; i < 4; ++i) UIPlate::ShowChosen(**buttons[i], i == int(action));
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

// ---- The window ----

void ChatWindow::Open() {
    if (!InboxManager::authenticated()) NetworkChecker::Instance->AskSignIn();
    else if (PlayerConfig::isBanned)
        Dialogs::ShowBanMessage(nullptr, PlayerConfig::message, PlayerConfig::timeLeft(), PlayerConfig::banType);
    else if (Object* const window = Object::Spawn("chat/Window")) {
        window->GetInChildren<ChatRoom>()->OnGlobal();
        window->GetInChildren<ChatRoom>()->ShowInvite();
    }
}
