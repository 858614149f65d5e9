/*
 * Finds pictures and sounds for the player's theme and language, and swaps them when either
 * changes. AssetLink turns a path into a list of places, from the most particular to the most
 * general, and Picture() takes the first that exists. A ThemedGraphic loads when enabled and again
 * on each change event; ImageTheme then sets the picture itself, while SelectableTheme keeps one
 * for each state and chooses among them in OnFrame(). ThemeController stands before
 * GraphicTheme::SetCurrent() and limits how often the theme changes.
 */
#include "game/framework/ui/Themes.h"

#include "game/core/text/Localization.h"
#include "game/core/text/Translations.h"
#include "platform/base/Random.h"
#include "platform/base/Table.h"
#include "platform/device/Preferences.h"
#include "platform/ui/UITexture.h"

namespace framework {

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

// Until a choice has been stored this is the first theme of the table, which therefore must not be
// empty.
std::string GraphicTheme::Current() { return Preferences::Get("CurrentTheme", AvailableThemes().at(0)); }

void GraphicTheme::SetCurrent(const std::string& theme) {
    if (theme == Current()) return;
    // Stored before the event is raised, because the listeners load through Current() and would
    // otherwise get the old theme again.
    Preferences::Set("CurrentTheme", theme);
    OnThemeChanged.Raise();
}

// ---- Finding ----

std::vector<std::string> AssetLink::Places(std::string_view path, std::string_view theme, std::string_view language) {
    const std::string& usualTheme = GraphicTheme::AvailableThemes().at(0);
    const std::string_view usualLanguage = NameOf(LanguageCode::EN);
    const auto place = [&](std::string_view ofTheme, std::string_view ofLanguage) {
        const std::string folder = ofTheme.empty() ? GraphicTheme::Current() : std::string(ofTheme);
        if (ofLanguage == "~") return Text("themes/", folder, '/', path);
        if (ofLanguage.empty()) ofLanguage = NameOf(Translations::CurrentLanguage());
        return Text("themes/", folder, '/', ofLanguage, '/', path);
    };
    // For "badge" with the theme Fancy and the language AR the list is themes/Fancy/AR/badge,
    // themes/Fancy/badge, themes/Default/AR/badge, then Default with the usual language, and last
    // themes/Default/badge.
    std::vector<std::string> places{place(theme, language), place(theme, "~")};
    if (theme == usualTheme) return places;
    places.push_back(place(usualTheme, {}));
    if (language != usualLanguage) places.push_back(place(usualTheme, usualLanguage));
    places.push_back(place(usualTheme, "~"));
    return places;
}

std::string AssetLink::Picture() const {
    for (std::string place : Places(path)) {
        // A sprite within a picture is written after a colon, as in themes/Fancy/badge:gold; the
        // loop works on copies so that it can append this.
        if (!name.empty()) place += ':' + name;
        if (Sprite::Has(place)) return place;
    }
    return {};
}

SoundPtr AssetLink::Sound() const {
    const std::string place = Places(path)[0];
    return Content::Has(Content::Kind::Sound, place) ? Audio::Find(place) : nullptr;
}

// ---- Showing ----

void ThemedGraphic::OnEnable() {
    // Changes are not heard while disabled, so whatever was missed is caught up with here.
    doLoad();
    GraphicTheme::OnThemeChanged.Listen(*this, &ThemedGraphic::doLoad);
    Localization::OnLanguageChanged.Listen(*this, &ThemedGraphic::doLoad);
}

void ThemedGraphic::OnDisable() {
    GraphicTheme::OnThemeChanged.StopListening(*this);
    Localization::OnLanguageChanged.StopListening(*this);
}

std::string ThemedGraphic::EmptySprite() {
    static const std::string colors[] = {"cyan", "magenta", "yellow", "white"};
    // The bound has to match the number of colours above.
    return "themes/empty:" + colors[std::size_t(Random::Below(4))];
}

void ImageTheme::doLoad() {
    if (UITexture* image = object.Get<UITexture>()) image->picture = sprite.Picture();
}

void ImageTheme::doClean() {
    if (UITexture* image = object.Get<UITexture>()) image->picture = EmptySprite();
}

void SelectableTheme::Describe(Description<SelectableTheme>& selectable) {
    using S = SelectableTheme;
    selectable.Fields<&S::highlightedSprite, &S::pressedSprite, &S::disabledSprite>();
    selectable.Messages<&S::OnHover, &S::OnPress>();
}

void SelectableTheme::doLoad() {
    highlighted = highlightedSprite.Picture();
    pressed = pressedSprite.Picture();
    disabled = disabledSprite.Picture();
}

void SelectableTheme::doClean() {
    // A state without a picture stays empty, since OnFrame() takes that to mean the usual one.
    for (std::string* state : {&highlighted, &pressed, &disabled})
        if (!state->empty()) *state = EmptySprite();
}

void SelectableTheme::OnFrame() {
    UITexture* const image = object.GetInChildren<UITexture>();
    if (!image) return;
    // On the first frame shown is still empty, so the picture that the object came with becomes
    // the usual one.
    if (image->picture != shown) usual = image->picture; // somebody else has changed it
    const UITouch* const touch = object.Get<UITouch>();
    // The order decides when several hold: switched off beats pressed, and pressed beats pointed
    // at.
    const std::string& wanted = touch && !touch->isEnabled ? disabled
                                : isPressed                ? pressed
                                : isHovered                ? highlighted
                                                           : usual;
    // Remembering what was written here lets the next frame tell its own change from one made
    // elsewhere.
    image->picture = shown = wanted.empty() ? usual : wanted;
}

// ---- Choosing ----

void ThemeController::Describe(Description<ThemeController>& controller) {
    controller.Messages<&ThemeController::changeTheme>();
}

ThemeController& ThemeController::Instance() {
    const auto known = Object::FindAll<ThemeController>();
    return known.empty() ? Object::Create("ThemeController").Add<ThemeController>() : *known.front();
}

void ThemeController::changeTheme(std::string theme) {
    if (theme == GraphicTheme::Current()) return;
    const double now = Time::RealNow();
    // Since lastChangeTime starts at 0, the check below would refuse any change in the first
    // second; this way it goes through, without onPreThemeChanged.
    if (now < 1) return GraphicTheme::SetCurrent(theme); // the game has just begun, and nothing moves yet
    // A change that comes too early is dropped, not postponed: after one at 5.0 a call at 5.8 does
    // nothing, and one at 6.1 works.
    if (now - lastChangeTime <= 1) return;
    nextThemeValue = std::move(theme);
    onPreThemeChanged.Raise();
    // Reads the member again instead of the argument, because a listener may have replaced it
    // during the event.
    GraphicTheme::SetCurrent(nextThemeValue);
    lastChangeTime = now;
}

void ThemeController::OnEnable() { Localization::OnPreLanguageChanged.Listen(*this, &ThemeController::TellOfLanguage); }

void ThemeController::OnDisable() { Localization::OnPreLanguageChanged.StopListening(*this); }

} // namespace framework
