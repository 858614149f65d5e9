/*
 * Shows medals, days of return and watched films, in full on the player's page and in short on the
 * plate that opens it. Both only read: the medals and films come from GameData, the days from
 * shared values, and nothing is kept here. The page reads them anew in each frame, the plate when
 * it is enabled and then at intervals, so neither has to be told of a change. In the garage the
 * page also starts an upload of the game data when it opens.
 */
#include "game/community/profile/ProfilePage.h"

#include "game/backend/gamedata/GameData.h"
#include "game/backend/gamedata/GameDataUploader.h"
#include "game/community/rewards/DailyRewards.h"
#include "game/core/ConfigFile.h"
#include "game/core/scene/IsGarage.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/social/players/AvatarManager.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/scene/Scene.h"

static const Register<ProfilePage> registerPage;
static const Register<LoadProfilePage> registerButton;

// ---- The page ----

void ProfilePage::Describe(Description<ProfilePage>& page) {
    using P = ProfilePage;
    page.Fields<&P::GoldMedalTexture, &P::SilverMedalTexture, &P::BronzeMedalTexture, &P::filmsWord>();
    page.Fields<&P::GoldMedalLabel, &P::SilverMedalLabel, &P::BronzeMedalLabel, &P::pbLabel_MonthlyReturn,
                &P::pbLabel_WeeklyReturn, &P::pbLabel_AdWatched, &P::pbGui_MonthlyReturn, &P::pbGui_WeeklyReturn,
                &P::pbGui_AdWatched>();
}

void ProfilePage::OnStart() {
    if (IsGarage(Scene::Name())) GameDataUploader::Upload(); // a session keeps its records until its end
}

/// The servers may just be counting.
void ProfilePage::OnFrame() {
    const GameData& totals = GameData::Current();
    const auto showMedals = [](UILabel& label, Object& medal, int count) {
        label.text = Translations::Number(count);
        medal.SetActive(count > 0);
    };
    showMedals(*GoldMedalLabel, *GoldMedalTexture, totals.gold_medals);
    showMedals(*SilverMedalLabel, *SilverMedalTexture, totals.silver_medals);
    showMedals(*BronzeMedalLabel, *BronzeMedalTexture, totals.bronze_medals);
    const auto show = [](UILabel& label, UIBar& bar, int count, int wanted) {
        // A count of 5 out of 20 gives "5/20" and a bar of 0.25. Without the conversion to float
        // the division would drop the fraction and leave the bar empty until the end. A wanted
        // number of 0 leaves it empty too.
        label.text = Text(count, '/', wanted);
        bar.value = wanted > 0 ? float(count) / float(wanted) : 0;
    };
    show(*pbLabel_MonthlyReturn, *pbGui_MonthlyReturn, rewardDays, DaysForACar);
    show(*pbLabel_WeeklyReturn, *pbGui_WeeklyReturn, consecutiveDays, DaysOfAWeek);
    show(*pbLabel_AdWatched, *pbGui_AdWatched, totals.ad_video_watched, totals.ad_video_watched_max);
    // Up to 99 there is room for the word; from 100 on it is hidden.
    filmsWord->SetActive(totals.ad_video_watched_max < 100);
    // Must come after show, whose count it covers while an upload is under way. The next frame
    // after the upload brings the numbers back by itself.
    if (totals.Uploading()) pbLabel_AdWatched->text = "...", pbGui_AdWatched->value = 0;
}

// ---- The plate in the garage ----

void LoadProfilePage::Describe(Description<LoadProfilePage>& button) {
    using L = LoadProfilePage;
    button.Fields<&L::avatar, &L::dailyReturn, &L::weeklyReturn, &L::videoWatched, &L::goldMedal, &L::silverMedal,
                  &L::bronzeMedal>();
    button.Messages<&L::OnClick>();
}

void LoadProfilePage::OnEnable() {
    AvatarManager::OnAvatarChanged.ListenWhileRunning(*this, &LoadProfilePage::OnAvatarChanged);
    // The event tells only of later changes, so the present picture has to be shown here.
    OnAvatarChanged();
    Refresh();
    CallEvery(5, [this] { Refresh(); }); // the servers may tell of more
}

void LoadProfilePage::OnAvatarChanged() { avatar->Show(ConfigFile::UserId(), playerName); }

void LoadProfilePage::Refresh() {
    dailyReturn->value = float(rewardDays) / DaysForACar;
    weeklyReturn->value = float(consecutiveDays) / DaysOfAWeek;
    const PlayerTotals& totals = GameData::Current();
    // The maximum may still be 0, so at least 1 is taken to avoid a division by zero.
    videoWatched->value = float(totals.ad_video_watched) / float(std::max(totals.ad_video_watched_max, 1));
    goldMedal->text = Translations::Number(totals.gold_medals);
    silverMedal->text = Translations::Number(totals.silver_medals);
    bronzeMedal->text = Translations::Number(totals.bronze_medals);
    // The plate hides its medals as a group, once for all three kinds; the page hides each kind
    // separately.
    goldMedal->object.Parent()->SetActive(totals.gold_medals + totals.silver_medals + totals.bronze_medals > 0);
}

void LoadProfilePage::OnClick() {
    // The page doesn't count its visits, so this has to be done here, as in UserInfo::Open.
    GameData::ProfilePageVisited();
    GuiManager::SetGui("ProfilePage");
}
