#include "game/community/rewards/RewardButtons.h"

#include "game/community/rewards/Achievements.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/audio/Audio.h"
#include "platform/base/Calendar.h"
#include "platform/base/Colors.h"

#include <ctime>

static const Register<ButtonAchievement> registerAchievement;
static const Register<ButtonTimer> registerTimer;

void RewardButton::ShowWorth() {
    const auto achievement = AchievementsManager::GetSocialAchievement(achievementKey);
    if (!achievement) return;
    if (cashLabel) cashLabel->text = Translations::Number(achievement->money);
    if (starLabel) starLabel->text = Text(achievement->star);
}

static void Celebrate(const AchievementInfo& paid) {
    Audio::PlayOnce(Audio::Find("interface/reward"));
    const std::string text = "+ " + Translations::Count(paid.money, "{number} coins");
    Dialogs::ShowCustomLabelMessage(text, ColorNamed("signal"), 2);
}

void ButtonAchievement::OnClick() {
    const auto paid = AchievementsManager::SocialAchievementCompleted(achievementKey);
    if (!paid) return;
    disableButton();
    Celebrate(*paid);
}

// ---- Again and again ----

void ButtonTimer::Describe(Description<ButtonTimer>& button) {
    using B = ButtonTimer;
    RewardButton::Describe(button);
    button.Fields<&B::expireTime, &B::activateOnClick, &B::progressSlider>();
}

// When a timer was started is stored in one form, whatever the player's language: 2026-12-24T18:30:00, by his own
// clock.
static constexpr const char* TimeForm = "%Y-%m-%dT%H:%M:%S";

static std::time_t LocalNow() { return std::time_t(Calendar::ToMilliseconds(Calendar::LocalNow()) / 1000); }

static std::string TimeKey(const std::string& achievement) { return achievement + "_DateTime"; }

double ButtonTimer::Elapsed() const {
    std::tm parts{};
    const std::string stored = PlayerPrefsWrapper::GetString(TimeKey(achievementKey));
    if (!strptime(stored.c_str(), TimeForm, &parts)) return std::numeric_limits<double>::infinity();
    const double elapsed = std::difftime(LocalNow(), timegm(&parts));
    return elapsed < 0 ? std::numeric_limits<double>::infinity() : elapsed; // the clock was ahead then
}

void ButtonTimer::OnFrame() {
    const double elapsed = Elapsed();
    if (progressSlider) progressSlider->value = float(std::clamp(elapsed / expireTime, 0.0, 1.0));
    if (elapsed >= expireTime) enableButton();
    else disableButton();
}

void ButtonTimer::OnClick() {
    if (activateOnClick) StartTimer();
}

void ButtonTimer::StartTimer() {
    const auto paid = AchievementsManager::Pay(achievementKey, [this](const AchievementInfo&) {
        if (Elapsed() < expireTime) return false;
        const std::time_t now = LocalNow();
        std::tm parts{};
        gmtime_r(&now, &parts);
        char text[32];
        std::strftime(text, sizeof text, TimeForm, &parts);
        PlayerPrefsWrapper::SetString(TimeKey(achievementKey), text);
        return true;
    });
    if (paid) Celebrate(*paid);
}
