#include "game/session/hud/KeyHint.h"

#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/input/XInput.h"
#include "game/core/text/Translations.h"
#include "game/session/GameSession.h"
#include "platform/base/Words.h"

static const Register<KeyHint> registerKeyHint;
static const Register<DrivingHint> registerDrivingHint;

void KeyHint::Describe(Description<KeyHint>& hint) { hint.Fields<&KeyHint::action>(); }

void KeyHint::OnFrame() {
    UILabel& label = *object.Get<UILabel>();
    label.alpha2 = !RelayGUIInput::instance || RelayGUIInput::DrivesByKeys() ? 1 : 0;
    if (!action.empty()) label.text = XInput::LabelOf(XInput::GetKeyFor(action));
}

/// As in "W A S D"; the arrow keys have one name for all. Who drives with both hands may use some of each.
static std::string SteeringKeys() {
    std::string arrows, others;
    for (const char* const action : {"Forward", "Left", "Reverse", "Right"}) {
        const Key key = XInput::GetKeyFor(action);
        if (key >= Key::UpArrow && key <= Key::LeftArrow) arrows = Translations::Get("Arrow keys");
        else others += (others.empty() ? "" : " ") + XInput::LabelOf(key);
    }
    return arrows + (arrows.empty() || others.empty() ? "" : ", ") + others;
}

static std::string HowToDrive() {
    if (RelayGUIInput::HasPedals())
        return Translations::Get(Text("How to drive: ", RelayGUIInput::instance->ControlName()));
    const RelayGUIInput* const relay = RelayGUIInput::instance.Get();
    if (relay && relay->currentControl == RelayGUIInput::Thrustmaster)
        return Translations::Get("The right paddle pulls the handbrake, the left one drives back.");
    if (relay && relay->currentControl == RelayGUIInput::Moga)
        return Translations::Get("RT drives, the left stick steers, LB pulls the handbrake.");
    const bool hasViews = !GameSession::instance || !GameSession::instance->isProMode;
    std::string text =
        Translations::Get(hasViews ? "{keys} drive, {handbrake} pulls the handbrake, {camera} changes the view."
                                   : "{keys} drive, {handbrake} pulls the handbrake.");
    text = Replaced(text, "{keys}", SteeringKeys());
    text = Replaced(text, "{handbrake}", XInput::LabelOf(XInput::GetKeyFor("Handbrake")));
    return Replaced(text, "{camera}", XInput::LabelOf(XInput::GetKeyFor("Camera")));
}

void DrivingHint::OnFrame() { object.Get<UILabel>()->text = HowToDrive(); }
