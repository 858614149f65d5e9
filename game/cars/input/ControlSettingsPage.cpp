#include "game/cars/input/ControlSettingsPage.h"

#include "game/cars/input/RelayGUIInput.h"
#include "game/core/audio/VolumeControl.h"
#include "game/core/storage/PlayerPreferences.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIControls.h"

static const Register<ControlSettingsPage> registerControlSettingsPage;

void ControlSettingsPage::Describe(Description<ControlSettingsPage>& page) {
    using P = ControlSettingsPage;
    page.Fields<&P::controlTypes>();
    page.Messages<&P::ChooseControls, &P::KeepSwitch, &P::KeepSlider>();
}

static std::string ToText(bool on) { return on ? "true" : "false"; }

void ControlSettingsPage::OnEnable() {
    for (UICheckbox* box : object.GetAllInChildren<UICheckbox>())
        box->isChecked = PlayerPrefsWrapper::GetString(box->object.Parent()->name, ToText(box->isChecked)) == "true";
    for (UISlider* slider : object.GetAllInChildren<UISlider>())
        slider->value = PlayerPrefsWrapper::GetFloat(slider->object.Parent()->name, slider->value);
    MarkControls();
}

void ControlSettingsPage::OnDisable() {
    if (Object* level = Object::Find("MAIN")) level->Send("UpdateControlSettings");
}

void ControlSettingsPage::MarkControls() {
    if (!controlTypes) return;
    const std::string chosen = RelayGUIInput::GetControllerType();
    for (const Object* button : controlTypes->Children()) UIPlate::ShowChosen(*button, button->name == chosen);
}

void ControlSettingsPage::ChooseControls() {
    PlayerPrefsWrapper::SetString("ControlType", UICamera::Selected()->name);
    MarkControls();
}

void ControlSettingsPage::KeepSwitch(bool on) {
    PlayerPrefsWrapper::SetString(UICamera::Selected()->Parent()->name, ToText(on));
}

void ControlSettingsPage::KeepSlider(float value) {
    PlayerPrefsWrapper::SetFloat(UICamera::Selected()->Parent()->name, value);
    Settings::LoadVolumes(); // it may have been one of them
    const auto apply = [](auto* sound) { sound->SetVolume(Settings::Volume(sound->audioType)); };
    std::ranges::for_each(Object::FindAll<ControlAudioVolume>(), apply);
    std::ranges::for_each(Object::FindAll<ControlAudioVolumeJava>(), apply);
}
