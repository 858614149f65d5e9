#pragma once

#include "game/core/text/Translations.h"
#include "platform/scene/Object.h"

/// Changes the game's language when it is clicked or chosen in a list.
class LanguageButton final : public Component {
public:
    LanguageCode language = LanguageCode::N;
    Ref<Object> selected; // marks the chosen one

    void OnCreate() override;
    void OnClick() { Translations::SwitchLanguageTo(language); }
    void OnSelectItem() { Translations::SwitchLanguageTo(language); }

    static void Describe(Description<LanguageButton>& button);
};
