/*
 * Fills two lists of the gifting window: friends to choose from, and the log of gifts sent and
 * received. Each page copies its data from the shared inbox or gift lists on Refresh, which runs
 * when the page is enabled and when the matching event is raised, and then lets the recycled list
 * ask for rows through UpdateItems. Rows keep a copy of what they show and pass clicks on: a
 * friend goes to GiftingWindow::AskToSend, an answer to GiftingPage::ClaimGift.
 */
#include "game/community/gifting/GiftLists.h"

#include "game/backend/Ask.h"
#include "game/community/boards/LeaderboardRow.h"
#include "game/community/gifting/GiftingWindow.h"
#include "game/community/gifting/Gifts.h"
#include "game/core/text/Dates.h"
#include "game/core/text/Translations.h"
#include "game/garage/InstantiateCars.h"
#include "game/multiplayer/ServerClock.h"
#include "game/social/messaging/InboxManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Calendar.h"

static const Register<GiftFriendsPage> registerFriends;
static const Register<GiftFriendsItem> registerFriend;
static const Register<GiftRequestPage> registerLog;
static const Register<GiftRequestIcon> registerGift;

// ---- Friends ----

void GiftFriendsPage::Describe(Description<GiftFriendsPage>& page) {
    page.Fields<&GiftFriendsPage::betterList, &GiftFriendsPage::NoFriends>();
    page.Messages<&GiftFriendsPage::UpdateItems>();
}

void GiftFriendsPage::OnEnable() {
    InboxManager::OnReceiveIMNews.ListenWhileRunning(*this, &GiftFriendsPage::Refresh); // which come after the friends
    // An empty entry counts as already asked for, so one left over from an earlier visit would
    // keep its dashes for good. Dropping it lets UpdateItems ask again.
    std::erase_if(profiles, [](const auto& known) { return known.second.userId.empty(); }); // he left before the answer
    Refresh();
}

void GiftFriendsPage::Refresh() {
    friends.clear();
    std::ranges::copy_if(InboxManager::instance->allIMFriends, std::back_inserter(friends), &Friend::isFriend);
    InboxManager::SortFriends(friends);
    // An empty list alone isn't enough for this note: it stays hidden while IsBeingTold holds, and
    // the next news decides again.
    NoFriends->SetActive(friends.empty() && !InboxManager::instance->IsBeingTold());
    betterList->DoFilling(int(friends.size()));
}

void GiftFriendsPage::UpdateItems(int) {
    betterList->FillRows(
        [this](Object& row, int entry) {
            const FriendPtr& shown = friends[std::size_t(entry)];
            // Only the first row for a friend inserts an entry, so he is asked about once however
            // often the list is scrolled or refilled. The iterator stays good when other friends
            // are added, as map insertions don't move entries.
            const auto [profile, isNew] = profiles.try_emplace(shown->friendID);
            if (isNew) StartRoutine(Load(shown->friendID));
            row.Get<GiftFriendsItem>()->Show(shown, profile->second);
        },
        [this](int entry) { return friends[std::size_t(entry)]->friendID; });
}

// The id is taken by value, because the routine goes on after the row that started it has been
// filled. After a failure the empty entry stays, so he isn't asked about again until the page is
// next enabled.
Routine GiftFriendsPage::Load(std::string player) {
    const Questions::GetProfile question{player};
    const auto reply = co_await Ask(question);
    if (!reply) co_return;
    profiles[player] = reply;
    // Fills the rows again, so that his numbers replace the dashes. The argument is ignored.
    UpdateItems(0);
}

void GiftFriendsItem::Describe(Description<GiftFriendsItem>& row) {
    using I = GiftFriendsItem;
    row.Base<PlayerItem>();
    row.Fields<&I::overallRank, &I::carsCount, &I::likesCount, &I::pending>();
    row.Messages<&I::OnPress, &I::OnClick>();
}

void GiftFriendsItem::Show(const FriendPtr& newWho, const ProfileInfo& profile) {
    who = newWho;
    ShowPlayer(who->friendID, who->name, false);
    // An empty userId marks a profile that hasn't been answered, which shows dashes instead of a
    // misleading 0.
    const bool isKnown = !profile.userId.empty();
    overallRank->text = RankText(profile.overall_rank);
    carsCount->text = isKnown ? Text(profile.cars_owned) : "-";
    likesCount->text = isKnown ? Translations::Number(profile.like_count) : "-";
    pending->SetActive(GiftingPage::Instance->IsGiftPending(who->friendID));
}

// Rows are reused, so a refresh between press and click can put another friend into this one. The
// click goes to whoever stood here when the finger came down; it needs a press before it, since it
// reads pressed unchecked.
void GiftFriendsItem::OnPress(bool down) {
    if (down) pressed = who;
}

void GiftFriendsItem::OnClick() { GiftingWindow::instance->AskToSend(*pressed); }

// ---- The log ----

void GiftRequestPage::Describe(Description<GiftRequestPage>& page) {
    page.Fields<&GiftRequestPage::betterList, &GiftRequestPage::empty>();
    page.Messages<&GiftRequestPage::UpdateItems>();
}

void GiftRequestPage::OnEnable() {
    InboxManager::OnNewGiftRecieved.ListenWhileRunning(*this, &GiftRequestPage::Refresh);
    GiftingPage::OnReceiveItems.ListenWhileRunning(*this, &GiftRequestPage::Refresh);
    Refresh();
}

void GiftRequestPage::Refresh() {
    const GiftingPage& gifts = *GiftingPage::Instance;
    allGiftRequests = gifts.SentItems;
    allGiftRequests.insert(allGiftRequests.end(), gifts.ReceiveItems.begin(), gifts.ReceiveItems.end());
    // Being stable, the sort leaves gifts of the same time in the order they were joined above:
    // sent ones before received ones.
    std::ranges::stable_sort(allGiftRequests, std::greater(), &GiftRequest::time);
    empty->SetActive(allGiftRequests.empty());
    betterList->DoFilling(int(allGiftRequests.size()));
}

void GiftRequestPage::UpdateItems(int) {
    betterList->FillRows(
        [this](Object& row, int entry) { row.Get<GiftRequestIcon>()->Show(allGiftRequests[std::size_t(entry)]); },
        [this](int entry) { return Text(allGiftRequests[std::size_t(entry)].id); });
}

void GiftRequestIcon::Describe(Description<GiftRequestIcon>& row) {
    using I = GiftRequestIcon;
    row.Fields<&I::avatar, &I::carIcon, &I::status, &I::nameLabel, &I::carLabel, &I::statusLabel, &I::timeLabel,
               &I::acceptButton, &I::rejectButton>();
    row.Messages<&I::OnAccept, &I::OnDelete>();
}

void GiftRequestIcon::Show(const GiftRequest& newGift) {
    gift = newGift;
    // Whatever isn't received is shown as sent, with the receiver's name and face.
    const bool isReceived = IsReceived(gift), isPending = gift.status == GiftStatus::STATUS_PENDING;
    const std::string& name = isReceived ? gift.fromName : gift.toName;
    nameLabel->text = name;
    avatar->Show(isReceived ? gift.from : gift.to, name);
    const CarInformations* const car = InstantiateCars::Find(gift.productID);
    carIcon->SetFile(car ? "cars/" + car->GetCarName() : "icons/car");
    carLabel->text = car ? Translations::Get(car->carName) : gift.productID;

    constexpr std::pair<const char*, const char*> states[] = {{"hourglass-medium", "Waiting"},
                                                              {"check", "Accepted"},
                                                              {"x", "Refused"},
                                                              {"timer", "Expired"},
                                                              {"car", "Owned"}};
    // The table must stay in the order of the numbers of GiftStatus. A number beyond it takes the
    // nearest end: 7 becomes 4 and shows "Owned", -1 becomes 0 and shows "Waiting".
    const auto& [icon, word] = states[std::clamp(int(gift.status), 0, int(std::size(states)) - 1)];
    status->SetFile(Text("icons/", icon));
    statusLabel->text = Translations::Get(word);
    // A received gift that still waits shows the two answer buttons instead of the status.
    status->object.SetActive(!isReceived || !isPending);
    const auto time = Calendar::ReadStamp(gift.time);
    const std::int64_t now = ServerClock::ServerTime();
    // Without a server time above 0 no age can be worked out, so only "Received" or "Sent" is
    // shown.
    const std::string age = now > 0 ? " · " + AgeText(now - time) : "";
    timeLabel->text = Translations::Get(isReceived ? "Received" : "Sent") + age;
    acceptButton->SetActive(isReceived && isPending);
    rejectButton->SetActive(isReceived && isPending);
    object.Get<UITouch>()->takesFocus = !acceptButton->IsActiveItself(); // else its buttons do
}

void GiftRequestIcon::Answer(GiftStatus answer) {
    if (!NetworkChecker::CheckInternetConnection()) return void(Dialogs::ShowConnectThenTryAgain());
    // The row doesn't change itself here. ClaimGift raises the events that make the page refresh,
    // and that fills the row with the new status.
    GiftingPage::Instance->ClaimGift(gift, answer);
}
