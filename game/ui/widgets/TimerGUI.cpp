/*
 * Adds up the game time of each frame, paints what is left as digits and a bar, and raises
 * OnTimeFinished when duration is reached. ResumeTimer starts a run at a given point.
 */
#include "game/ui/widgets/TimerGUI.h"

#include "platform/scene/Time.h"

static const Register<TimerGUI> registerTimer;

void TimerGUI::Describe(Description<TimerGUI>& timer) {
    using T = TimerGUI;
    timer.Fields<&T::duration, &T::minutesLabel, &T::secondsLabel, &T::progressImage, &T::startColor, &T::endColor>();
}

void TimerGUI::ResumeTimer(double passed) {
    time = passed;
    timerEnabled = true;
    Show();
}

void TimerGUI::OnEnable() {
    // A run that ResumeTimer began before the enabling keeps its time.
    if (!timerEnabled) ResumeTimer(0);
}

void TimerGUI::OnFrame() {
    if (!timerEnabled) return;
    time += Time::Delta();
    Show();
    if (time < duration) return;
    // Cleared before the event, so that a listener can start the next run with ResumeTimer.
    timerEnabled = false;
    OnTimeFinished.Raise();
}

static std::string TwoDigits(int number) { return (number < 10 ? "0" : "") + std::to_string(number); }

void TimerGUI::Show() {
    // Rounded to the nearest second: 59.6 left shows as 01 and 00.
    const int seconds = int(std::lround(std::max(0.0, duration - time)));
    // At 27 of 30 seconds left is 0.1 and share 0.5, half-way to endColor.
    const float left = Clamp01(float(1 - time / duration)), share = std::min(left * 5, 1.0f);
    const Color letters = Lerp(endColor, Color::White, share);
    if (minutesLabel) minutesLabel->text = TwoDigits(seconds / 60), minutesLabel->color = letters;
    if (secondsLabel) secondsLabel->text = TwoDigits(seconds % 60), secondsLabel->color = letters;
    if (progressImage) progressImage->value = left, progressImage->color = Lerp(endColor, startColor, share);
}
