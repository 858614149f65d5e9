#pragma once

#include "game/core/text/LocalizeContainer.h"
#include "game/ui/widgets/Tabs.h"

/// A language on the page that asks a newcomer for his, see SelectLanguageGui.
class LanguageButton final : public Component {
public:
    LanguageCode language = LanguageCode::N;
    Ref<Object> selected; // marks the chosen one

    void OnFrame() override;
    void OnClick();

    static void Describe(Description<LanguageButton>& button);
};

/// Lets the player choose the language by tabs, which stand in the order of Localization::Languages.
class LanguageSelector final : public Localizer {
public:
    Ref<TabButtonsGroup> languageSelector;

    void OnCreate() override;
    void SwitchLanguage() override; // shows which one is spoken

    static void Describe(Description<LanguageSelector>& selector);

private:
    void Choose(int index);
};
