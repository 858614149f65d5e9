#pragma once

#include "game/core/text/LocalizeContainer.h"
#include "platform/audio/Audio.h"
#include "platform/scene/Event.h"

/// A garage may show its own pictures on the pages that all garages have. The last one's stay for the levels.
class GraphicTheme {
public:
    /// Of the table GraphicThemeSet; the first is the usual one.
    static const std::vector<std::string>& AvailableThemes();

    static std::string Current();
    static void SetCurrent(const std::string& theme);

    static inline Event<> OnThemeChanged;
};

/// A picture that themes and languages may have their own of: "badge" is, if there is one,
///
///     pictures/themes/Fancy/AR/badge.png     for this theme and language
///     pictures/themes/Fancy/badge.png        for this theme
///     pictures/themes/Default/AR/badge.png   and so on with the usual theme, also in the usual language
struct AssetLink {
    std::string path;
    std::string name = {}; // of a sprite, when there are several in the picture

    std::string Picture() const; // as a UITexture wants it; empty when there is none

    /// Where it is looked for, in that order. Empty: the current theme and language; the language "~": none.
    static std::vector<std::string> Places(std::string_view path, std::string_view theme = {},
                                           std::string_view language = {});

    static void Describe(Description<AssetLink>& link) { link.Fields<&AssetLink::path, &AssetLink::name>(); }
};

/// A sound that one theme has in one language: sounds/themes/Fancy/AR/greeting.ogg.
struct AudioClipLink {
    std::string path;

    SoundPtr Load() const; // none where there is no such sound

    static void Describe(Description<AudioClipLink>& link) { link.Fields<&AudioClipLink::path>(); }
};

/// Chooses the picture of its object's UITexture.
class ImageTheme final : public Localizer {
public:
    AssetLink sprite;

    void doLoad();
    void SwitchLanguage() override { doLoad(); }

    static void Describe(Description<ImageTheme>& image);
    void OnEnable() override;
};

/// Beside an ImageTheme: shows another picture while the button that it lies on is pointed at, pressed or switched off.
/// Where there is none for that, the usual one stays.
class SelectableTheme final : public Component {
public:
    AssetLink highlightedSprite, pressedSprite, disabledSprite;

    static void Describe(Description<SelectableTheme>& selectable);
    void OnFrame() override;

private:
    const AssetLink* shown = nullptr; // the usual one
};

/// The theme of a scene. Whoever comes from another theme is greeted.
class ThemeController final : public Component {
public:
    std::string theme;
    AudioClipLink greeting;

    static void Describe(Description<ThemeController>& controller);
    void OnCreate() override;
};
