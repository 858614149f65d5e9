#include "game/cars/input/RelayMoga.h"

#include "game/backend/gamedata/GameData.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/input/XInput.h"
#include "game/core/Playing.h"
#include "game/core/storage/Stored.h"
#include "platform/input/Controller.h"
#include "platform/input/Input.h"
#include "platform/ui/UICamera.h"

static const Register<RelayMoga> registerRelayMoga;

void RelayMoga::Describe(Description<RelayMoga>& pad) { pad.Messages<&RelayMoga::UpdateControlSettings>(); }

void RelayMoga::UpdateControlSettings() { isAllowed = Stored<bool>{"EnableMoga", true}; }

void RelayMoga::OnFrame() {
    const bool isThere = isAllowed && Controller::HasGamepad();
    if (isThere != connected) {
        connected = isThere;
        Debug::Log(connected ? "Moga Connected" : "Moga Disconnected");
        if (connected) GameData::MogaInitialized();
        object.Send("UpdateControlSettings");
    }
    Read();
    if (isAllowed && Playing::Now().gameStarted && XInput::AreTheCars()) PressButtons(); // before, A skips the intro
}

void RelayMoga::Read() {
    const bool isTheCars = isAllowed && XInput::AreTheCars();
    const auto read = [&](std::string_view axis) { return isTheCars ? Input::Axis(axis) : 0; };
    const auto isPulled = [&](std::string_view trigger) { return read(trigger) > 0.5f; };
    const bool isFlying = RelayGUIInput::instance && RelayGUIInput::instance->isDroneEnabled;
    const Vector2 right(read("RightStickX"), -read("Android_Stick2_Y")); // up is ahead
    flight = isFlying ? right : Vector2();
    const float stick = isFlying ? 0 : right.y;
    steer = read("LeftStickX"); // "Horizontal" would be the arrow keys, too
    forward = isPulled("Android_R2") ? 1 : std::max(stick, 0.0f);
    reverse = isPulled("Android_L2") ? 1 : std::max(-stick, 0.0f);
    handbrake = isPulled("PC_L1");
    horn = isPulled("Android_Plus_X");
    launch = isPulled("Android_Plus_Y");
}

void RelayMoga::PressButtons() {
    struct Button {
        Key key;
        std::string_view message; // to this object
    };
    static constexpr Button Buttons[] = {
        {Key::JoystickButton0, "SlowButtonClicked"},   {Key::JoystickButton1, "NosButtonClicked"},
        {Key::JoystickButton2, "EffectButtonClicked"}, {Key::JoystickButton3, "SmokeButtonClicked"},
        {Key::JoystickButton7, "ToggleSiren"},         {Key::JoystickButton10, "changeCamera"},
        {Key::JoystickButton11, "ToggleFlag"},         {Key::JoystickButton13, "ToggleLights"},
    };
    for (const Button& button : Buttons) {
        // In replays and after the end they lead through menus; the view can still be changed.
        const bool isTheMenus = UICamera::keysMoveFocus && button.key != Key::JoystickButton10;
        if (!isTheMenus && Input::Take(button.key)) object.Send(button.message);
    }
}
