#pragma once

#include "game/community/rewards/MergedRewards.h"
#include "game/community/rewards/PrizeCards.h"
#include "game/core/storage/Stored.h"
#include "platform/scene/Only.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UILabel.h"

class UIPlate;

/// On how many days the player has come back, and on how many without a break.
inline constexpr Stored<int> rewardDays{"RewardDays"}, consecutiveDays{"ConsecutiveDays"};

/// Looks in the garage for what the player has won, and offers it to him as soon as nothing else keeps him busy.
class RewardsChecker final : public Component {
public:
    static inline Only<RewardsChecker> instance;

    Ref<Object> checkRewardsButton; // there while something waits for him

    std::vector<MergedReward> Rewards; // the first one is offered next
    std::string newCar;                // that he has won among them, until he sees it

    void Look();           // he may have won something just now
    void CheckMyRewards(); // the button
    void ShowClaim();      // opens the screen for the first one, or ends the search
    void OnOK();           // he has read that something went wrong
    void OnUserDataChanged();

    static bool IHaveCar(const std::string& carId);
    static std::vector<std::string> StillToWin(std::vector<std::string> prizes); // neither his cars nor hidden ones

    static void Describe(Description<RewardsChecker>& checker);
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnFrame() override;

private:
    Routine getMyRewards(bool clickedByUser);

    Vector2 pointer;
    double pointerMoved = -1; // real time
    double day = 0;           // on which he was last asked for
};

/// Says how much experience the player gets for coming back today.
class DailyXPReward final : public Component {
public:
    static inline Only<DailyXPReward> instance;

    Ref<Object> panel;
    Ref<UIPlate> texture; // whose icon the servers may choose
    Ref<UILabel> Label;

    void Show(const DailyXpReply& reply);
    void Close();

    static void Describe(Description<DailyXPReward>& reward);
    void OnCreate() override { instance = this; }
    void OnEnable() override;
};

/// On how many days he has come back; thirty bring a car.
class RewardMeter final : public Component {
public:
    static inline Only<RewardMeter> instance;

    Ref<UILabel> pbLabel_MonthlyReturn;
    Ref<UIBar> pbGui_MonthlyReturn;

    void Refresh();
    void OnClick();

    static void Describe(Description<RewardMeter>& meter);
    void OnCreate() override { instance = this; }
    void OnStart() override { Refresh(); }
};

/// Shows the cars that he can choose from then.
class GetMonthlyReturnCars final : public Component {
public:
    Ref<PrizeCards> cars;

    static void Describe(Description<GetMonthlyReturnCars>& page);
    void OnStart() override;

private:
    Routine Load();
};

/// Keeps on a label how much experience the player has, and how much brings the next reward: "1520/3000 XP".
class ExperienceLabel final : public Component {
public:
    static void Describe(Description<ExperienceLabel>&) {}
    void OnEnable() override { OnFrame(); } // it is drawn in the same frame
    void OnFrame() override;
};
