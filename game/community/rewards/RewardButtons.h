#pragma once

#include "platform/ui/UIControls.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UILabel.h"

/// A button that pays the player for an achievement. Its object has labels with what he gets.
class RewardButton : public Component {
public:
    std::string achievementKey;
    Ref<UILabel> cashLabel, starLabel;

    void ShowWorth();
    void enableButton() { object.Get<UITouch>()->isEnabled = true; }
    void disableButton() { object.Get<UITouch>()->isEnabled = false; }

    template <class Button>
    static void Describe(Description<Button>& button) {
        using B = Button;
        button.template Fields<&B::achievementKey, &B::cashLabel, &B::starLabel>();
        button.template Messages<&B::OnClick>();
    }
};

/// Pays once.
class ButtonAchievement final : public RewardButton {
public:
    void OnClick();
};

/// Pays again each time that its time has run out.
class ButtonTimer final : public RewardButton {
public:
    double expireTime = 60; // seconds
    bool activateOnClick = true;
    Ref<UIBar> progressSlider;

    void OnClick();
    void StartTimer(); // nothing while it runs

    static void Describe(Description<ButtonTimer>& button);
    void OnStart() override { ShowWorth(); }
    void OnEnable() override { OnFrame(); }
    void OnFrame() override;

private:
    double Elapsed() const; // seconds since it was started; endless before the first time
};
