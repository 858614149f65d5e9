/*
 * Offers two ways to choose a language. The buttons of the first page only report their choice to
 * SelectLanguageGui and mark the one it holds, while the tabs switch the translations directly and
 * follow when the language changes.
 */
#include "game/ui/menus/LanguageButton.h"

#include "game/core/text/Localization.h"
#include "game/startup/LanguageScreen.h"
#include "platform/ui/UIPlate.h"

static const Register<LanguageButton> registerButton;
static const Register<LanguageSelector> registerSelector;

void LanguageButton::Describe(Description<LanguageButton>& button) {
    button.Fields<&LanguageButton::language, &LanguageButton::selected>();
    button.Messages<&LanguageButton::OnClick>();
}

void LanguageButton::OnFrame() {
    // Each button compares itself with the page's choice in every frame, so the old one loses its
    // mark without being told.
    const bool isChosen = SelectLanguageGui::Instance->selectedLanguage.Get() == this;
    UIPlate::ShowChosen(object, isChosen);
    selected->SetActive(isChosen);
}

void LanguageButton::OnClick() { SelectLanguageGui::Instance->SelectLanguage(language); }

// ---- Later ----

void LanguageSelector::Describe(Description<LanguageSelector>& selector) {
    selector.Base<Localizer>();
    selector.Fields<&LanguageSelector::languageSelector>();
}

void LanguageSelector::OnCreate() { languageSelector->onIndexChanged.Listen(*this, &LanguageSelector::Choose); }

void LanguageSelector::SwitchLanguage() {
    const auto& languages = Localization::Languages;
    const auto spoken = std::ranges::find(languages, Translations::CurrentLanguage());
    // The place in Languages is also the index of the tab: the third language gives 2. The tabs
    // must therefore keep that order.
    languageSelector->StartIndex = int(spoken - languages.begin());
    languageSelector->SetIndex(languageSelector->StartIndex);
}

void LanguageSelector::Choose(int index) {
    const LanguageCode language = Localization::Languages.at(std::size_t(index));
    // A tab for the language already spoken changes nothing, so SwitchLanguage can set the tab
    // without starting another switch.
    if (language != Translations::CurrentLanguage()) Translations::SwitchLanguageTo(language);
}
