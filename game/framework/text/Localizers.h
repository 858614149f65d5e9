#pragma once

#include "game/framework/text/Localization.h"
#include "game/framework/ui/Tabs.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

// Components that make a scene follow the language of Localization. Fonts, alignment and mirrored places need none:
// labels and UIAreas see to these.

namespace framework {

/// What they have in common. The interface reads in the direction of this language while there is one of them; without
/// any it reads as the game does.
class Localizer : public Component {
public:
    virtual void Localize(LanguageCode language) = 0;

    void OnEnable() override;
    void OnDisable() override;

private:
    void Follow(LanguageCode language);

    static inline int enabledCount = 0;
};

/// Shows its label's text translated. Code may go on writing to the label, in English.
class UITextLocalizer final : public Localizer {
public:
    std::string key; // the label's own text when empty

    void SetKey(const std::string& newKey); // numbers and Arabic texts change nothing

    void Localize(LanguageCode language) override;
    void OnEnable() override;
    void OnFrame() override;

    static void Describe(Description<UITextLocalizer>& localizer) { localizer.Fields<&UITextLocalizer::key>(); }

private:
    std::string localizedStr;
};

/// Shows the objects that are made for the language, and hides the others.
class ObjectLocalizer final : public Localizer {
public:
    struct ObjectLocalization {
        Ref<Object> obj;
        LanguageCode language = LanguageCode::EN;

        static void Describe(Description<ObjectLocalization>& entry);
    };
    std::vector<ObjectLocalization> list;

    void Localize(LanguageCode language) override;

    static void Describe(Description<ObjectLocalizer>& localizer) { localizer.Fields<&ObjectLocalizer::list>(); }
};

/// Gives its UITexture another picture: the text of the key is the picture's name.
class UIImageLocalizer final : public Localizer {
public:
    std::string key;

    void Localize(LanguageCode language) override;

    static void Describe(Description<UIImageLocalizer>& localizer) { localizer.Fields<&UIImageLocalizer::key>(); }
};

/// Gives a material of its MeshRenderer another picture, which also shines if the material does: "textures/Arabic/" and
/// the name.
class TextureLocalizer final : public Localizer {
public:
    std::string textureName, material;

    void Localize(LanguageCode language) override;

    static void Describe(Description<TextureLocalizer>& localizer);
};

/// Turns round what points somewhere, as arrows do, where reading goes from right to left.
class UIAlignLocalizer final : public Localizer {
public:
    struct RotateLocalizer {
        Ref<Object> rect;
        Quaternion leftToRight, rightToRight;

        static void Describe(Description<RotateLocalizer>& entry);
    };
    std::vector<Ref<UITexture>> images; // are mirrored
    std::vector<RotateLocalizer> rotateLocalizers;

    void Localize(LanguageCode language) override;

    static void Describe(Description<UIAlignLocalizer>& localizer);

private:
    bool isTurned = false;
};

/// Lets the player choose the language by tabs, in the order of Localization::Languages().
class LanguageSelector final : public Component {
public:
    Ref<TabButtonsGroup> languageSelector;

    void OnEnable() override;
    void OnDisable() override;

    static void Describe(Description<LanguageSelector>& selector);

private:
    void Follow(LanguageCode language);
    void Choose(int index) { Localization::SetCurrentLanguageIndex(index); }
};

} // namespace framework
