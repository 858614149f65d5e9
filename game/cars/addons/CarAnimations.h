#pragma once

#include "platform/animation/Animation.h"

/// Opens the driver's door before the first drive. Belongs on an object whose Animation has the clip "openDoor".
class CarAnimations : public Component {
public:
    void StartAnimation() { Turn(1); }
    void EndAnimation() { Turn(-1); }

    static void Describe(Description<CarAnimations>& animations);

private:
    void Turn(float speed);
};

/// A window that slides open and shut when it is tapped, by the clip "Windscreen_Close" of an Animation above it. What
/// the player does goes through the session, so that replays show it.
class DodoDirerWindow : public Component {
public:
    bool isClosed = true;

    void OpenWindow() { Slide(false); }
    void CloseWindow() { Slide(true); }
    void OnPress(bool isPressed);

    static void Describe(Description<DodoDirerWindow>& window);
    void OnStart() override;

private:
    void BeginAnew(); // closed, as replays do
    void Slide(bool close);
};
