#pragma once

#include "game/community/rewards/PrizeCards.h"
#include "game/social/messaging/Friend.h"
#include "game/ui/screens/InFront.h"
#include "game/ui/widgets/Tabs.h"
#include "platform/scene/Only.h"

/// The window of gifts: the player chooses one of his cars and a friend for it, or sees what he has sent and got.
class GiftingWindow final : public InFront {
public:
    static inline Only<GiftingWindow> instance;

    /// Opens it, or says why that can't be. With a friend the car that is chosen goes to him. He is passed by value,
    /// since the page that knows him closes.
    static void Show(FriendPtr receiver = nullptr);

    Ref<PrizeCards> carList;
    Ref<Object> carsPage, friendsList;
    Ref<Tab> giftButton, LogButton;

    std::string selectedCarId;         // to give
    void AskToSend(const Friend& who); // it to him

    // ---- Messages of the buttons, the cards and the question ----
    void OnGift(); // to the cars
    void OnInfo();
    void OnClick(CarButton* card);
    void DoSendGift();

    bool IsScreen() const override { return true; }
    void StepBack() override;
    void Hide() { object.SetActive(false); }

    static void Describe(Description<GiftingWindow>& window);
    void OnCreate() override { instance = this; }
    void OnEnable() override;

private:
    void Refresh();
    void OnSent();

    FriendPtr receiver;               // chosen before the car
    std::string friendId, friendName; // who is to get it
};

/// Opens it.
class ShowGiftingPage final : public Component {
public:
    void OnClick() { GiftingWindow::Show(); }

    static void Describe(Description<ShowGiftingPage>& button) { button.Messages<&ShowGiftingPage::OnClick>(); }
};

/// Counts the gifts that wait for the player's answer.
class ShowGiftsCount final : public Component {
public:
    Ref<Object> notif;
    Ref<UILabel> notif_label;

    static void Describe(Description<ShowGiftsCount>& count);
    void OnEnable() override;

private:
    void Refresh() { Show(false); }
    void Show(bool isNew);
};
