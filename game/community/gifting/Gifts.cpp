/*
 * Holds the player's giftable cars and his sent and received gifts, and carries out sending and
 * answering. Load replaces all three lists from one reply and then raises OnReceiveItems, on which
 * the windows redraw. SendGift and ClaimGift each reserve the car in underWay, start a routine
 * that asks the server, free the car once the reply is there and load the lists again. An accepted
 * car is then unlocked or added to the garage.
 */
#include "game/community/gifting/Gifts.h"

#include "game/backend/Ask.h"
#include "game/community/gifting/GiftingWindow.h"
#include "game/community/rewards/DailyRewards.h"
#include "game/community/rewards/MergedRewards.h"
#include "game/core/ConfigFile.h"
#include "game/core/scene/IsGarage.h"
#include "game/core/text/Translations.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/ToggleUnlockButton.h"
#include "game/social/messaging/InboxManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/audio/Audio.h"
#include "platform/base/Colors.h"
#include "platform/base/Words.h"
#include "platform/device/Account.h"
#include "platform/scene/Scene.h"

using enum GiftStatus;

static const Register<GiftingPage> registerGifts;

// A gift from the player to himself counts neither as received nor as sent.
bool IsReceived(const GiftRequest& gift) { return IsMe(gift.to) && !IsMe(gift.from); }
bool IsSent(const GiftRequest& gift) { return IsMe(gift.from) && !IsMe(gift.to); }

bool GiftingPage::IsGiftPending(std::string_view friendId) const {
    return std::ranges::any_of(
        SentItems, [&](const GiftRequest& gift) { return gift.to == friendId && gift.status == STATUS_PENDING; });
}

int GiftingPage::totalPendingGiftsCount() const {
    return int(std::ranges::count(ReceiveItems, STATUS_PENDING, &GiftRequest::status));
}

// ---- What the servers know ----

void GiftingPage::OnStart() {
    NetworkChecker::SignInCallBack.Listen(*this, &GiftingPage::GetGiftingCars);
    Scene::loaded.Listen(*this, &GiftingPage::OnSceneLoaded);
    GetGiftingCars();
}

void GiftingPage::OnSceneLoaded(const std::string& scene) {
    if (IsGarage(scene)) GetGiftingCars();
}

void GiftingPage::GetGiftingCars() {
    // Restarting keeps a single load going, so an older request can't finish after a newer one and
    // put back its lists.
    if (NetworkChecker::CheckInternetConnection()) RestartRoutine(Load());
}

Routine GiftingPage::Load() {
    // A signed-in player's token may not be there yet, so the question waits for it. Without a
    // sign-in it goes on at once.
    co_await Until([] { return !Account::IsSignedIn() || !ConfigFile::UserToken().empty(); });
    const std::string player = ConfigFile::UserId();
    const auto reply = co_await Ask(Questions::GetInventory());
    // Compared after the wait, since the account may have changed meanwhile and one player's gifts
    // must not end up in another's lists.
    if (player != ConfigFile::UserId()) co_return; // somebody else plays by now
    // Noted before failures are handled, so that GiftingWindow::Show can tell a silent server from
    // a missing connection.
    giftingIsReachable = reply.wasHeard;
    if (!reply) {
        Debug::LogWarning("GetGiftingCars error ", reply.failure);
        if (!reply.error.empty()) Dialogs::ShowCustomMessage(Translations::Get(reply.error));
        co_return;
    }
    MyItems = reply.items;
    SentItems = reply.requests;
    ReceiveItems = reply.receiveRequests;
    // Comes before the event, so that listeners already find these cars owned. On failure this
    // point isn't reached and the old lists stay.
    OwnAcceptedCars();
    OnReceiveItems.Raise();
}

/// Also those that he accepted on another machine, or just before the game ended.
void GiftingPage::OwnAcceptedCars() const {
    if (!ToggleUnlockButton::Instance) return;
    for (const GiftRequest& gift : ReceiveItems) {
        const CarInformations* const car = InstantiateCars::Find(gift.productID);
        // Only cars still locked are added, so loading the same accepted gift again changes
        // nothing. A product that isn't found is passed over.
        if (gift.status == STATUS_ACCEPTED && car && car->IsLocked()) ToggleUnlockButton::Instance->OwnCar(car->carID);
    }
}

void GiftingPage::Receive(const GiftRequest& gift) {
    // A gift told twice replaces its earlier entry, so it is counted once.
    std::erase_if(ReceiveItems, [&](const GiftRequest& known) { return known.id == gift.id; });
    ReceiveItems.push_back(gift);
    InboxManager::OnNewGiftRecieved.Raise(true);
}

// ---- What the player does ----

void GiftingPage::SendGift(const GiftRequest& gift) {
    // insert gives false when the car is already under way, so a second tap sends nothing until
    // the first reply has come.
    if (!underWay.insert(gift.productID).second) return;
    StartRoutine(Send(gift.productID, Questions::SendGift{.productID = gift.productID,
                                                          .to = gift.to,
                                                          .message = gift.message,
                                                          .fromName = gift.fromName,
                                                          .toName = gift.toName}));
}

// Both arguments are held by value, as the routine outlives the gift that SendGift was called
// with.
Routine GiftingPage::Send(std::string car, ReadyQuestion<SendGiftReply> wish) {
    const WaitingSign sign(Dialogs::ShowPleaseWait());
    const auto reply = co_await Ask(wish);
    // Freed before the reply is judged, so that a failed gift can be tried again.
    underWay.erase(car);
    GetGiftingCars(); // also when it failed: he may have given it on another machine
    if (!reply) co_return void(Dialogs::ShowFailure(reply));
    OnSend.Raise();
    Dialogs::ShowCustomMessage(Translations::Get("Gift Sent successfully"));
}

/// A car that he has already goes back to who gave it.
void GiftingPage::ClaimGift(const GiftRequest& gift, GiftStatus status) {
    const std::string car = WithoutEdition(gift.productID);
    if (!underWay.insert(car).second) return; // also where another friend has given the same one
    // The changed status is what the server gets and what the list shows. It also makes Claim end
    // before it would unlock anything.
    if (status == STATUS_ACCEPTED && RewardsChecker::IHaveCar(car)) status = STATUS_OWNED;
    StartRoutine(Claim(gift.id, car, status));
}

Routine GiftingPage::Claim(int id, std::string car, GiftStatus status) {
    const WaitingSign sign(Dialogs::ShowPleaseWait());
    const Questions::AnswerGift wish{.giftID = id, .status = status};
    const auto reply = co_await Ask(wish);
    underWay.erase(car);
    GetGiftingCars(); // a list on its way may be older; when it failed, he may have answered on another machine
    if (!reply) co_return void(Dialogs::ShowFailure(reply));
    // Looked up again by id, since the list may have been replaced during the wait and the gift
    // may no longer be in it.
    const auto answered = std::ranges::find(ReceiveItems, id, &GiftRequest::id);
    // Marked here without waiting for the new load, so that the log, the counter and the check for
    // the last gift below already see the answer.
    if (answered != ReceiveItems.end()) answered->status = status;
    InboxManager::OnNewGiftRecieved.Raise(false);
    if (!reply.message.empty()) Dialogs::ShowCustomMessage(Translations::Get(reply.message));
    if (status != STATUS_ACCEPTED || !ToggleUnlockButton::Instance) co_return;
    Audio::PlayOnce(Audio::Find("interface/level_up"));
    const bool hasGoneOn = GuiManager::HasScreen() && !Object::FindFirst<GiftingWindow>();
    const bool isLast = totalPendingGiftsCount() == 0;
    // Accepting one of two waiting gifts leaves a count of 1, so the car is just added, with a
    // short message. Accepting the last one goes to UnlockCar, unless the player has opened
    // another screen by now.
    if (isLast && !hasGoneOn) co_return ToggleUnlockButton::Instance->UnlockCar(car); // it waits before him
    ToggleUnlockButton::Instance->OwnCar(car);
    Dialogs::ShowCustomLabelMessage("+ " + PrizeCards::NameOf(car), ColorNamed("signal"), 3);
}
