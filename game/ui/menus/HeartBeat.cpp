/*
 * Moves a camera's glow threshold from min to max within one period and plays a sound as each beat
 * begins. With onePulse the component sleeps between beats and DoPulse wakes it; otherwise one
 * beat follows another.
 */
#include "game/ui/menus/HeartBeat.h"

#include "platform/render/Camera.h"
#include "platform/scene/Time.h"

static const Register<HeartBeat> registerHeartBeat;
static const Register<MainMenuButton> registerButton;

void HeartBeat::Describe(Description<HeartBeat>& heart) {
    using H = HeartBeat;
    heart.Fields<&H::sound, &H::period, &H::onePulse, &H::min, &H::max>();
    heart.Messages<&H::DoPulse>();
}

void HeartBeat::OnCreate() {
    eye = object.Get<Camera>();
    if (onePulse) SetEnabled(false);
}

void HeartBeat::DoPulse() {
    elapsed = 0;
    SetEnabled(true);
}

void HeartBeat::OnFrame() {
    // An elapsed time of 0 marks the start of a beat, which is why DoPulse and the end of a beat
    // both reset it.
    if (elapsed == 0 && sound) Audio::PlayOnce(sound);
    elapsed += Time::RealDelta();
    const bool isOver = elapsed > period;
    // With min 0, max 0.8 and a period of 1, a quarter of a second gives 0.2. The last frame uses
    // exactly 1, so the glow ends at max and doesn't overshoot.
    if (eye) eye->look.glowFrom = Lerp(min, max, isOver ? 1 : elapsed / period);
    if (!isOver) return;
    elapsed = 0;
    if (onePulse) SetEnabled(false);
}

void MainMenuButton::OnPress(bool isPressed) {
    HeartBeat* const heart = isPressed ? Object::FindFirst<HeartBeat>() : nullptr;
    if (heart) heart->DoPulse();
}
