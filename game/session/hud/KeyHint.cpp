#include "game/session/hud/KeyHint.h"

#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/input/XInput.h"

static const Register<KeyHint> registerKeyHint;

void KeyHint::Describe(Description<KeyHint>& hint) { hint.Fields<&KeyHint::action>(); }

void KeyHint::OnFrame() {
    UILabel& label = *object.Get<UILabel>();
    const RelayGUIInput* const relay = RelayGUIInput::instance.Get();
    label.alpha2 = !relay || relay->currentControl == RelayGUIInput::Keyboard ? 1 : 0;
    const Key key = action.empty() ? Key::None : XInput::GetKeyFor(action);
    if (std::exchange(shown, key) != key) label.text = ReadableName(key);
}
