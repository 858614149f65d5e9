/*
 * Finds pictures and sounds by theme and language. Setting a theme stores it and raises
 * OnThemeChanged, upon which ImageTheme asks its AssetLink again; that takes the first of Places
 * at which there is a picture. SelectableTheme writes to the same UITexture while its button is in
 * a special state, and gives it back through ImageTheme::doLoad.
 */
#include "game/ui/widgets/Themes.h"

#include "game/core/text/Translations.h"
#include "platform/base/Content.h"
#include "platform/base/Table.h"
#include "platform/device/Preferences.h"
#include "platform/ui/UIControls.h"

namespace {

struct GraphicThemeSet {
    std::vector<std::string> AvailableThemes{"Default", "Fancy"};

    static void Describe(Description<GraphicThemeSet>& set) { set.Fields<&GraphicThemeSet::AvailableThemes>(); }
};
const RegisterTable<GraphicThemeSet> registerSet("GraphicThemeSet");
const Register<ImageTheme> registerImage;
const Register<SelectableTheme> registerSelectable;
const Register<ThemeController> registerController;

} // namespace

const std::vector<std::string>& GraphicTheme::AvailableThemes() {
    return Table<GraphicThemeSet>("GraphicThemeSet").AvailableThemes;
}

// The first theme counts while none is stored, so the table must name at least one; at(0) throws
// otherwise.
std::string GraphicTheme::Current() { return Preferences::Get("CurrentTheme", AvailableThemes().at(0)); }

void GraphicTheme::SetCurrent(const std::string& theme) {
    if (theme == Current()) return;
    // Stored before the event is raised, because listeners look up their pictures through
    // Current().
    Preferences::Set("CurrentTheme", theme);
    OnThemeChanged.Raise();
}

// With Fancy and AR current, "badge" and no further arguments give themes/Fancy/AR/badge,
// themes/Fancy/badge, themes/Default/AR/badge, the same in the usual language, and
// themes/Default/badge. Places may repeat when the usual theme or language is the current one,
// which costs a lookup but doesn't change what is found.
std::vector<std::string> AssetLink::Places(std::string_view path, std::string_view theme, std::string_view language) {
    const std::string& usualTheme = GraphicTheme::AvailableThemes().at(0);
    const std::string_view usualLanguage = NameOf(LanguageCode::EN);
    const auto place = [&](std::string_view ofTheme, std::string_view ofLanguage) {
        const std::string folder = ofTheme.empty() ? GraphicTheme::Current() : std::string(ofTheme);
        if (ofLanguage == "~") return Text("themes/", folder, '/', path);
        if (ofLanguage.empty()) ofLanguage = NameOf(Translations::CurrentLanguage());
        return Text("themes/", folder, '/', ofLanguage, '/', path);
    };
    std::vector<std::string> places{place(theme, language), place(theme, "~")};
    if (theme == usualTheme) return places;
    places.push_back(place(usualTheme, {}));
    if (language != usualLanguage) places.push_back(place(usualTheme, usualLanguage));
    places.push_back(place(usualTheme, "~"));
    return places;
}

std::string AssetLink::Picture() const {
    for (std::string place : Places(path)) {
        // A sprite's name becomes part of the place, as in themes/Fancy/badge:star, so the search
        // goes on until a place has that very sprite.
        if (!name.empty()) place += ':' + name;
        if (Sprite::Has(place)) return place;
    }
    return {};
}

void ImageTheme::Describe(Description<ImageTheme>& image) {
    image.Base<Localizer>();
    image.Fields<&ImageTheme::sprite>();
}

SoundPtr AudioClipLink::Load() const {
    // Only the first place counts, that of the current theme and language. A greeting never falls
    // back on another theme or language.
    const std::string place = AssetLink::Places(path)[0];
    return Content::Has(Content::Kind::Sound, place) ? Audio::Find(place) : nullptr;
}

void ImageTheme::OnEnable() {
    // Loads at each enabling, since the theme may have changed while this was off.
    doLoad();
    GraphicTheme::OnThemeChanged.ListenWhileRunning(*this, &ImageTheme::doLoad);
}

void ImageTheme::doLoad() { object.Get<UITexture>()->picture = sprite.Picture(); }

void SelectableTheme::Describe(Description<SelectableTheme>& selectable) {
    using S = SelectableTheme;
    selectable.Fields<&S::highlightedSprite, &S::pressedSprite, &S::disabledSprite>();
}

void SelectableTheme::OnFrame() {
    const UIButton* const button = object.GetInParents<UIButton>();
    if (!button) return;
    // The order decides when several hold: switched off goes before pressed, and pressed before
    // pointed at.
    const AssetLink* const wanted = !button->isEnabled    ? &disabledSprite
                                    : button->IsDown()    ? &pressedSprite
                                    : button->IsHovered() ? &highlightedSprite
                                                          : nullptr;
    // Pictures are looked up only when the state changes, not in every frame.
    if (std::exchange(shown, wanted) == wanted) return;
    const std::string picture = wanted ? wanted->Picture() : "";
    if (picture.empty()) object.Get<ImageTheme>()->doLoad();
    else object.Get<UITexture>()->picture = picture;
}

void ThemeController::Describe(Description<ThemeController>& controller) {
    controller.Fields<&ThemeController::theme, &ThemeController::greeting>();
}

void ThemeController::OnCreate() {
    if (theme == GraphicTheme::Current()) return;
    GraphicTheme::SetCurrent(theme);
    // Must come after SetCurrent: the clip is looked up in the current theme, and would otherwise
    // be sought in the one just left.
    if (const SoundPtr sound = greeting.Load()) Audio::PlayOnce(sound, 1, Audio::Group::Voice);
}
