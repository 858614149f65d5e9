#include "game/cars/input/ControlSettingsPage.h"

#include "game/cars/input/RelayGUIInput.h"
#include "game/core/audio/VolumeControl.h"
#include "game/core/storage/PlayerPreferences.h"
#include "platform/ui/UIControls.h"

static const Register<ControlSettingsPage> registerControlSettingsPage;

void ControlSettingsPage::Describe(Description<ControlSettingsPage>& page) {
    using P = ControlSettingsPage;
    page.Fields<&P::controlTypes, &P::power>();
    page.Messages<&P::ChooseControls, &P::KeepSwitch, &P::KeepSlider>();
}

static std::string ToText(bool on) { return on ? "true" : "false"; }

void ControlSettingsPage::OnEnable() {
    for (UICheckbox* box : object.GetAllInChildren<UICheckbox>())
        box->isChecked = PlayerPrefsWrapper::GetString(box->object.Parent()->name, ToText(box->isChecked)) == "true";
    for (UISlider* slider : object.GetAllInChildren<UISlider>())
        slider->value = PlayerPrefsWrapper::GetFloat(slider->object.Parent()->name, slider->value);
    MarkControls();
    ShowPower();
}

void ControlSettingsPage::OnDisable() {
    if (Object* level = Object::Find("MAIN")) level->Send("UpdateControlSettings");
}

void ControlSettingsPage::MarkControls() {
    if (!controlTypes) return;
    const std::string chosen = RelayGUIInput::GetControllerType();
    for (const Object* button : controlTypes->Children()) UIPlate::ShowChosen(*button, button->name == chosen);
}

void ControlSettingsPage::ShowPower() {
    if (power) power->SetActive(PlayerPrefsWrapper::GetString("CarStability", "false") == "true");
}

void ControlSettingsPage::ChooseControls() {
    if (!UIControl::Sender()) return;
    PlayerPrefsWrapper::SetString("ControlType", UIControl::Sender()->object.name);
    MarkControls();
}

void ControlSettingsPage::KeepSwitch(bool on) {
    if (!UIControl::Sender()) return;
    PlayerPrefsWrapper::SetString(UIControl::Sender()->object.Parent()->name, ToText(on));
    ShowPower();
}

void ControlSettingsPage::KeepSlider(float value) {
    if (!UIControl::Sender()) return;
    PlayerPrefsWrapper::SetFloat(UIControl::Sender()->object.Parent()->name, value);
    Settings::LoadVolumes(); // it may have been one of them
}
