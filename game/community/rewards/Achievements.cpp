/*
 * Links what the games service has recorded as unlocked with what the game itself has paid out.
 * Entries come from a table, take their worth from the economy data, and count as paid once 1 is
 * stored under their key. An entry is due when the service knows a time for it and that mark is
 * missing. Payment goes through one method that checks and writes in a single stored change, then
 * tells the listeners.
 */
#include "game/community/rewards/Achievements.h"

#include "game/garage/economy/Wallet.h"
#include "platform/base/Table.h"
#include "platform/base/Words.h"
#include "platform/device/Account.h"

using Achievements = std::vector<AchievementInfo>;

static const RegisterTable<Achievements> registerList("achievementList");

// ---- The games service ----

static constexpr std::string_view achievementIds[] = {
    "TigerHits",       "FalconSitsOnCarHood", "HatsOff",     "SnowManBursted",
    "BulbBurstSingle", "BlownTire",           "RecordVideo", "Doughnut",
    "Wheelie",         "SideWheel",           "AirTime",     "Goal"};

bool AchievementsHandler::Knows(std::string_view achievement) {
    return std::ranges::count(achievementIds, achievement) > 0;
}

std::int64_t AchievementsHandler::UnlockedAt(std::string_view achievement) { return Account::AchievedAt(achievement); }

// An unknown name logs an error, while a signed-out player or a refusal by the account ends it
// silently. Names must match the list above letter for letter, unlike in GetSocialAchievement.
void AchievementsHandler::Unlock(std::string_view achievement) {
    if (!Knows(achievement)) return Debug::LogError("Can not find achievementName : ", achievement);
    if (!Account::IsSignedIn() || !Account::Achieve(achievement)) return;
    Debug::Log("Achievement Unlocked -- ", achievement);
}

// ---- What pays ----

void AchievementInfo::Describe(Description<AchievementInfo>& achievement) {
    using A = AchievementInfo;
    achievement.Fields<&A::key, &A::name, &A::description, &A::imageBG, &A::xp, &A::money, &A::star>();
}

bool AchievementInfo::isDue() const { return !isCompleted && AchievementsHandler::UnlockedAt(key) > 0; }

std::vector<AchievementInfo> AchievementsManager::All() {
    Achievements all = Table<Achievements>("achievementList");
    for (AchievementInfo& achievement : all) {
        const EconomyData worth = EconomyManager::GetDataForKey(achievement.key);
        // A key of "nil" means there is no entry, so the values read from the table stay.
        // Otherwise only the economy part is replaced, and name, description and picture are kept.
        if (worth.key != "nil") static_cast<EconomyData&>(achievement) = worth;
        achievement.isCompleted = PlayerPrefsWrapper::GetInt(achievement.key) == 1;
    }
    return all;
}

std::optional<AchievementInfo> AchievementsManager::GetSocialAchievement(std::string_view key) {
    for (const AchievementInfo& achievement : All())
        if (Lower(achievement.key) == Lower(key)) return achievement;
    return {};
}

int AchievementsManager::DueCount() { return int(std::ranges::count_if(All(), &AchievementInfo::isDue)); }

// Asks only whether it was paid before, not whether the games service has it, so the caller must
// know that it was earned.
std::optional<AchievementInfo> AchievementsManager::SocialAchievementCompleted(std::string_view key) {
    return Pay(key, [](const AchievementInfo& achievement) { return !achievement.isCompleted; });
}

std::optional<AchievementInfo> AchievementsManager::Pay(std::string_view key,
                                                        const std::function<bool(const AchievementInfo&)>& isDue) {
    // Looked up once beforehand because the change below must name its keys, and the caller may
    // have spelled this one in other letters.
    const auto known = GetSocialAchievement(key);
    if (!known) return {};
    using namespace Wallet;
    std::optional<AchievementInfo> paid;
    PlayerPrefsWrapper::ChangeNewest({known->key, money.key, stars.key, experience.key}, [&] {
        // Read again inside the change, so that the decision rests on the values as they are now
        // and not on the copy from before. If it is declined, nothing is written and the result
        // stays empty.
        const auto achievement = GetSocialAchievement(key);
        if (!isDue(*achievement)) return;
        PlayerPrefsWrapper::SetInt(achievement->key, 1);
        money = money + achievement->money;
        stars = stars + achievement->star;
        experience = experience + achievement->xp;
        paid = achievement;
    });
    // Raised only after the change is over, so listeners that read the achievements again find
    // this one paid.
    if (paid) OnPaid.Raise();
    return paid;
}
