#pragma once

#include "game/community/rewards/RewardButtons.h"
#include "game/ui/widgets/UITextureDynamic.h"

/// Lists what the player can achieve, what he has achieved and when, and pays him for it.
class AchievementsPage final : public Component {
public:
    Ref<Object> rows;
    std::string row; // the template of one
    Ref<UILabel> title, count;
    Ref<Object> purse; // beside the title

    static void Describe(Description<AchievementsPage>& page);
    void OnStart() override;
    void OnLateFrame() override;
};

class AchievementRow final : public Component {
public:
    Ref<UITextureDynamic> picture;
    Ref<UILabel> nameLabel, description;
    Ref<Object> done; // a tick, once he was paid
    Ref<ButtonAchievement> button;

    void Show(const std::string& achievement);

    static void Describe(Description<AchievementRow>& row);
    void OnCreate() override;

private:
    void Refresh();

    std::string key;
};

/// Says how they pay.
class OpenAchievementTip final : public Component {
public:
    void OnClick();

    static void Describe(Description<OpenAchievementTip>& button);
};

/// Opens that page. The games service keeps his achievements for who is signed in.
class ShowAchievements final : public Component {
public:
    void OnClick();

    static void Describe(Description<ShowAchievements>& button);
};

/// Counts on the way there what waits to be collected.
class ShowDueCount final : public Component {
public:
    Ref<Object> notif;
    Ref<UILabel> notif_label;

    static void Describe(Description<ShowDueCount>& count);
    void OnCreate() override;
    void OnEnable() override;
};
