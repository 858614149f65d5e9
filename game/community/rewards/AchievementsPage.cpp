/*
 * Shows the achievements of the games service as rows, and the number of due ones on a counter
 * elsewhere. The page makes its rows once, at the start, and gives each of them just a key. A row
 * looks everything else up by that key, again after each payment, so it holds no state that could
 * grow stale. The counter listens to the same event.
 */
#include "game/community/rewards/AchievementsPage.h"

#include "game/community/rewards/Achievements.h"
#include "game/core/text/Dates.h"
#include "game/social/inbox/NotificationCounters.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Colors.h"
#include "platform/device/Account.h"

static const Register<AchievementsPage> registerPage;
static const Register<AchievementRow> registerRow;
static const Register<OpenAchievementTip> registerTip;
static const Register<ShowAchievements> registerButton;
static const Register<ShowDueCount> registerCount;

void AchievementsPage::Describe(Description<AchievementsPage>& page) {
    using P = AchievementsPage;
    page.Fields<&P::rows, &P::row, &P::title, &P::count, &P::purse>();
}

void AchievementsPage::OnStart() {
    int reached = 0, all = 0;
    for (const AchievementInfo& achievement : AchievementsManager::All()) {
        if (!AchievementsHandler::Knows(achievement.key)) continue; // it is paid elsewhere
        if (Object* const made = Object::Spawn(row, rows.Get())) made->Get<AchievementRow>()->Show(achievement.key);
        ++all;
        // Counts what was unlocked, whether or not it was paid. With 3 of 12 unlocked the label
        // reads "3/12".
        reached += AchievementsHandler::UnlockedAt(achievement.key) > 0;
    }
    count->text = Text(reached, '/', all);
}

/// Who is rich needs more room for it.
void AchievementsPage::OnLateFrame() {
    // Measured each frame, since the purse can grow while the page is open. Without bounds the
    // title keeps its last width.
    const auto taken = UIBoundsOf(*purse);
    if (!taken) return;
    constexpr float gap = 16;
    const float begin = title->object.Position().x;
    // The title's position counts as the edge where reading starts. If it begins at 100 and the
    // purse at 700, the line may be 700 - 100 - 16 = 584 wide; from right to left the purse's far
    // edge is used instead.
    title->lineWidth = (UIArea::rightToLeft ? begin - taken->high.x : taken->low.x - begin) - gap;
}

void AchievementRow::Describe(Description<AchievementRow>& row) {
    using R = AchievementRow;
    row.Fields<&R::picture, &R::nameLabel, &R::description, &R::done, &R::button>();
}

// A payment refreshes all rows, not just the one that was paid, as the event doesn't say which it
// was.
void AchievementRow::OnCreate() { AchievementsManager::OnPaid.Listen(*this, &AchievementRow::Refresh); }

void AchievementRow::Show(const std::string& achievement) {
    key = achievement;
    Refresh();
}

void AchievementRow::Refresh() {
    // The key must be in the table, or value() throws. The page passes keys that it has just read
    // from there.
    const AchievementInfo achievement = AchievementsManager::GetSocialAchievement(key).value();
    const std::int64_t when = AchievementsHandler::UnlockedAt(achievement.key);
    picture->SetFile(achievement.imageBG);
    picture->Texture().color = ColorNamed(when ? "signal" : "haze");
    nameLabel->text = Translations::Get(achievement.name.key);
    // Colour and text follow the time of unlocking, while the tick and the button further down
    // follow the payment. Something unlocked but unpaid therefore shows its date and an enabled
    // button, and once paid, the date and the tick.
    description->text = when ? DateText(when) : Translations::Get(achievement.description.key);
    button->achievementKey = achievement.key;
    button->ShowWorth();
    const bool isDue = achievement.isDue();
    if (isDue) button->enableButton();
    else button->disableButton();
    button->object.GetInChildren<UIPlate>()->look = isDue ? "people" : "waiting";
    done->SetActive(achievement.isCompleted);
    button->object.SetActive(!achievement.isCompleted);
}

void OpenAchievementTip::Describe(Description<OpenAchievementTip>& button) {
    button.Messages<&OpenAchievementTip::OnClick>();
}

void OpenAchievementTip::OnClick() { Dialogs::Show("Achievmentrules"); }

void ShowAchievements::Describe(Description<ShowAchievements>& button) {
    button.Messages<&ShowAchievements::OnClick>();
}

void ShowAchievements::OnClick() {
    // A signed-out player is asked to sign in, and the page isn't opened.
    if (!Account::IsSignedIn()) return NetworkChecker::Instance->AskSignIn();
    GuiManager::PushGui("Achievements");
}

void ShowDueCount::Describe(Description<ShowDueCount>& count) {
    count.Fields<&ShowDueCount::notif, &ShowDueCount::notif_label>();
}

// The same method serves both cases: enabling picks up what was reached while the counter was
// hidden, and the event lowers the number while it is in view.
void ShowDueCount::OnCreate() { AchievementsManager::OnPaid.Listen(*this, &ShowDueCount::OnEnable); }
void ShowDueCount::OnEnable() { ShowNumber(*notif, *notif_label, AchievementsManager::DueCount()); }
