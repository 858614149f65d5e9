/*
 * Runs the window in which a car and a friend are brought together. Show opens it, with or without
 * a receiver; choosing a card stores the car and leads either straight to the question or to the
 * friends list first. AskToSend stores the friend and asks, and DoSendGift hands both to
 * GiftingPage, whose events then redraw the cards. The counter at the end listens to the same gift
 * lists.
 */
#include "game/community/gifting/GiftingWindow.h"

#include "game/community/gifting/Gifts.h"
#include "game/core/Reachability.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/Translations.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/social/inbox/NotificationCounters.h"
#include "game/social/messaging/InboxManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Colors.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UITexture.h"

static const Register<GiftingWindow> registerWindow;
static const Register<ShowGiftingPage> registerButton;
static const Register<ShowGiftsCount> registerCount;

// Kept in storage, so the explanation opens by itself only the first time.
static constexpr Stored<int> infoWasShown{"GiftInfoShowFirstTime"};

void GiftingWindow::Describe(Description<GiftingWindow>& window) {
    using W = GiftingWindow;
    window.Fields<&W::carList, &W::carsPage, &W::friendsList, &W::giftButton, &W::LogButton>();
    window.Messages<&W::OnGift, &W::OnInfo, &W::OnClick, &W::DoSendGift>();
}

void GiftingWindow::Show(FriendPtr receiver) {
    if (PlayerConfig::giftBan) return void(Dialogs::ShowGiftBan());
    if (!NetworkChecker::CanAsk()) return NetworkChecker::Instance->AskSignIn();
    GiftingPage& gifts = *GiftingPage::Instance;
    const bool isOnlyServerAway = !GiftingPage::giftingIsReachable && InternetReachableChecker::internetIsReachable;
    if (isOnlyServerAway) Dialogs::ShowServerIsUnderMaintenance();
    gifts.GetGiftingCars(); // what he has sent may have been answered
    GuiManager::ClearGui();
    if (!instance) Object::Spawn("gifts/Window");
    // OnCreate sets the instance, so it is still null here only if no window could be spawned.
    if (!instance) return;
    GiftingWindow& window = *instance;
    // Set on every opening, also to null; otherwise a friend from an earlier visit would still get
    // the next car chosen.
    window.receiver = receiver;
    window.object.SetActive(true);
    UICamera::Select(nullptr);
    // Opened without a friend while gifts wait for an answer, it starts with the log, else with
    // the cars. The count comes from the lists known so far, as the request above may still be
    // under way.
    if (!receiver && gifts.totalPendingGiftsCount() > 0) window.LogButton->OnClick();
    else window.giftButton->OnClick();
    if (infoWasShown == 0) window.OnInfo();
    infoWasShown = 1;
}

void GiftingWindow::OnEnable() {
    InFront::OnEnable();
    GiftingPage::OnReceiveItems.ListenWhileRunning(*this, &GiftingWindow::Refresh);
    GiftingPage::OnSend.ListenWhileRunning(*this, &GiftingWindow::OnSent);
    Refresh();
}

// ---- The cars ----

/// Those that he has given already are faint.
void GiftingWindow::Refresh() {
    std::vector<InventoryItem> items = GiftingPage::Instance->MyItems;
    // Done before the ids are collected, so that item and card share an index below.
    std::erase_if(items, [](const InventoryItem& item) { return !CarButton::CanShow(item.produdctID); });
    std::vector<std::string> cars;
    for (const InventoryItem& item : items) cars.push_back(item.produdctID);
    carList->Show(cars);
    const auto& cards = carList->object.Children();
    // The smaller of the two sizes keeps the index within both lists.
    for (std::size_t i = 0; i < std::min(items.size(), cards.size()); ++i) {
        const int count = items[i].quantity;
        // With a quantity of 0 the card is faint and locked, with 1 it is plain, and with 3 it
        // also carries the number 3.
        cards[i]->Get<CarButton>()->icon->color = Color::White.WithAlpha(count > 0 ? 1 : 0.4f);
        cards[i]->FindChild("Lock")->SetActive(count <= 0);
        cards[i]->FindChild("Count")->SetActive(count > 1);
        cards[i]->FindChild("Count/Label")->Get<UILabel>()->text = Text(count);
    }
}

void GiftingWindow::OnGift() {
    Refresh();
    friendsList->SetActive(false);
    carsPage->SetActive(true);
}

/// Back to the cars, unless he looks at the log by now.
void GiftingWindow::OnSent() {
    // OnGift refreshes too, so the quantities are redrawn either way.
    if (friendsList->IsActive()) OnGift();
    else Refresh();
}

void GiftingWindow::OnInfo() { Dialogs::Show("GiftInfo"); }

void GiftingWindow::OnClick(CarButton* card) {
    selectedCarId = card->CarId;
    // With a receiver known from the start, the friends list is skipped.
    if (receiver) return AskToSend(*receiver);
    carsPage->SetActive(false);
    friendsList->SetActive(true);
}

// ---- The friend ----

void GiftingWindow::AskToSend(const Friend& who) {
    if (!NetworkChecker::CheckInternetConnection()) return void(Dialogs::ShowConnectThenTryAgain());
    // Each friend can have one unanswered gift from the player at a time, judged by the sent gifts
    // last loaded.
    if (GiftingPage::Instance->IsGiftPending(who.friendID)) {
        const std::string text = Translations::Get("Your last gift still waits for an answer.");
        return void(Dialogs::ShowCustomLabelMessage(text, ColorNamed("signal"), 3));
    }
    // Copied, because the answer to the question comes later, through DoSendGift, when the friend
    // passed in may be gone.
    friendId = who.friendID;
    friendName = who.name;
    Dialogs::ShowGiftSendConfirmation(&object, who.name);
}

void GiftingWindow::DoSendGift() {
    GiftingPage::Instance->SendGift(
        {.productID = selectedCarId, .fromName = playerName, .to = friendId, .toName = friendName});
}

/// Who has come from the talk with a friend goes back there.
void GiftingWindow::StepBack() {
    // From the friends list the first step only leads back to the cars; the next one closes the
    // window.
    if (friendsList->IsActive()) return OnGift();
    Hide();
    if (!receiver) return;
    InboxUIHandler::Show();
    // Show may not have brought the inbox up, so its instance is used only once it is visible.
    if (InboxUIHandler::isVisible()) InboxUIHandler::instance->OpenChat(receiver);
}

// ---- How many wait for him ----

void ShowGiftsCount::Describe(Description<ShowGiftsCount>& count) {
    count.Fields<&ShowGiftsCount::notif, &ShowGiftsCount::notif_label>();
}

void ShowGiftsCount::OnEnable() {
    InboxManager::OnNewGiftRecieved.ListenWhileRunning(*this, &ShowGiftsCount::Show);
    GiftingPage::OnReceiveItems.ListenWhileRunning(*this, &ShowGiftsCount::Refresh);
    Refresh();
}

void ShowGiftsCount::Show(bool isNew) {
    // Before the gifts page exists the count is 0.
    const int count = GiftingPage::Instance ? GiftingPage::Instance->totalPendingGiftsCount() : 0;
    ShowNumber(*notif, *notif_label, count);
    // A new gift raises the event with true and an answered one with false, so answering updates
    // the number without a sound.
    if (isNew && count > 0) NotificationSound::Play();
}
