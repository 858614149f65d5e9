#pragma once

#include "game/core/text/Translations.h"
#include "platform/scene/Object.h"

/// Changes the game's language when it is clicked or chosen in a list.
class LanguageButton final : public Component {
public:
    LanguageCode language = LanguageCode::N;
    Ref<Object> selected; // marks the chosen one

    void OnFrame() override;
    void OnClick();
    void OnSelectItem() { OnClick(); }

    static void Describe(Description<LanguageButton>& button);
};
