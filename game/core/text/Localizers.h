#pragma once

#include "game/core/text/LocalizeContainer.h"

// Labels, objects and pictures that follow the player's language without a text of the game's own; those have a
// LocalizeContainer.

/// Shows what others write on its object's label in English in the player's language.
class UITextLocalizer final : public Localizer {
public:
    void SetKey(std::string text); // shown at once; what is written on the label itself, before it is drawn

    void SwitchLanguage() override;
    void OnLateFrame() override;

    static void Describe(Description<UITextLocalizer>& localizer) { localizer.Base<Localizer>(); }

private:
    std::string key, shown;
};

/// Shows the objects that are made for one language only, and hides those for others.
class ObjectLocalizer final : public Localizer {
public:
    struct ObjectLocalization {
        Ref<Object> obj;
        LanguageCode language = LanguageCode::EN;

        static void Describe(Description<ObjectLocalization>& entry);
    };
    std::vector<ObjectLocalization> list;

    void SwitchLanguage() override;

    static void Describe(Description<ObjectLocalizer>& localizer);
};

/// Gives its UITexture another picture: the text of the key is the picture's name.
class UIImageLocalizer final : public Localizer {
public:
    TextKey key;

    void SwitchLanguage() override;

    static void Describe(Description<UIImageLocalizer>& localizer);
};

/// Gives a material of its MeshRenderer another picture, which also shines if the material does: "textures/Arabic/" and
/// the name.
class TextureLocalizer final : public Localizer {
public:
    std::string textureName, material;

    void SwitchLanguage() override;

    static void Describe(Description<TextureLocalizer>& localizer);
};
