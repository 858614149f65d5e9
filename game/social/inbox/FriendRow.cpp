/*
 * Fills the rows of known players and of search results, and hands their clicks on to the window,
 * to InboxManager or to RoomJoiner. A row may be set up again for another player, so Setup writes
 * every mark and button anew, whether on or off. What it shows is a snapshot: a change in the
 * Friend is seen only after the next Setup.
 */
#include "game/social/inbox/FriendRow.h"

#include "game/core/text/Translations.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/social/inbox/Conversation.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/social/inbox/NotificationCounters.h"
#include "game/social/messaging/InboxManager.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/widgets/RowColors.h"

static const Register<InboxItem> registerItem;
static const Register<SearchItem> registerFound;

void InboxItem::Describe(Description<InboxItem>& row) {
    using I = InboxItem;
    row.Base<PlayerItem>();
    row.Fields<&I::shortMsg, &I::unreadCount, &I::marks, &I::unreadBg, &I::warning, &I::statusON, &I::mute_icon,
               &I::acceptButton, &I::refuseButton, &I::unblockButton, &I::joinButton>();
    row.Messages<&I::OnPress, &I::OnClick, &I::OnJoin, &I::OnAccept, &I::OnDelete, &I::Unblock>();
}

static bool IsOpen(const std::string& player) {
    return InboxChatRoom::Instance && InboxChatRoom::Instance->currentChatUserId() == player;
}

void InboxItem::Setup(const FriendPtr& newWho) {
    who = newWho;
    const bool isOpen = IsOpen(who->friendID);
    ShowPlayer(who->friendID, who->name, isOpen);
    shortMsg->color = RowColors(isOpen).faint;

    const IMMessage* const last = who->LastMessage();
    const bool asks = who->isFriendRequestReceived();
    // The first match wins. A blocked player shows that word even if he has written, and a request
    // shows its title only while there is no message. `last` is null without one, hence the test
    // before it is dereferenced.
    shortMsg->text = who->isBlocked() ? Translations::Get("Blocked")
                     : last           ? InboxManager::AsRead(*last).shortMessage
                     : asks           ? Translations::Get("FriendRequest title")
                                      : "";
    ShowNumber(*unreadBg, *unreadCount, who->UnReadMessageCount());
    warning->SetActive(who->UnReadWarningCount() > 0);
    // Joining would end the match or the wait behind the window, so there is no button then. The
    // dot for being online gives way to the button, and the two are never seen together.
    const bool canJoin = who->isDriving() && !who->isBlocked() && !InboxUIHandler::IsOverGame();
    joinButton->SetActive(canJoin);
    UIArea& place = *marks->Get<UIArea>();
    // Equal values pin the marks to one edge of the row. At the right edge they stand at -14, or
    // at -66 beside the join button, which leaves it 52 units.
    place.from.x = place.to.x = asks ? 0 : 1; // on his face, where buttons take the end of the row
    place.offset = asks ? Vector2(72, 34) : Vector2(canJoin ? -66 : -14, -1); // below his badge
    UIArea& name = *nameLabel->object.Get<UIArea>();
    name.to.x = asks ? 0.71f : 1; // so that his badge, too, stands before the buttons, except in narrow windows
    name.size.x = asks ? -132 : -180;
    statusON->SetActive(who->isOnline && !canJoin);
    mute_icon->SetActive(who->isMute);
    marks->SetActive(!who->isBlocked());
    acceptButton->SetActive(asks);
    refuseButton->SetActive(asks);
    unblockButton->SetActive(who->isBlocked());
}

void InboxItem::OnPress(bool down) {
    // The list may give this row to somebody else between press and release. The click then still
    // opens the one who was pressed, and OnClick relies on a press having come first.
    if (down) pressed = who;
}

void InboxItem::OnClick() {
    if (!pressed->isBlocked()) InboxUIHandler::instance->OpenChat(pressed);
}

// Unlike OnClick, the buttons act on whoever the row shows at that moment.
void InboxItem::OnJoin() { RoomJoiner::Join(who->roomID); }
void InboxItem::OnAccept() { InboxManager::instance->AcceptFriendRequest(who->friendID); }
void InboxItem::OnDelete() { InboxManager::instance->DeleteFriendRequest(who->friendID); }
void InboxItem::Unblock() { InboxManager::instance->UnBlockFriend(who->friendID); }

// ---- Found by a search ----

void SearchItem::Describe(Description<SearchItem>& row) {
    row.Base<PlayerItem>();
    row.Messages<&SearchItem::OnClick>();
}

void SearchItem::Setup(const IMUserSearch& newUser) {
    user = newUser;
    ShowPlayer(user.id, user.name, IsOpen(user.id));
}

void SearchItem::OnClick() {
    const FriendPtr known = InboxManager::instance->GetFriendById(user.id);
    // A known player brings his messages and state along. For an unknown one a new Friend with
    // only id and name is enough to open the conversation.
    if (known && known->isBlocked()) Dialogs::ShowUserIsBlockedMessage(nullptr, user.name);
    else InboxUIHandler::instance->OpenChat(known ? known : std::make_shared<Friend>(user.id, user.name));
}
