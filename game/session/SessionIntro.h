#pragma once

#include "platform/scene/Only.h"

/// The opening of a game: the camera flies round to the player's car; 3, 2, 1, Go; then the clock runs. Each call ends
/// what still goes on.
class SessionIntro : public Component {
public:
    static inline Only<SessionIntro> Instance;

    float tTime = 6;              // seconds of the flight
    Ref<Object> camStartPosition; // where it begins; none: a place about the car from which nothing hides it
    float readingTime = 0;        // seconds that a tutorial stays after it; 0: until the player has read it
    Ref<Object> tutorialObject;   // shown during the flight, until the player has read it
    Ref<Object> AnimationObject;  // hears "EndAnimation" when the flight is over
    Ref<Object> CameraButton, pauseButton;
    Ref<Object> sprite3, sprite2, sprite1, spriteGo; // the countdown, with its sounds

    void Init(); // the camera waits where the flight begins
    void StartFlyBy();
    void StopFlyBy(); // the player has seen enough: goes on with the countdown
    void SessionStart();
    void StopCountdown();
    void EnableCamera(); // it sees the player's car from now on

    static bool IsTutorialOpen();

    /// What the countdown shows so many seconds after the flight, for a replay, which has a clock of its own.
    void ShowCountdown(float seconds);
    void ShowCounterGo() { ShowCounter(spriteGo); } // also for a new kick-off
    void HideCounters() { ShowCounter(nullptr); }

    static void Describe(Description<SessionIntro>& intro);
    void OnCreate() override { Instance = this; }
    void OnFrame() override;

private:
    Routine Fly();
    Routine Countdown();
    void ShowCounter(const Ref<Object>& counter);
    void StartClock();
    bool StepsOnThrottle(); // in this frame, by pedal or trigger

    bool hasFlown = false;      // in this level
    bool isThrottleDown = true; // until it is seen released
};
