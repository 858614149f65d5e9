#include "game/cars/input/XKeyboard.h"

#include "game/cars/input/XInput.h"
#include "game/core/text/Translations.h"
#include "platform/ui/UICamera.h"

static const Register<XKeyboard> registerXKeyboard;
static const Register<KeyCatcher> registerKeyCatcher;

void XKeyboard::Describe(Description<XKeyboard>& page) {
    using X = XKeyboard;
    page.Fields<&X::rows, &X::rowTemplate, &X::dialog, &X::info>();
    page.Messages<&X::GetKeyForAction, &X::SetPreset, &X::Take, &X::Reset>();
}

void XKeyboard::OnEnable() {
    Reset();
    Refresh();
}

void XKeyboard::Refresh() {
    for (const std::string& action : XInput::Actions()) {
        Object* row = rows->FindChild(action);
        if (!row) row = Object::Spawn(rowTemplate, rows.Get());
        if (!row) return;
        row->name = action;
        row->FindChild("Label")->Get<UILabel>()->text = Translations::Get(action);
        row->FindChild("Value")->Get<UILabel>()->text = ReadableName(XInput::GetKeyFor(action));
    }
}

void XKeyboard::Reset() {
    actiontochange.clear();
    dialog->SetActive(false);
}

void XKeyboard::GetKeyForAction() {
    actiontochange = UICamera::Selected()->name;
    info->text = Translations::Get(Text("Press the key for _t", actiontochange, "t_"));
    dialog->SetActive(true);
    UICamera::Select(&dialog->GetInChildren<KeyCatcher>()->object);
}

void XKeyboard::Take(Key key) {
    if (key >= Key::Mouse0 && key <= Key::Mouse6) return;
    const std::string user = XInput::IsKeyUsed(key);
    if (key != Key::Escape && !user.empty()) {
        info->text = Translations::Get(Text("Key _s", ReadableName(key), "s_ already in use"));
        return;
    }
    if (key != Key::Escape) XInput::SaveKey(actiontochange, key);
    UICamera::Select(rows->FindChild(actiontochange)); // which closes the dialog
    Refresh();
}

void XKeyboard::SetPreset() {
    XInput::LoadPreset(UICamera::Selected()->name);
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
