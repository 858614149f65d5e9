#pragma once

#include "platform/scene/Only.h"

class NetworkRigidbody;
class TimeBonus;

/// Whether a driver has to slide round to a place: it lies to his side or behind him, and he is fast.
bool HasToSlide(float speed /* km/h */, float aside /* degrees */);

/// The game against the clock: one cone after another, each worth some seconds. Switched on when that is what the
/// player chose.
class InitializeTimeTrialMode : public Component {
public:
    static inline Only<InitializeTimeTrialMode> instance;

    Ref<TimeBonus> timeBonus; // shows the seconds won

    void spawnCone(); // the next one
    void coneCollected(NetworkRigidbody* car);

    void ResetLevel(); // once more, from the start

    static void Describe(Description<InitializeTimeTrialMode>& mode);
    void OnCreate() override;
    void OnFrame() override;

private:
    void Score(NetworkRigidbody& car, const Vector3& cone);
};
