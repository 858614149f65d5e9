#pragma once

#include "game/core/text/Translations.h"
#include "platform/scene/Object.h"

/// Keeps a text of the game on the label of its object, or as the hint of its UIInput, in the player's language. For
/// texts that stay; code that changes them uses a UILabelDynamic.
class LocalizeContainer final : public Component {
public:
    TextKey key;

    std::string DefaultValue() const { return Translations::Get(key.key); }

    void SwitchLanguage();
    void OnEnable() override { SwitchLanguage(); }

    static void Describe(Description<LocalizeContainer>& container);
};
