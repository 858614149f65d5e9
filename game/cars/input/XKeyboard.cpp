#include "game/cars/input/XKeyboard.h"

#include "game/cars/input/WheelInput.h"
#include "game/cars/input/XInput.h"
#include "game/core/text/Translations.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIPlate.h"

static const Register<XKeyboard> registerXKeyboard;
static const Register<KeyCatcher> registerKeyCatcher;

void XKeyboard::Describe(Description<XKeyboard>& page) {
    using X = XKeyboard;
    page.Fields<&X::presets, &X::rows, &X::rowTemplate, &X::fixedRowTemplate, &X::dialog, &X::info, &X::wheel>();
    page.Messages<&X::GetKeyForAction, &X::SetPreset, &X::Take, &X::Reset>();
}

void XKeyboard::OnEnable() {
    Reset();
    Refresh();
}

void XKeyboard::OnFrame() {
    const WheelInput* const device = WheelInput::Instance();
    wheel->text = device ? device->GetControllerName() : Translations::Get("Force Feedback unavailable");
}

void XKeyboard::Refresh() {
    const auto show = [this](const std::string& action, const std::string& madeFrom, Key key) {
        Object* row = rows->FindChild(action);
        if (!row) row = Object::Spawn(madeFrom, rows.Get());
        if (!row) return;
        row->name = action;
        row->FindChild("Label")->Get<UILabel>()->text = Translations::Get(action);
        row->FindChild("Value")->Get<UILabel>()->text = XInput::LabelOf(key);
    };
    for (const std::string& action : XInput::Actions()) show(action, rowTemplate, XInput::GetKeyFor(action));
    for (const auto& [action, key] : XInput::FixedKeys()) show(action, fixedRowTemplate, key);
    for (const Object* preset : presets->Children()) UIPlate::ShowChosen(*preset, XInput::SteersBy(preset->name));
}

void XKeyboard::Reset() {
    actiontochange.clear();
    dialog->SetActive(false);
}

void XKeyboard::GetKeyForAction() {
    if (!UIControl::Sender()) return;
    actiontochange = UIControl::Sender()->object.name;
    info->text = Translations::Get(Text("Press the key for _t", actiontochange, "t_"));
    dialog->SetActive(true);
    UICamera::Select(&dialog->GetInChildren<KeyCatcher>()->object);
}

void XKeyboard::Take(Key key) {
    if (key == Key::JoystickButton1) key = Key::Escape; // a gamepad's buttons have uses of their own
    const auto isBetween = [key](Key first, Key last) { return key >= first && key <= last; };
    // Menu pauses the game, and a gamepad's Start arrives as that key, too.
    if (key == Key::None || key == Key::Menu || isBetween(Key::Mouse0, Key::Mouse6) ||
        isBetween(Key::JoystickButton0, Key::JoystickButton19))
        return; // he may try another one
    const std::string user = XInput::IsKeyUsed(key);
    if (key != Key::Escape && !user.empty()) {
        info->text = Translations::Get(Text("Key _s", XInput::LabelOf(key), "s_ already in use"));
        return;
    }
    if (key != Key::Escape) XInput::SaveKey(actiontochange, key);
    UICamera::Select(rows->FindChild(actiontochange)); // which closes the dialog
    Refresh();
}

void XKeyboard::SetPreset() {
    if (!UIControl::Sender()) return;
    XInput::LoadPreset(UIControl::Sender()->object.name);
    Refresh();
}

// ---- The dialog ----

void KeyCatcher::Describe(Description<KeyCatcher>& catcher) {
    catcher.Base<UITouch>();
    catcher.Messages<&KeyCatcher::OnSelect>();
}

bool KeyCatcher::OnKey(Key key) { return object.SendUp("Take", key); }

void KeyCatcher::OnSelect(bool on) {
    if (!on) object.SendUp("Reset");
}
