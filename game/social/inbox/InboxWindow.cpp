/*
 * Opens the inbox, picks its first tab and shows a conversation or a news item beside the lists.
 * Show is the way in: it passes its checks, connects, spawns the window if there is none, and lets
 * Refresh press a tab. OpenChat and OpenNews both call Reset first, so the two are never open
 * together. Each change sends Update down the window, at which the list pages fill their rows
 * again and mark the open one.
 */
#include "game/social/inbox/InboxWindow.h"

#include "game/core/scene/IsGarage.h"
#include "game/session/GameSession.h"
#include "game/social/chat/ChatRoom.h"
#include "game/social/inbox/Conversation.h"
#include "game/social/inbox/FriendRow.h"
#include "game/social/inbox/NewsPages.h"
#include "game/social/messaging/InboxManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/startup/PlayerName.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/widgets/RecycledList.h"
#include "platform/net/Rooms.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIControls.h"

static const Register<InboxUIHandler> registerWindow;
static const Register<InboxButton> registerButton;

void InboxUIHandler::Describe(Description<InboxUIHandler>& window) {
    using W = InboxUIHandler;
    window.Fields<&W::inboxButton, &W::friendsReqButton, &W::newsButton, &W::globalChatButton, &W::chatRoom,
                  &W::newsDetails, &W::ground, &W::hint>();
    window.Messages<&W::OnTabSelect, &W::OnClose>();
}

// Either is enough: a room counts even while the scene is still the garage, and so does any scene
// that isn't one.
bool InboxUIHandler::IsOverGame() { return Rooms::AreWeInside() || !IsGarage(Scene::Name()); }

void InboxUIHandler::Show() {
    if (GameSession::instance) GameSession::instance->WaitForPlayer(); // he loses no time while he reads
    // Each of these checks returns before ConnectSocket, so a banned player, for one, isn't
    // connected from here.
    if (!NetworkChecker::CanAsk()) return NetworkChecker::Instance->AskSignIn();
    if (PlayerConfig::isBanned) return void(PlayerConfig::TellWhy());
    if (EnterNameChecker::AsksBefore(Show)) return;
    InboxManager::instance->ConnectSocket();
    // Opened from the garage, a window that still exists keeps the tab chosen last. Opened over a
    // game, or called while visible, it forgets that tab, and Refresh decides by what is unread.
    if (!isVisible() && !IsOverGame()) GuiManager::ClearGui();
    else if (instance) instance->lastTabSelected = nullptr;
    if (!instance) Object::Spawn("inbox/Inbox");
    // OnCreate sets the instance during the spawn, so it is still null here if no window came of
    // it.
    if (!instance) return;
    instance->ground->SetActive(IsOverGame());
    instance->object.SetActive(true);
    UICamera::Select(nullptr); // keys begin in the list
    instance->Refresh();
}

/// Where something waits for the player, unless he has chosen.
void InboxUIHandler::Refresh() {
    const InboxManager& inbox = *InboxManager::instance;
    const Ref<Tab>& usual = globalChatButton ? globalChatButton : inboxButton;
    // The first match wins: with no unread messages, 3 requests and 2 unread news, the requests
    // open. With nothing waiting it is the global chat, or the messages where that button is
    // missing.
    const Ref<Tab>& tab = lastTabSelected                ? lastTabSelected
                          : inbox.totalUnreadMsgsCount() ? inboxButton
                          : inbox.totalRequestsCount()   ? friendsReqButton
                          : inbox.totalUnreadNewsCount() ? newsButton
                                                         : usual;
    Reset();
    tab->OnClick();
    if (ChatRoom* const chat = object.GetInChildren<ChatRoom>(Object::Include::OnlyActive)) chat->BeginLine();
}

void InboxUIHandler::OnTabSelect() {
    lastTabSelected = UIControl::Sender()->object.Get<Tab>();
    Reset();
    ChatRoom* const chat = object.GetInChildren<ChatRoom>(Object::Include::OnlyActive);
    if (chat && lastTabSelected == globalChatButton) chat->BeginLine(); // it was open already
}

// ---- Beside the lists ----

void InboxUIHandler::OpenChat(const FriendPtr& other) {
    Reset();
    // StepBack returns the keys to this row.
    chosenRow = UICamera::Selected();
    chatRoom->SetActive(true);
    chatRoom->Get<InboxChatRoom>()->LoadChat(other);
    object.SendDown("Update"); // his row is white
}

void InboxUIHandler::OpenNews(const std::string& createTime) {
    Reset();
    newsDetails->SetActive(true);
    newsDetails->Get<NewsDetails>()->Setup(createTime);
    InboxManager::instance->MarkNewsAsRead(createTime);
    object.SendDown("Update");
}

void InboxUIHandler::Reset() {
    chatRoom->SetActive(false);
    newsDetails->SetActive(false);
    object.SendDown("Update");
}

/// In an empty list there is nothing to choose.
void InboxUIHandler::OnFrame() {
    const BetterList* const list = object.GetInChildren<BetterList>(Object::Include::OnlyActive);
    hint->SetEnabled(list && list->count > 0);
}

// Each call takes away one layer: first the conversation's menu, then the conversation or the news
// item, and at last the window.
void InboxUIHandler::StepBack() {
    InboxChatRoom& chat = *chatRoom->Get<InboxChatRoom>();
    if (chatRoom->IsActive() && chat.CloseMenu()) return;
    if (!chatRoom->IsActive() && !newsDetails->IsActive()) return OnClose();
    // This has to come before Reset, which closes the conversation whose player is looked for.
    for (InboxItem* const row : object.GetAllInChildren<InboxItem>(Object::Include::OnlyActive))
        if (row->who->friendID == chat.currentChatUserId()) chosenRow = row->object; // wherever it stands by now
    Reset();
    // The row may be gone or hidden by now, for instance if its player has left the list.
    if (chosenRow && chosenRow->IsActive()) UICamera::Select(chosenRow.Get()); // keys go on to the next one
}

void InboxUIHandler::OnDisable() {
    InFront::OnDisable();
    if (chatRoom && newsDetails) Reset(); // else all of it is going
}
