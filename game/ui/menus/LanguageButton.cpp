#include "game/ui/menus/LanguageButton.h"

#include "game/startup/LanguageScreen.h"
#include "platform/device/Preferences.h"
#include "platform/ui/UIPlate.h"

static const Register<LanguageButton> registerButton;

void LanguageButton::Describe(Description<LanguageButton>& button) {
    using B = LanguageButton;
    button.Fields<&B::language, &B::selected>();
    button.Messages<&B::OnClick, &B::OnSelectItem>();
}

void LanguageButton::OnFrame() {
    const SelectLanguageGui* const screen = SelectLanguageGui::Instance.Get();
    const bool isChosen = screen ? screen->selectedLanguage.Get() == this : language == Translations::CurrentLanguage();
    UIPlate::ShowChosen(object, isChosen);
    if (selected) selected->SetActive(isChosen);
}

void LanguageButton::OnClick() {
    if (SelectLanguageGui::Instance) return SelectLanguageGui::Instance->SelectLanguage(language);
    Translations::SwitchLanguageTo(language);
    Preferences::Save();
}
