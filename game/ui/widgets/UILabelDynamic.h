#pragma once

#include "game/core/text/LocalizeContainer.h"
#include "platform/ui/UILabel.h"

/// Tells the label of its object what to show: a text that code sets, one of the game's texts, or a stored value. How
/// it looks is up to the label.
class UILabelDynamic final : public Localizer {
public:
    enum class Type {
        None,             // the key is the text
        Localization,     // the key of one of the game's texts, see Translations
        PlayerPrefInt,    // the key of a number that is stored about the player, which it follows
        PlayerPrefString, // the same for a text
        GameSettings      // somebody else writes the text
    };
    Type type = Type::None;
    std::string defaultValue; // where nothing is stored

    const std::string& TextKey() const { return textKey; }
    void SetTextKey(std::string key);

    UILabel& Label() const; // added when the object has none

    void OnLocalize() { Set(); }
    void SwitchLanguage() override;

    void OnEnable() override;
    void OnDisable() override;

    static void Describe(Description<UILabelDynamic>& label);

private:
    void Set();
    void OnStored(std::string key);
    std::string Stored() const;

    std::string textKey;
};
