#include "game/community/rewards/DailyRewards.h"

#include "game/backend/Ask.h"
#include "game/backend/gamedata/GameData.h"
#include "game/backend/gamedata/GameDataUploader.h"
#include "game/community/rewards/RewardClaim.h"
#include "game/core/text/Translations.h"
#include "game/garage/CarButton.h"
#include "game/garage/InstantiateCars.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Manager.h"
#include "platform/base/Calendar.h"
#include "platform/input/Input.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIPlate.h"

static const Register<RewardsChecker> registerChecker;
static const Register<DailyXPReward> registerDaily;
static const Register<RewardMeter> registerMeter;
static const Register<ExperienceLabel> registerExperience;
static const Register<GetMonthlyReturnCars> registerCars;

// ---- What waits for him ----

void RewardsChecker::Describe(Description<RewardsChecker>& checker) {
    checker.Fields<&RewardsChecker::checkRewardsButton>();
    checker.Messages<&RewardsChecker::CheckMyRewards, &RewardsChecker::OnOK, &RewardsChecker::OnUserDataChanged>();
}

void RewardsChecker::OnStart() {
    checkRewardsButton->SetActive(false);
    Look();
}

void RewardsChecker::Look() { RestartRoutine(getMyRewards(false)); }

void RewardsChecker::OnUserDataChanged() {
    StopAllRoutines(); // what the one before has just claimed waits for him
    if (GuiManager::peek_gui("claim_reward")) GuiManager::ClearGui();
    Rewards.clear(); // they were somebody else's
    newCar.clear();
    OnStart();
}

void RewardsChecker::CheckMyRewards() {
    if (!NetworkChecker::CanAsk()) return NetworkChecker::Instance->AskSignIn();
    checkRewardsButton->SetActive(false);
    RestartRoutine(getMyRewards(true));
}

void RewardsChecker::OnOK() {
    if (checkRewardsButton) checkRewardsButton->SetActive(true); // none: the garage is being left
}

bool RewardsChecker::IHaveCar(const std::string& carId) {
    const CarInformations* const car = InstantiateCars::Find(carId);
    return car && !car->IsLocked();
}

std::vector<std::string> RewardsChecker::StillToWin(std::vector<std::string> prizes) {
    std::erase_if(prizes, [](const std::string& prize) { return IHaveCar(prize) || !CarButton::CanShow(prize); });
    return prizes;
}

void RewardsChecker::OnFrame() {
    if (std::exchange(pointer, UICamera::Pointer()) != UICamera::Pointer()) pointerMoved = Time::RealNow();
    const bool isBack = Input::IsUsed() && !GuiManager::IsOpen();
    if (!isBack || Calendar::Today() == day) return;
    GameData::ApplicationStarted(); // he left the game open overnight: today's totals begin anew, too
    GameDataUploader::Upload();
    Look();
}

/// Tells him what he gets for coming back today, and leaves him time to read it.
static Routine BeginDay(bool clickedByUser) {
    const auto day = co_await Ask(Questions::GetDailyXp());
    if (day) {
        rewardDays = day.RewardDays;
        consecutiveDays = day.ConsecutiveDays;
        if (RewardMeter::instance) RewardMeter::instance->Refresh();
        if (DailyXPReward::instance) DailyXPReward::instance->Show(day);
    } else Debug::LogError("get_daily_xp: ", day.failure);
    if (!clickedByUser) co_await RealSeconds(day.RewardXP > 0 ? 6 : 2); // he has just come in
}

Routine RewardsChecker::getMyRewards(bool clickedByUser) {
    std::optional<LoadingSign> sign;
    if (clickedByUser) sign.emplace("PleaseWait", false);
    day = Calendar::Today();
    co_await Until([] { return NetworkChecker::CanAsk() && !NetworkChecker::IsVisiting(); }); // his days count at home
    if (RewardClaimGui::IsClaiming()) co_await RewardClaimGui::Claim();
    if (RewardClaimGui::IsClaiming()) co_return;
    co_await BeginDay(clickedByUser);
    // His last drive counts, too.
    co_await Until([] { return NetworkChecker::CanAsk() && !GameData::Current().Uploading(); });

    auto won = co_await Ask(Questions::GetRewards());
    sign.reset();
    if (!won) {
        Debug::LogError("get_rewards: ", won.failure);
        if (!clickedByUser) co_return;
        checkRewardsButton->SetActive(true); // he may try again
        co_return void(Dialogs::ShowFailedToGetRewards());
    }
    if (won.WinRewards.empty()) co_return;
    Rewards = GroupRewards(won.WinRewards);
    checkRewardsButton->SetActive(true);
    const auto isBusy = clickedByUser ? GuiManager::HasScreen : GuiManager::IsOpen; // who asks leaves the first hints
    co_await Until([this, isBusy, clickedByUser] { // who is on his way to a button reaches it
        const bool rests = clickedByUser || Time::RealNow() > pointerMoved + 1;
        return rests && !isBusy() && !ProgressLoadingLevel::IsOnItsWay() && !InstantiateCars::IsCarArriving();
    });
    ShowClaim();
}

/// Those that offer nothing come last.
void RewardsChecker::ShowClaim() {
    checkRewardsButton->SetActive(false);
    for (MergedReward& reward : Rewards) {
        std::vector<std::string>& offered = reward.Merged.front().Rewards;
        offered = StillToWin(std::move(offered));
    }
    std::ranges::stable_partition(Rewards, &MergedReward::OffersSomething);
    if (!Rewards.empty()) GuiManager::SetGui("claim_reward");
}

// ---- For each day ----

void DailyXPReward::Describe(Description<DailyXPReward>& reward) {
    reward.Fields<&DailyXPReward::panel, &DailyXPReward::texture, &DailyXPReward::Label>();
    reward.Messages<&DailyXPReward::Close>();
}

void DailyXPReward::Show(const DailyXpReply& reply) {
    if (reply.RewardXP <= 0) return;
    GameData& player = GameData::Current();
    // The servers have done so, too. What they said last of all his experience may have it already.
    Scoring(player).AddGift(std::clamp(reply.TotalXP - player.MYXP, 0, reply.RewardXP));
    player.profile.Keep(player);
    if (!reply.Text.empty()) Label->text = Translations::Get(reply.Text);
    if (!reply.Image.empty()) texture->icon = reply.Image;
    panel->SetActive(true);
    if (object.IsActive()) OnEnable();
}

/// A page that had covered it begins its time anew.
void DailyXPReward::OnEnable() {
    if (panel->IsActiveItself()) SendLater("Close", 6);
}

void DailyXPReward::Close() { panel->SetActive(false); }

// ---- For many days ----

void RewardMeter::Describe(Description<RewardMeter>& meter) {
    meter.Fields<&RewardMeter::pbLabel_MonthlyReturn, &RewardMeter::pbGui_MonthlyReturn>();
    meter.Messages<&RewardMeter::OnClick>();
}

void RewardMeter::Refresh() {
    pbLabel_MonthlyReturn->text = Text(rewardDays.Get(), '/', DaysForACar);
    pbGui_MonthlyReturn->value = float(rewardDays) / DaysForACar;
}

void RewardMeter::OnClick() { GuiManager::SetGui("ProfileCarsGui"); }

void GetMonthlyReturnCars::Describe(Description<GetMonthlyReturnCars>& page) {
    page.Fields<&GetMonthlyReturnCars::cars>();
}

void GetMonthlyReturnCars::OnStart() {
    if (!InstantiateCars::Grid()) { // a level knows no cars to win
        Object::Spawn("garage/Cars", &object);
        InstantiateCars::RemoveHiddenCars();
    }
    StartRoutine(Load());
}

Routine GetMonthlyReturnCars::Load() {
    const auto offered = co_await Ask(Questions::GetDailyRewards());
    if (!offered) {
        Debug::LogError("get_daily_rewards: ", offered.failure);
        co_return void(Dialogs::ShowFailedToGetRewards());
    }
    cars->Show(RewardsChecker::StillToWin(offered.Rewards));
}

// ---- For experience ----

void ExperienceLabel::OnFrame() {
    const int experience = GameData::Current().MYXP;
    object.Get<UILabel>()->text =
        Text(Translations::Number(experience), '/', Translations::Number(NextRewardedExperience(experience)), " XP");
}
