#pragma once

#include "game/core/text/Translations.h"
#include "platform/scene/Object.h"

#include <optional>

/// Brings something on its object into the player's language, whenever it appears and when the language changes.
class Localizer : public Component {
public:
    virtual void SwitchLanguage() = 0;
    void OnEnable() override { SwitchLanguage(); }

    static void Describe(Description<Localizer>& localizer) { localizer.Messages<&Localizer::SwitchLanguage>(); }
};

/// Keeps a text of the game on the label of its object, also on one in the world, or as the hint of its UIInput. For
/// texts that stay; code that changes them uses a UILabelDynamic. Without a key it changes only how its widget looks,
/// which may be a picture.
class LocalizeContainer final : public Localizer {
public:
    TextKey key;

    /// How the widget looks in one language, where words need another place or size than in others. The others look like
    /// English, which then has to be there, too.
    struct LabelContainer {
        LanguageCode languageCode = LanguageCode::EN;
        std::optional<Vector2> position; // the offset of its UIArea
        std::optional<float> scale;      // the size of its letters, or the height of a picture
        std::optional<std::string> font; // its role
        std::optional<int> lineCount;    // at most
        std::optional<std::string> file; // of a picture
        std::optional<Color> color;

        static void Describe(Description<LabelContainer>& container);
    };
    std::vector<LabelContainer> containers;

    std::string DefaultValue() const { return Translations::Get(key.key); }
    void SetKey(std::string newKey); // and shows its text

    void SwitchLanguage() override;

    static void Describe(Description<LocalizeContainer>& container);

private:
    void ChangeLook() const;
};
