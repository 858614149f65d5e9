/*
 * Fills the inbox's lists of players from the friends that InboxManager holds. Its events only set
 * a flag, and the next frame copies, filters and sorts once, however many of them came. DoFilling
 * gets the new count, and UpdateItems fills the rows from that copy, so an entry number is an
 * index into `friends`, not into the manager's list.
 */
#include "game/social/inbox/FriendPages.h"

#include "game/social/inbox/FriendRow.h"
#include "game/social/messaging/InboxManager.h"

static const Register<InboxPage> registerInbox;
static const Register<FriendsPage> registerFriends;
static const Register<BlockListPage> registerBlocked;

void InboxHandler::OnEnable() {
    using I = InboxManager;
    I::OnReceiveIMFriends.ListenWhileRunning(*this, &InboxHandler::Update);
    I::OnReceiveIMFriendOnline.ListenWhileRunning(*this, &InboxHandler::Update);
    I::OnReceiveIMFriendRoomStatus.ListenWhileRunning(*this, &InboxHandler::Update);
    I::OnReceiveIMFriendMute.ListenWhileRunning(*this, &InboxHandler::Update);
    I::OnNewNotification.ListenWhileRunning(*this, &InboxHandler::Update);
    Refresh();
}

void InboxHandler::OnFrame() {
    if (std::exchange(update, false)) Refresh();
}

void InboxHandler::Refresh() {
    friends.clear();
    std::ranges::copy_if(InboxManager::instance->allIMFriends, std::back_inserter(friends),
                         [this](const FriendPtr& one) { return Shows(*one); });
    InboxManager::SortFriends(friends);
    // Being stable, this keeps the order of SortFriends where both values are equal. Greater puts
    // true before false: a request with time 5 stands above a friend with time 900.
    std::ranges::stable_sort(friends, std::greater(),
                             [this](const FriendPtr& one) { return std::pair(ComesFirst(*one), one->LatestTime()); });
    const bool areComing = InboxManager::instance->IsBeingTold();
    loading->SetActive(friends.empty() && areComing);
    NoFriends->SetActive(friends.empty() && !areComing);
    betterList->DoFilling(int(friends.size()));
}

void InboxHandler::UpdateItems(int) {
    betterList->FillRows([this](Object& row, int entry) { row.Get<InboxItem>()->Setup(friends[std::size_t(entry)]); },
                         [this](int entry) { return friends[std::size_t(entry)]->friendID; });
}
