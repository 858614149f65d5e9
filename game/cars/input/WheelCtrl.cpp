#include "game/cars/input/WheelCtrl.h"

#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/input/WheelInput.h"
#include "game/cars/input/XInput.h"
#include "game/session/GameSession.h"

static const Register<WheelCtrl> registerWheelCtrl;

namespace {

/// The same on every wheel; content/tables/wheels.json says where they are.
enum Button { PaddleLeft, PaddleRight, Pit, Water, Scroll, Wiper, SpUp, SpDown, Radio, Flash, L3, R3, Sp };

} // namespace

WheelInput* WheelCtrl::Driven() {
    const RelayGUIInput* const relay = RelayGUIInput::instance.Get();
    return relay && relay->enableControls && XInput::AreTheCars() ? WheelInput::Instance() : nullptr;
}

void WheelCtrl::OnFrame() {
    const WheelInput* const wheel = WheelInput::Instance();
    if (std::exchange(connected, wheel != nullptr) != connected) object.Send("UpdateControlSettings");
    Read(XInput::AreTheCars() ? wheel : nullptr);
    const bool drives = Driven() != nullptr;
    if (std::exchange(wasDriven, drives) && !drives) Rest(); // once, for the settings let him try forces
    if (!drives) return;
    PressButtons(*wheel);
    if (Forces* const forces = wheel->GetForces()) forces->Play(Forces::Spring, {.strength = coefficientPercentage});
}

void WheelCtrl::Read(const WheelInput* wheel) {
    constexpr float free = 0.03f; // pedals never come quite to rest
    const auto pedal = [](float pressed) { return pressed < free ? 0 : pressed; };
    steering = wheel ? wheel->GetSteer() : 0;
    accelerator = wheel ? pedal(wheel->GetAccelerator()) : 0;
    brake = wheel ? pedal(wheel->GetBrake()) : 0;
    reverse = wheel && (wheel->getButton(PaddleLeft) || wheel->IsPressed(GameOptions::ReverseGear));
    handbrake = wheel && (wheel->getButton(PaddleRight) || wheel->IsPressed(GameOptions::Handbrake));
    horn = wheel && wheel->getButton(Sp);
}

void WheelCtrl::PressButtons(const WheelInput& wheel) {
    struct Use {
        Button button;
        std::string_view message; // to this object
    };
    static constexpr Use Uses[] = {
        {Pit, "EffectButtonClicked"}, {Water, "ToggleFlag"},       {Scroll, "SlowButtonClicked"},
        {Wiper, "ToggleLights"},      {Radio, "NosButtonClicked"}, {Flash, "SmokeButtonClicked"},
        {L3, "ToggleDirectorMode"},   {R3, "changeCamera"},
    };
    const auto wentDown = [&](Button button) {
        const bool isDown = wheel.getButton(button);
        return !std::exchange(wasDown[std::size_t(button)], isDown) && isDown;
    };
    for (const Use& use : Uses)
        if (wentDown(use.button)) object.Send(use.message);
    constexpr int step = 5;
    if (wentDown(SpUp)) coefficientPercentage = std::max(coefficientPercentage - step, 0);
    if (wentDown(SpDown)) coefficientPercentage = std::min(coefficientPercentage + step, 100);
    // In menus these choose and lead back. They mustn't do here what a gamepad's do.
    if (wheel.getButton(PaddleRight) || wheel.getButton(Scroll)) Input::Take(Key::JoystickButton0);
    if (wheel.getButton(PaddleLeft) || wheel.getButton(Radio)) Input::Take(Key::JoystickButton1);
}

void WheelCtrl::Rest() {
    const WheelInput* const wheel = WheelInput::Instance();
    if (wheel && wheel->GetForces()) wheel->GetForces()->StopAll();
}

void WheelCtrl::OnPause(bool paused) {
    if (paused) Rest();
}
