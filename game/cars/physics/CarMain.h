#pragma once

#include "game/cars/physics/CarControl.h"
#include "platform/scene/Only.h"

/// Knows which car the player drives and how fast time goes. The keys here are fixed: T for slow motion, Return to put the
/// car back on its wheels.
class CarMain : public Component {
public:
    static inline Only<CarMain> instance;

    std::vector<Ref<CarControl>> Cars; // the first one is the player's
    float speed = 1;                   // of the way into slow motion and out of it, per second
    float respawnTime = 6;             // seconds between two resets by key

    void SelectCar(CarControl& car);  // the cameras watch it
    void DisableCar(CarControl& car); // it brakes until somebody drives it again
    void Reset() { selected = nullptr; }

    /// Puts the selected car down at a place, at rest and 1.6 m higher than it is now.
    void resetCar(const Pose& place);

    /// Everybody who pauses, slows down or films goes through here; the last one wins. While the session runs, time then
    /// goes back to its normal speed by itself.
    void SetTimeScale(float scale);

    static void Describe(Description<CarMain>& cars);
    void OnEnable() override { timeScale.emplace(); }
    void OnFrame() override;
    void OnDisable() override { timeScale.reset(); }

private:
    void EaseTime();
    void ResetByKey();

    Ref<CarControl> selected;
    std::optional<TimeScale> timeScale;
    double lastReset = -1e9; // game time
};
