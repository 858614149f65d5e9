#include "game/session/hud/KeyHint.h"

#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/input/XInput.h"

static const Register<KeyHint> registerKeyHint;

void KeyHint::Describe(Description<KeyHint>& hint) { hint.Fields<&KeyHint::action>(); }

void KeyHint::OnFrame() {
    UILabel& label = *object.Get<UILabel>();
    const RelayGUIInput* const relay = RelayGUIInput::instance.Get();
    label.alpha2 = !relay || relay->currentControl == RelayGUIInput::Keyboard ? 1 : 0;
    if (!action.empty()) label.text = XInput::NameOf(XInput::GetKeyFor(action));
}
