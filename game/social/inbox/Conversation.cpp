/*
 * Shows the conversation with one player and passes on what is done there to the inbox. Everything
 * hangs on the current partner: LoadChat sets him, OnDisable clears him, and without him a frame
 * does nothing. News from the inbox only raises a flag, and the next frame brings the list up to
 * date, while the buttons are worked out again in each frame. Where something must be confirmed,
 * one method opens the dialog and its partner with the underscore does the deed. The bubbles
 * report their height to the list that stacks them.
 */
#include "game/social/inbox/Conversation.h"

#include "game/community/gifting/GiftingWindow.h"
#include "game/community/profile/Badges.h"
#include "game/community/profile/PlayerCard.h"
#include "game/core/text/Dates.h"
#include "game/core/text/TextTools.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/social/inbox/ModerationPanel.h"
#include "game/social/messaging/InboxManager.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Colors.h"
#include "platform/net/Rooms.h"
#include "platform/ui/UICamera.h"

static const Register<InboxChatRoom> registerRoom;
static const Register<MessageBubble> registerBubble;

void InboxChatRoom::Describe(Description<InboxChatRoom>& room) {
    using R = InboxChatRoom;
    room.Fields<&R::face, &R::chatNameLabel, &R::statusON, &R::notConnectedLabel, &R::chatView, &R::view, &R::userInput,
                &R::sendButton, &R::addFriendButton, &R::acceptButton, &R::pendingFriendRequest, &R::playWithMeButton,
                &R::inviteButton, &R::giftButton, &R::menu, &R::profileButton, &R::deleteChatButton,
                &R::deleteFriendButton, &R::inspectButton, &R::muteFriendButton, &R::notifFriendButton>();
    room.Messages<&R::DoSend, &R::DoPlay, &R::DoInvite, &R::DoGift, &R::OnViewProfile, &R::DoAddFriend,
                  &R::_DoAddFriendOK, &R::DoAccept, &R::DoDeleteFriend, &R::_DoDeleteFriendOk, &R::DoBlockFriend,
                  &R::_DoBlockFriendOK, &R::DoDeleteChat, &R::_DoDelete, &R::DoMuteFriend, &R::DoNotifyMe,
                  &R::Inspect>();
}

void InboxChatRoom::OnCreate() {
    Instance = this;
    chatView->fill = [this](Object& row, int entry) { return ShowMessage(row, entry); };
}

void InboxChatRoom::OnEnable() {
    using I = InboxManager;
    I::OnReceiveIMMessages.ListenWhileRunning(*this, &InboxChatRoom::OnMessages);
    I::OnReceiveIMFriends.ListenWhileRunning(*this, &InboxChatRoom::OnFriends);
    menu->SetActive(false);
}

void InboxChatRoom::OnDisable() {
    // The text is kept under the partner's id, where LoadChat finds it again, so this must come
    // before he is cleared.
    if (other && ChatManager::Instance) ChatManager::Instance->Unsent(other->friendID) = userInput->text;
    other = nullptr;
}

void InboxChatRoom::LoadChat(const FriendPtr& newOther) {
    // He must be set before the list is shown, since ShowMessage takes the messages from him.
    other = newOther;
    invited.clear(); // he may have been there and gone since
    userInput->SetText(ChatManager::Instance->Unsent(other->friendID));
    face->Show(other->friendID, other->name);
    chatView->Show(int(other->Messages().size()));
    InboxManager::instance->MarkAsRead(other->friendID);
    UpdateStatus();
    UICamera::Select(&userInput->object);
}

void InboxChatRoom::Close() { InboxUIHandler::instance->Reset(); }

// ---- What happens meanwhile ----

void InboxChatRoom::OnMessages() { update = true; }

/// Whoever has written to a stranger knows him from then on.
void InboxChatRoom::OnFriends(std::vector<FriendPtr> changed) {
    for (const FriendPtr& one : changed)
        if (other && one->friendID == other->friendID) other = one, update = true;
}

void InboxChatRoom::OnFrame() {
    if (!other) return;
    // Several events before one frame cost a single update. The flag falls before the work begins,
    // so one that comes during it is seen in the next frame.
    if (std::exchange(update, false)) {
        if (other->isBlocked()) {
            InboxManager::instance->DeleteFriendChat(other->friendID);
            // If closing disables this window, the partner is gone afterwards, and UpdateStatus
            // can't do without him.
            return Close();
        }
        chatView->Extend(int(other->Messages().size()));
        InboxManager::instance->MarkAsRead(other->friendID);
    }
    UpdateStatus();
    view->FollowPageKeys();
}

// All of this follows from the partner and the connection as they are now, so the methods that
// change something needn't touch the buttons themselves.
void InboxChatRoom::UpdateStatus() {
    constexpr float toBadge = 22; // from the name, which shrinks in narrow windows
    chatNameLabel->text = other->name;
    // The name is set first because its end is measured here: when it ends at 140, the badge goes
    // to 162.
    face->badge->object.Get<UIArea>()->offset.x = EndOf(*chatNameLabel) + toBadge;
    const bool isUsable = InboxManager::instance->IsAlive();
    notConnectedLabel->SetActive(!isUsable);
    sendButton->isEnabled = isUsable;
    statusON->SetActive(isUsable && other->isOnline);
    addFriendButton->SetActive(isUsable && other->canSendFriendRequest());
    acceptButton->SetActive(isUsable && other->isFriendRequestReceived());
    pendingFriendRequest->SetActive(other->isFriendRequestPending());
    const bool canLeave = !InboxUIHandler::IsOverGame();
    playWithMeButton->SetActive(isUsable && canLeave && other->isDriving());
    // For an online friend, while the player is in a room and the friend isn't in the same one. An
    // invitation hides the button only for this friend and this room; in another room it comes
    // back.
    inviteButton->SetActive(isUsable && other->isFriend() && other->isOnline && Rooms::AreWeInside() &&
                            other->roomID != Rooms::Client().RoomName() && invited != Invitation());
    giftButton->SetActive(canLeave && other->isFriend());
    profileButton->SetActive(canLeave);
    const bool isKnown = InboxManager::instance->GetFriendById(other->friendID) != nullptr; // to the servers, too
    for (const Ref<UILabel>& label : {muteFriendButton, notifFriendButton}) label->object.Parent()->SetActive(isKnown);
    deleteChatButton->SetActive(!other->Messages().empty());
    deleteFriendButton->SetActive(other->isFriend());
    inspectButton->SetActive(canLeave && BadgesSystem::isAdmin);
    for (UIButton* const row : menu->GetAllInChildren<UIButton>())
        row->isEnabled = isUsable || row->object.name == "Aside"; // a press beside the rows closes the menu
    muteFriendButton->text = Translations::Get(other->isMute ? "Unmute" : "Mute");
    notifFriendButton->text = Translations::Get(other->isNotification ? "Don't notify me" : "Notify me");
}

// ---- Messages ----

void InboxChatRoom::DoSend() {
    // The line is emptied only when the message was taken; otherwise the text stays for another
    // try.
    if (InboxManager::instance->SendIMessage(other->friendID, other->name, userInput->text)) {
        userInput->SetText("");
        chatView->GoToEnd(); // where it will stand
    }
    UICamera::Select(&userInput->object);
}

/// The time stands below the last one of those that came close together.
float InboxChatRoom::ShowMessage(Object& row, int entry) {
    // In milliseconds, five minutes. When one player writes at 12:00, 12:04 and 12:10, the first
    // gets no time, the second does because 6 minutes follow, and the last does because nothing
    // follows. Exactly five minutes still count as close together.
    constexpr std::int64_t Pause = 5 * 60'000;
    const std::vector<IMMessage>& messages = other->Messages();
    if (entry >= int(messages.size())) return 1; // they were deleted just now
    const IMMessage& message = messages[std::size_t(entry)];
    const IMMessage* const next = entry + 1 < int(messages.size()) ? &message + 1 : nullptr;
    const bool isLast = !next || next->userID != message.userID || TimeOf(*next) - TimeOf(message) > Pause;
    const float room = chatView->window->Box().Size().x;
    // A bubble takes at most 76 percent of the window's width, so 380 of 500, and the side it
    // leaves free helps to tell who wrote.
    return row.Get<MessageBubble>()->Show(InboxManager::AsRead(message), isLast ? TimeText(TimeOf(message)) : "",
                                          room * 0.76f);
}

void MessageBubble::Describe(Description<MessageBubble>& row) {
    using B = MessageBubble;
    row.Fields<&B::bubble, &B::ground, &B::text, &B::time>();
}

// Returns the height that the row takes up. Whatever depends on the message is set in every case,
// so a row can be filled again with another one and keeps nothing of the first.
float MessageBubble::Show(const IMMessage& message, const std::string& when, float widest) {
    constexpr float aside = 32, around = 18, timeHeight = 22, gap = 8;
    const bool isMine = IsMe(message.userID);
    const bool isWarning = message.type == "banWarning";
    // A warning keeps its colour whoever sent it, so it is tested before the sender.
    ground->color = ColorNamed(isWarning ? "brake" : isMine ? "plate" : "tarmac");
    text->color = ColorNamed(isMine || isWarning ? "ink" : "plate");

    // Lines begin where the message's own language begins them.
    const bool beginsRight = UTILES::BeginsAtOtherSide(message.message);
    text->pivot = beginsRight ? UIPivot::Right : UIPivot::Left;
    UIArea& place = *text->object.Get<UIArea>();
    place.from.x = place.to.x = beginsRight ? 1 : 0;
    // Half of the 32 lies on each side of the text, so it starts 16 inside the edge where its
    // language begins. This is apart from the side of the bubble, which depends on the sender.
    place.offset.x = beginsRight ? -aside / 2 : aside / 2;

    text->text = message.message;
    text->lineWidth = widest - aside;
    time->text = when;
    const float below = when.empty() ? 0 : timeHeight;
    // The text and its line width must be set by now, since they decide the size. With a widest of
    // 380 the lines break at 348, and the bubble adds the 32 again.
    const Vector2 size = text->TextSize() + Vector2(aside, around);
    const float side = isMine ? 1 : 0;
    // Anchor and pivot lie on the same side, so a longer text lets the bubble grow towards the
    // middle.
    bubble->from.x = bubble->to.x = bubble->pivot.x = side;
    bubble->size = size;
    bubble->offset.y = below;
    time->pivot = isMine ? UIPivot::BottomRight : UIPivot::BottomLeft;
    UIArea& timePlace = *time->object.Get<UIArea>();
    timePlace.from.x = timePlace.to.x = side;
    // A text 40 high gives 58 for the bubble and 8 for the gap, so 66, and 88 when the time stands
    // below it.
    return size.y + below + gap;
}

// ---- Friendship ----

bool InboxChatRoom::CloseMenu() {
    // Read before the menu is hidden, so that the caller learns whether there was one to close.
    const bool wasOpen = menu->IsActiveItself();
    menu->SetActive(false);
    return wasOpen;
}

void InboxChatRoom::DoAddFriend() { Dialogs::ShowAddFriendMessage(&object, other->name); }
void InboxChatRoom::DoAccept() {
    InboxManager::instance->AcceptFriendRequest(other->friendID);
    UICamera::Select(&userInput->object);
}

void InboxChatRoom::_DoAddFriendOK() {
    // The conversation may have been closed while the dialog was open, and then there is nobody to
    // ask.
    if (other) InboxManager::instance->AddFriend(other->friendID);
    UICamera::Select(&userInput->object); // the button that asked is gone
}

void InboxChatRoom::DoDeleteFriend() {
    CloseMenu();
    Dialogs::ShowDeleteFriendMessage(&object, other->name);
}

void InboxChatRoom::_DoDeleteFriendOk() {
    if (!other) return;
    // The id is used before Close, which may take the partner away.
    InboxManager::instance->DeleteFriend(other->friendID);
    Close();
}

void InboxChatRoom::DoBlockFriend() {
    CloseMenu();
    Dialogs::ShowBlockFriendMessage(&object, other->name);
}

/// The conversation closes once the servers have blocked him.
void InboxChatRoom::_DoBlockFriendOK() {
    if (other) InboxManager::instance->BlockFriend(other->friendID);
}

void InboxChatRoom::DoDeleteChat() {
    CloseMenu();
    Dialogs::ShowDeleteChatMessage(&object, other->name);
}

void InboxChatRoom::_DoDelete() {
    if (!other) return;
    InboxManager::instance->DeleteFriendChat(other->friendID);
    Close();
}

// Asks for the opposite of the present state; the label follows once the partner's own flag has
// changed.
void InboxChatRoom::DoMuteFriend() { InboxManager::instance->MuteFriend(other->friendID, !other->isMute); }

void InboxChatRoom::DoNotifyMe() {
    InboxManager::instance->SetNotificationForFriend(other->friendID, !other->isNotification);
}

void InboxChatRoom::Inspect() {
    CloseMenu();
    AdminPanel::Open(other->friendID);
}

void InboxChatRoom::DoPlay() { RoomJoiner::Join(other->roomID); }

// Friend and room together, so that a change of either makes it differ from what was remembered.
std::string InboxChatRoom::Invitation() const { return other->friendID + ' ' + Rooms::Client().RoomName(); }

/// He reads it where he can join, too.
void InboxChatRoom::DoInvite() {
    // Remembered only when it was sent, so after a failure the button stays for another try.
    if (InboxManager::instance->SendIMessage(other->friendID, other->name, InboxManager::Invitation))
        invited = Invitation();
}

void InboxChatRoom::DoGift() { GiftingWindow::Show(other); }

void InboxChatRoom::OnViewProfile() {
    CloseMenu();
    if (!InboxUIHandler::IsOverGame()) UserInfo::Open(other->friendID, other->name);
}
