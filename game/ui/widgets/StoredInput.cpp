/*
 * Keeps widgets and the player's stored values in step by polling. Enabling a component reads the
 * stored value into the widget beside it, and each frame compares the widget with the value last
 * seen and stores it only when they differ. Text goes through KeepText with oldText as that
 * memory, a check box has wasChecked, and the keyboard switch compares with the stored setting
 * itself.
 */
#include "game/ui/widgets/StoredInput.h"

#include "game/core/storage/Stored.h"
#include "game/core/text/Translations.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/device/Device.h"
#include "platform/ui/UIInput.h"

static const Register<UIInputDynamic> registerInput;
static const Register<UICheckboxDynamic> registerCheckbox;
static const Register<TouchKeyboardToggle> registerTouchKeyboard;
static const Register<LabelPlayerPref> registerLabel;

// Relies on oldText being set when the component is enabled; otherwise the first frame would store
// a text that nobody has changed.
static void KeepText(const std::string& key, const std::string& text, std::string& oldText) {
    if (text == oldText) return;
    oldText = text;
    PlayerPrefsWrapper::SetString(key, text);
}

// ---- Input ----

void UIInputDynamic::Describe(Description<UIInputDynamic>& input) {
    input.Fields<&UIInputDynamic::loadFromPrefKey, &UIInputDynamic::saveToPrefKey>();
}

void UIInputDynamic::OnEnable() {
    UIInput* const input = object.Get<UIInput>();
    if (!input) return;
    // The text already in the input is the default, so it stays when the key has no value.
    if (!loadFromPrefKey.empty()) input->SetText(PlayerPrefsWrapper::GetString(loadFromPrefKey, input->text));
    // Taken even when nothing was loaded, so a text read from one key reaches a different
    // saveToPrefKey only once it has been edited.
    oldText = input->text;
}

void UIInputDynamic::OnFrame() {
    const UIInput* const input = object.Get<UIInput>();
    if (input && !input->isPassword && !saveToPrefKey.empty()) KeepText(saveToPrefKey, input->text, oldText);
}

// ---- Checkbox ----

void UICheckboxDynamic::Describe(Description<UICheckboxDynamic>& checkbox) {
    checkbox.Fields<&UICheckboxDynamic::checkKey>();
}

void UICheckboxDynamic::OnEnable() {
    UICheckbox* const box = object.Get<UICheckbox>();
    if (!box) return;
    box->isChecked = Stored<bool>{checkKey, box->isChecked};
    // Remembered before the receiver is told: if it switches the box in answer, OnFrame sees a
    // difference and stores it.
    wasChecked = box->isChecked;
    box->Tell(box->isChecked);
}

void UICheckboxDynamic::OnFrame() {
    const UICheckbox* const box = object.Get<UICheckbox>();
    if (!box || box->isChecked == wasChecked) return;
    Stored<bool>{checkKey} = wasChecked = box->isChecked;
}

constexpr Stored<int, Preferences> allowTouchKeyboard{"AllowTouchKeyboard"};

void TouchKeyboardToggle::OnEnable() { object.Get<UICheckbox>()->isChecked = allowTouchKeyboard != 0; }

void TouchKeyboardToggle::OnFrame() {
    bool& isOn = object.Get<UICheckbox>()->isChecked;
    if (isOn == (allowTouchKeyboard != 0)) return;
    if (isOn && !Device::HasScreenKeyboard()) {
        // Must precede the assignment below, so that the setting stays off. The next frame then
        // finds both equal, and the message appears once for each attempt.
        isOn = false;
        Dialogs::ShowCustomMessage(Translations::Get("NoScreenKeyboard"));
    }
    allowTouchKeyboard = isOn;
}

// ---- Label ----

void LabelPlayerPref::Describe(Description<LabelPlayerPref>& component) {
    component.Fields<&LabelPlayerPref::key, &LabelPlayerPref::defaultValue>();
}

void LabelPlayerPref::OnEnable() {
    oldText = PlayerPrefsWrapper::GetString(key, defaultValue);
    if (UILabel* label = object.Get<UILabel>()) label->text = oldText;
}

void LabelPlayerPref::OnFrame() {
    if (const UILabel* label = object.Get<UILabel>()) KeepText(key, label->text, oldText);
}
