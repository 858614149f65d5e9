#include "game/cars/input/WheelCtrl.h"

#include "game/cars/addons/CarSound.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/input/WheelInput.h"
#include "game/cars/input/XInput.h"
#include "game/core/Playing.h"
#include "game/core/text/Translations.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Colors.h"
#include "platform/device/Device.h"

static const Register<WheelCtrl> registerWheelCtrl;

namespace {

/// The same on every wheel; content/tables/wheels.json says where they are.
enum Button {
    PaddleLeft,
    PaddleRight,
    Pit,
    Water,
    Scroll,
    Wiper,
    SpUp,
    Radio = 8,
    Flash,
    L3,
    R3,
    Sp,
    SpDown = 14,
    Next
};

/// What buttons change of the spring.
struct SpringOption {
    int Forces::Force::*value;
    int least; // and at most 100
    const char* name;
};
constexpr SpringOption SpringOptions[] = {
    {&Forces::Force::strength, 0, "Spring Force"},
    {&Forces::Force::offset, -100, "Spring middle"},
    {&Forces::Force::saturation, 0, "Spring limit"},
};

} // namespace

WheelInput* WheelCtrl::Driven() {
    const RelayGUIInput* const relay = RelayGUIInput::instance.Get();
    const bool drives = relay && relay->enableControls && !Device::isPlayerAway && XInput::AreTheCars();
    return drives ? WheelInput::Instance() : nullptr;
}

static void ShowRevs(WheelInput& wheel) {
    constexpr float first = 0.6f; // share of the highest revs at which the first lamp is lit
    const CarSound* const engine = Playing::Now().playerCar ? Playing::Now().playerCar->Get<CarSound>() : nullptr;
    if (engine) wheel.SetLeds(engine->engineRPM, engine->engineMaxRPM * first, engine->engineMaxRPM);
}

void WheelCtrl::OnFrame() {
    WheelInput* const wheel = WheelInput::Instance();
    if (std::exchange(connected, wheel != nullptr) != connected) object.Send("UpdateControlSettings");
    const bool drives = Driven() != nullptr;
    for (std::size_t button = 0; button < ButtonCount; ++button)
        isMenus[button] = wheel && wheel->getButton(int(button)) && (!drives || isMenus[button]);
    Read(XInput::AreTheCars() ? wheel : nullptr);
    if (std::exchange(wasDriven, drives) && !drives) Rest(); // once, for the settings let him try forces
    if (!drives) return;
    PressButtons(*wheel);
    ShowRevs(*wheel);
    if (Forces* const forces = WheelInput::GetForces()) forces->Play(Forces::Spring, spring);
}

/// What the player gave other work does only that.
bool WheelCtrl::IsDown(const WheelInput& wheel, int button) const {
    using enum GameOptions::InputType;
    for (const GameOptions::InputType work : {Throttle, Brake, Handbrake, ReverseGear})
        if (wheel.inputMap[work] == button) return false;
    return wheel.getButton(button) && !isMenus[std::size_t(button)];
}

void WheelCtrl::Read(const WheelInput* wheel) {
    constexpr float free = 0.03f; // pedals never come quite to rest
    const auto pedal = [](float pressed) { return pressed < free ? 0 : pressed; };
    steering = wheel ? wheel->GetSteer() : 0;
    accelerator = wheel ? pedal(wheel->GetAccelerator()) : 0;
    brake = wheel ? pedal(wheel->GetBrake()) : 0;
    reverse = wheel && (IsDown(*wheel, PaddleLeft) || wheel->IsPressed(GameOptions::ReverseGear));
    handbrake = wheel && (IsDown(*wheel, PaddleRight) || wheel->IsPressed(GameOptions::Handbrake));
    horn = wheel && IsDown(*wheel, Sp);
}

void WheelCtrl::PressButtons(const WheelInput& wheel) {
    struct Use {
        Button button;
        std::string_view message; // to this object
    };
    static constexpr Use Uses[] = {
        {Pit, "EffectButtonClicked"}, {Water, "ToggleFlag"},       {Scroll, "SlowButtonClicked"},
        {Wiper, "ToggleLights"},      {Radio, "NosButtonClicked"}, {Flash, "SmokeButtonClicked"},
        {L3, "OnSaveReplay"},         {R3, "changeCamera"},
    };
    const auto wentDown = [&](Button button) {
        const bool isDown = IsDown(wheel, button);
        return !std::exchange(wasDown[std::size_t(button)], isDown) && isDown;
    };
    for (const Use& use : Uses)
        if (wentDown(use.button)) object.Send(use.message);
    if (wentDown(Next)) ChangeOption();
    if (wentDown(SpUp)) StepOption(-1);
    if (wentDown(SpDown)) StepOption(1);
    // In menus these choose and lead back. They mustn't do here what a gamepad's do.
    if (wheel.getButton(PaddleRight) || wheel.getButton(Scroll)) Input::Take(Key::JoystickButton0);
    if (wheel.getButton(PaddleLeft) || wheel.getButton(Radio)) Input::Take(Key::JoystickButton1);
}

void WheelCtrl::ChangeOption() {
    optionIndex = (optionIndex + 1) % std::size(SpringOptions);
    StepOption(0);
}

/// Many wheels have a button for one direction only, so it begins again at the other end.
void WheelCtrl::StepOption(int direction) {
    constexpr int step = 5, most = 100; // percent
    const auto& [member, least, name] = SpringOptions[optionIndex];
    int& value = spring.*member;
    value += direction * step;
    if (value < least) value = most;
    if (value > most) value = least;
    Dialogs::ShowCustomLabelMessage(Text(Translations::Get(name), ": ", value, " %"), ColorNamed("signal"), 2);
}

void WheelCtrl::Rest() {
    if (WheelInput* const wheel = WheelInput::Instance()) wheel->SetLeds(0, 1, 2);
    if (Forces* const forces = WheelInput::GetForces()) forces->StopAll();
}
