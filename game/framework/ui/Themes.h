#pragma once

#include "platform/audio/Audio.h"
#include "platform/base/Content.h"
#include "platform/scene/Event.h"

namespace framework {

/// Another set of pictures and sounds for the same scene. The player's choice is remembered.
class GraphicTheme {
public:
    /// Of the table GraphicThemeSet; the first is the usual one.
    static const std::vector<std::string>& AvailableThemes();

    static std::string Current();
    static void SetCurrent(const std::string& theme);

    static inline Event<> OnThemeChanged;
};

/// A picture or sound that themes and languages may have their own of: "badge" is, if there is one,
///
///     pictures/themes/Fancy/AR/badge.png     for this theme and language
///     pictures/themes/Fancy/badge.png        for this theme
///     pictures/themes/Default/AR/badge.png   and so on with the usual theme, also in the usual language
struct AssetLink {
    std::string path;
    std::string name = {}; // of a sprite, when there are several in the picture

    std::string Picture() const; // as a UITexture wants it; empty when there is none
    SoundPtr Sound() const;      // only this theme's in this language; silence when there is none

    /// Where it is looked for, in that order. Empty: the current theme and language; the language "~": none.
    static std::vector<std::string> Places(std::string_view path, std::string_view theme = {},
                                           std::string_view language = {});

    static void Describe(Description<AssetLink>& link) { link.Fields<&AssetLink::path, &AssetLink::name>(); }
};

/// Follows theme and language.
class ThemedGraphic : public Component {
public:
    virtual void doLoad() = 0;
    virtual void doClean() = 0; // until the next doLoad() it shows an EmptySprite(), as pages do that are being built

    static std::string EmptySprite(); // one of four colours, by chance

    void OnEnable() override;
    void OnDisable() override;
};

/// Chooses the picture of its object's UITexture.
class ImageTheme final : public ThemedGraphic {
public:
    AssetLink sprite;

    void doLoad() override;
    void doClean() override;

    static void Describe(Description<ImageTheme>& image) { image.Fields<&ImageTheme::sprite>(); }
};

/// Shows other pictures on the first UITexture of its button while that is pressed, pointed at or switched off. Without
/// a picture for a state it keeps its own, which an ImageTheme may choose.
class SelectableTheme final : public ThemedGraphic {
public:
    AssetLink highlightedSprite, pressedSprite, disabledSprite;

    void OnHover(bool on) { isHovered = on; }
    void OnPress(bool down) { isPressed = down; }

    void doLoad() override;
    void doClean() override;
    void OnFrame() override;

    static void Describe(Description<SelectableTheme>& selectable);

private:
    std::string usual, highlighted, pressed, disabled, shown;
    bool isHovered = false, isPressed = false;
};

/// Changes the theme for the player, at most once a second: loading takes a moment.
class ThemeController final : public Component {
public:
    static ThemeController& Instance(); // of the scene, which needn't have one

    Event<> onPreThemeChanged, onPreLanguageChanged;
    std::string nextThemeValue; // a listener may still choose another

    void changeTheme(std::string theme);

    void OnEnable() override;
    void OnDisable() override;

    static void Describe(Description<ThemeController>& controller);

private:
    void TellOfLanguage() { onPreLanguageChanged.Raise(); }

    double lastChangeTime = 0; // in real time
};

} // namespace framework
