#pragma once

#include "platform/audio/Audio.h"
#include "platform/scene/Object.h"

class Camera;

/// What a camera sees lights up for a moment, with a sound, as if the garage's heart beat. It sits on the camera.
class HeartBeat final : public Component {
public:
    SoundPtr sound;
    float period = 1;          // seconds from one beat to the next
    bool onePulse = true;      // it beats only when called, and once
    float min = 0, max = 0.8f; // from which brightness things glow, at the beginning of a beat and at its end

    void DoPulse(); // it beats now

    static void Describe(Description<HeartBeat>& heart);
    void OnCreate() override;
    void OnFrame() override;

private:
    Ref<Camera> eye;
    float elapsed = 0; // seconds of this beat
};

/// A button that makes the heart beat when it is pressed.
class MainMenuButton final : public Component {
public:
    void OnPress(bool isPressed);

    static void Describe(Description<MainMenuButton>& button) { button.Messages<&MainMenuButton::OnPress>(); }
};
