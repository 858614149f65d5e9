#include "game/community/rewards/RewardClaim.h"

#include "game/backend/Ask.h"
#include "game/backend/DownloadManager.h"
#include "game/community/rewards/DailyRewards.h"
#include "game/core/text/Translations.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/ToggleUnlockButton.h"
#include "game/garage/looks/DriverLooks.h"
#include "game/garage/looks/HelmetPage.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Manager.h"
#include "platform/audio/Audio.h"
#include "platform/base/Colors.h"
#include "platform/input/Input.h"
#include "platform/ui/UICamera.h"

#include <nlohmann/json.hpp>

static const Register<RewardClaimGui> registerScreen;

void RewardClaimGui::Describe(Description<RewardClaimGui>& screen) {
    using S = RewardClaimGui;
    screen.Fields<&S::CompetitionImage, &S::CompetitionMessage, &S::hint, &S::cars>();
    screen.Messages<&S::OnClick, &S::OnYes, &S::OnNo>();
}

void RewardClaimGui::OnStart() {
    if (!RewardsChecker::instance || RewardsChecker::instance->Rewards.empty()) return GuiManager::Pop();
    currentReward = RewardsChecker::instance->Rewards.front();
    const Reward& reward = currentReward.Merged.front();
    ShowPicture(reward);
    CompetitionMessage->text = Translations::Get(reward.Message);
    hint->object.SetActive(reward.Rewards.size() > 1);
    cars->Show(reward.Rewards, currentReward.count);
    UICamera::Select(nullptr); // also after the reward before, when the garage's button is chosen again
    Audio::PlayOnce(Audio::Find("interface/reward"));
}

void RewardClaimGui::OnDestroy() {
    if (!claimSucceed && RewardsChecker::instance) RewardsChecker::instance->OnOK();
}

void RewardClaimGui::ShowPicture(const Reward& reward) {
    static const std::map<std::string, const char*> icons{
        {"Daily", "calendar-check"},
        {"Weekly", "fire"},
        {"AdWatch", "video"},
        {"Score", "medal"},
        {"ClubOwn", "users-three"},
        {"ClubEvent", "trophy"},
        {"ClubMemberXP", "users-three"},
        {"ClubMemberDaily", "users-three"},
        {"Competition", "trophy"},
    };
    const auto icon = icons.find(reward.Type);
    CompetitionImage->SetFile(Text("icons/", icon == icons.end() ? "gift" : icon->second));
    DownloadManager::Show(reward.ImageURL, *this, CompetitionImage);
}

// ---- Choosing ----

/// Return alone chooses nothing, as somebody may press it just when the screen opens. It shows where the keys are.
void RewardClaimGui::OnFrame() {
    if (!UICamera::Selected() && Input::TakeAny({Key::Return, Key::JoystickButton0}))
        UICamera::SelectByKey(*cars->object.Children().front());
}

void RewardClaimGui::OnClick(CarButton* button) {
    if (std::exchange(OnClick_clicked, true)) return;
    chosen = button->CarId;
    Dialogs::ShowItemClaimConfirmation(&object, PrizeCards::NameOf(chosen, currentReward.count));
}

// ---- Getting it ----

/// What he has chosen, as it is asked for: until he has it, as the game may end before the answer comes.
static constexpr Stored<std::string> openClaim{"OpenClaim"};

bool RewardClaimGui::IsClaiming() { return !openClaim.Get().empty(); }

/// The checker goes on with it when he closes the screen meanwhile.
void RewardClaimGui::OnYes() {
    const bool isGroup = currentReward.Merged.size() > 1;
    const std::vector<std::string> products = isGroup ? currentReward.GetProducts() : std::vector{chosen};
    openClaim = ToJson(Questions::ClaimRewards{.competitionIDs = currentReward.GetIdsArray(), .products = products});
    PlayerPrefsWrapper::Save();
    RewardsChecker::instance->StartRoutine(Claim(this));
    StartRoutine(Wait());
}

Routine RewardClaimGui::Wait() {
    const LoadingSign sign("PleaseWait", false);
    co_await Until([this] { return !OnClick_clicked; });
}

/// Those of one kind that are claimed together; 0 for anything else.
static int CountOf(const std::vector<std::string>& products) {
    int count = 0;
    for (const std::string& product : products)
        if (const auto portion = PortionOf(product)) count += portion->count;
    return count;
}

/// Charges come once, also when several games of his have asked for them. A car or a helmet he just has.
static bool Receive(const std::string& claim, const std::vector<std::string>& products) {
    const std::string thing = WithoutEdition(products[0]);
    const auto portion = PortionOf(products[0]);
    if (!portion && IsHelmet(thing)) AvatarMarket::Win(thing);
    else if (!portion) ToggleUnlockButton::Instance->OwnCar(thing);
    bool isNew = false;
    PlayerPrefsWrapper::ChangeNewest({openClaim.key, "NOS", "SMOKE", "EFFECT"}, [&] {
        isNew = openClaim.Get() == claim;
        if (isNew && portion) portion->what->earned = portion->what->earned + CountOf(products);
        if (isNew) openClaim = "";
    });
    return isNew;
}

/// To his next reward, unless he has closed the screen.
static void GoOn(const Ref<RewardClaimGui>& screen) {
    RewardsChecker& checker = *RewardsChecker::instance;
    if (!screen) return checker.checkRewardsButton->SetActive(!checker.Rewards.empty());
    GuiManager::Pop();
    checker.ShowClaim();
}

/// A car that he has won waits before him in the garage after the last one.
static void Celebrate(const std::vector<std::string>& products, const Ref<RewardClaimGui>& screen) {
    Audio::PlayOnce(Audio::Find("interface/level_up"));
    RewardsChecker& checker = *RewardsChecker::instance;
    const std::string& product = products[0];
    if (InstantiateCars::Find(product)) checker.newCar = product;
    const bool isLast = checker.Rewards.empty() && screen;
    const std::string car = isLast ? std::exchange(checker.newCar, "") : "";
    if (car.empty()) GoOn(screen);
    else ToggleUnlockButton::Instance->UnlockCar(car);
    if (car == product) return;
    const std::string name = PrizeCards::NameOf(product, CountOf(products));
    const Object* const note = Dialogs::ShowCustomLabelMessage("+ " + name, ColorNamed("signal"), 3);
    constexpr float belowThings = -106; // that he can choose next
    if (note && GuiManager::peek_gui("claim_reward")) note->FindChild("Hint")->Get<UIArea>()->offset.y = belowThings;
}

Routine RewardClaimGui::Claim(Ref<RewardClaimGui> screen) {
    const std::string claim = openClaim;
    const auto wish = FromJson<Questions::ClaimRewards>(claim);
    if (!wish || wish->products.empty()) co_return void(openClaim = "");
    auto reply = co_await Ask(*wish);
    for (int tries = 4; !reply.wasHeard && tries > 0; --tries) {
        co_await RealSeconds(2);
        reply = co_await Ask(*wish);
    }
    RewardsChecker& checker = *RewardsChecker::instance;
    if (screen) screen->OnClick_clicked = false;
    const bool isGone = reply.Error == "it is claimed already"; // by another game of his
    if (!reply.Error.empty() && openClaim.Get() == claim) openClaim = ""; // a hotel's page says nothing about it
    if (!reply && !isGone) {
        Debug::LogError("claim_reward: ", reply.failure);
        Dialogs::ShowClaimFailed(&checker.object);
        if (!reply.wasHeard && screen) GuiManager::Pop();
        co_return;
    }
    std::erase_if(checker.Rewards,
                  [&](const MergedReward& reward) { return reward.GetIdsArray() == wish->competitionIDs; });
    if (screen) screen->claimSucceed = true;
    if (!isGone && Receive(claim, wish->products)) co_return Celebrate(wish->products, screen);
    GoOn(screen);
    if (isGone) Dialogs::ShowCustomMessage(Translations::Get(reply.failure));
}
