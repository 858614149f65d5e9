#pragma once

#include "platform/scene/Only.h"

/// Shows short films of the game to players who want a reward for it: a charge of nitrous, or a step towards a car.
/// Nobody sees one who hasn't asked for it. It goes along from the garage to the film's level and back.
class AdManager : public Component {
public:
    static void ShowNosRewardAd() { Show(""); }
    static void ShowAdPlaylist(const std::string& carId) { Show(carId); } // one of those that win the car

private:
    static void Show(const std::string& carId);
    Routine Play(std::string carId);
    void onVideoAdCompleted(const std::string& carId);
};

/// The button for a charge of nitrous.
class LoadAd : public Component {
public:
    void OnClick() { AdManager::ShowNosRewardAd(); }

    static void Describe(Description<LoadAd>& button) { button.Messages<&LoadAd::OnClick>(); }
};

/// Leads to the next film for a car after a few seconds, unless the player closes it.
class AdsPlaylist : public Component {
public:
    Ref<class UILabel> textLabel;
    Ref<class UIBar> progressBar;
    Ref<class CarButton> carButton;
    float totalTime = 5; // seconds

    void StartTimer(const std::string& carId);

    static void Describe(Description<AdsPlaylist>& screen);
    void OnFrame() override;

private:
    std::string carId;
    float remainingTime = 0;
};
