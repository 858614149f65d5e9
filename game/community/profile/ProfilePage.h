#pragma once

#include "game/social/players/Players.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UILabel.h"

/// What the player sees on his own page beside his card: medals, on how many days he has come back, and films watched.
class ProfilePage final : public Component {
public:
    Ref<UILabel> GoldMedalLabel, SilverMedalLabel, BronzeMedalLabel;
    Ref<Object> GoldMedalTexture, SilverMedalTexture, BronzeMedalTexture; // not for medals that he hasn't won
    Ref<UILabel> pbLabel_MonthlyReturn, pbLabel_WeeklyReturn, pbLabel_AdWatched;
    Ref<UIBar> pbGui_MonthlyReturn, pbGui_WeeklyReturn, pbGui_AdWatched;
    Ref<Object> filmsWord; // gives way to long numbers

    static void Describe(Description<ProfilePage>& page);
    void OnStart() override;
    void OnFrame() override;
};

/// The plate with the player's name in the garage, which opens that page.
class LoadProfilePage final : public Component {
public:
    Ref<PlayerFace> avatar;
    Ref<UIBar> dailyReturn, weeklyReturn, videoWatched;
    Ref<UILabel> goldMedal, silverMedal, bronzeMedal;

    void OnClick();

    static void Describe(Description<LoadProfilePage>& button);
    void OnEnable() override;

private:
    void OnAvatarChanged();
    void Refresh();
};
