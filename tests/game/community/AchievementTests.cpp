/*
 * Unlocks achievements and presses a timed reward button in a started game, then reads the results
 * back from the wallet and the saved preferences. The day of an unlock belongs to the account that
 * is signed in, while the payment belongs to the selected profile, so the first test changes these
 * two separately. Calls are repeated on purpose: the second one must change neither the day nor
 * the money.
 */
#include "game/community/rewards/Achievements.h"

#include "game/community/rewards/RewardButtons.h"
#include "game/garage/economy/Wallet.h"
#include "platform/base/Calendar.h"
#include "tests/support/StartedGame.h"

TEST_CASE("an achievement is kept with its day for who is signed in, and pays each player once") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    AchievementsHandler::Unlock("Goal");
    // Nobody is signed in at this point, so the unlock leaves no day behind and the query gives 0.
    CHECK(AchievementsHandler::UnlockedAt("Goal") == 0);
    Account::SignIn();
    AchievementsHandler::Unlock("Goal");
    const std::int64_t when = AchievementsHandler::UnlockedAt("Goal");
    CHECK(std::abs(when - Calendar::Milliseconds()) < 60'000);
    AchievementsHandler::Unlock("Goal");
    CHECK(AchievementsHandler::UnlockedAt("Goal") == when); // the first one counts

    PlayerPrefsWrapper::SelectProfile("ann");
    const auto paid = AchievementsManager::SocialAchievementCompleted("GOAL");
    REQUIRE(paid);
    CHECK(Wallet::money == paid->money);
    CHECK(Wallet::stars == paid->star);
    // Ann was paid under "GOAL", and that counts for "Goal" as well, so this gives nothing.
    CHECK(!AchievementsManager::SocialAchievementCompleted("Goal"));
    CHECK(!AchievementsManager::SocialAchievementCompleted("Gaol"));
    CHECK(Wallet::money == paid->money);
    PlayerPrefsWrapper::SelectProfile("bob");
    CHECK(Wallet::money == 0);
    CHECK(AchievementsManager::SocialAchievementCompleted("Goal"));

    AchievementsHandler::Unlock("Gaol");
    CHECK(ann.game.Logged("Can not find achievementName : Gaol"));
}

TEST_CASE("a daily reward is paid again when its time is over, whatever language the clock speaks") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    PlayerPrefsWrapper::SelectProfile("ann");
    Object& object = Object::Create("Daily");
    object.Add<UIButton>();
    ButtonTimer& button = object.Add<ButtonTimer>();
    button.achievementKey = "DailyVisit";
    const int worth = AchievementsManager::GetSocialAchievement("DailyVisit")->money;
    button.OnClick();
    CHECK(Wallet::money == worth);
    button.OnClick();
    CHECK(Wallet::money == worth);
    const std::string started = PlayerPrefsWrapper::GetString("DailyVisit_DateTime");
    CHECK(started.size() == std::string("2026-12-24T18:30:00").size());
    // Puts the start of the wait into 2020 instead of waiting: "2026-12-24T18:30:00" would become
    // "2020-12-24T18:30:00". This relies on the year being the first four characters, in whatever
    // language the clock is set.
    PlayerPrefsWrapper::SetString("DailyVisit_DateTime", "2020" + started.substr(4));
    button.OnClick();
    CHECK(Wallet::money == 2 * worth);
    ann.ExpectErrors(); // there are no dialogs without a garage
}
