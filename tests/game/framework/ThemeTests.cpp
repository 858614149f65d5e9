/*
 * Checks where themed pictures are looked for and when the components that show them change.
 * AssetLink turns a name, a theme and a language into a list of places and takes the first that
 * has the picture. ThemeController switches the current theme, upon which an active ImageTheme
 * repaints at once, while SelectableTheme picks its picture frame by frame from the state of the
 * button. Theme and language are stored in Preferences, so the cases remove what they have set.
 */
#include "game/core/text/Translations.h"
#include "game/framework/ui/Themes.h"

#include "platform/device/Preferences.h"
#include "platform/ui/UITexture.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

using namespace framework;

TEST_CASE("a themed picture is looked for from the nearest place to the usual one") {
    struct Case {
        const char *theme, *language;
        std::vector<std::string> places;
    };
    const TestFolder data;
    TestScreen screen;
    Translations::SwitchLanguageTo(LanguageCode::AR);
    GraphicTheme::SetCurrent("Fancy");
    // An empty theme or language means the current one, here Fancy and AR. "~" asks for no
    // language, so the plain folder stands twice at the start. A request for Default has nowhere
    // further to fall back to and stops after two places.
    const Case cases[] = {
        {"", "", {"Fancy/AR", "Fancy", "Default/AR", "Default/EN", "Default"}},
        {"", "~", {"Fancy", "Fancy", "Default/AR", "Default/EN", "Default"}},
        {"Default", "", {"Default/AR", "Default"}},
        {"Fancy", "EN", {"Fancy/EN", "Fancy", "Default/AR", "Default"}},
    };
    for (const Case& now : cases) {
        CAPTURE(now.theme);
        CAPTURE(now.language);
        std::vector<std::string> places;
        for (const std::string& place : now.places) places.push_back("themes/" + place + "/badge");
        CHECK(AssetLink::Places("badge", now.theme, now.language) == places);
    }
    // A picture or part that is found nowhere gives an empty name. The badges are found in plain
    // Fancy, after the language's own folder, and the part is added after a colon.
    CHECK(AssetLink{"nothing"}.Picture() == "");
    CHECK(AssetLink{"badges", "pressed"}.Picture() == "themes/Fancy/badges:pressed");
    CHECK(AssetLink{"badges", "nothing"}.Picture() == "");
    CHECK(!AssetLink{"nothing"}.Sound());
    Preferences::Remove("CurrentTheme");
    Preferences::Remove("Language");
}

TEST_CASE("pictures follow the theme while they are shown, and it changes once a second at most") {
    const TestFolder data;
    TestScreen screen;
    Object& object = Object::Create("Badge");
    UITexture& image = object.Add<UITexture>();
    object.Add<ImageTheme>().sprite.path = "badge";
    // Being switched off and on before the first frame must not cost the picture its link to the
    // theme.
    object.SetActive(false);
    object.SetActive(true);
    ThemeController& controller = Object::Create("Themes").Add<ThemeController>();
    screen.game.Run(110); // more than two seconds

    CHECK(image.picture == "themes/Default/badge");
    controller.changeTheme("Fancy");
    CHECK(image.picture == "themes/Fancy/badge");
    controller.changeTheme("Default"); // too soon
    CHECK(image.picture == "themes/Fancy/badge");
    screen.game.Run(60);
    // Still Fancy after this wait, so the early request was dropped and not put off. A hidden
    // picture misses the next change and catches up when it is shown again.
    object.SetActive(false);
    controller.changeTheme("Default");
    CHECK(image.picture == "themes/Fancy/badge");
    object.SetActive(true);
    CHECK(image.picture == "themes/Default/badge");
    Preferences::Remove("CurrentTheme");
}

TEST_CASE("a themed button shows what happens to it") {
    const TestFolder data;
    TestScreen screen;
    Object& object = Object::Create("Button");
    UITexture& image = object.Add<UITexture>();
    UITouch& touch = object.Add<UITouch>();
    image.picture = "icons/star";
    SelectableTheme& theme = object.Add<SelectableTheme>();
    theme.pressedSprite.path = "badge";
    theme.doLoad(); // its fields are set now, as a template does it
    // The theme sets the picture during a frame, so one has to pass before the picture is read.
    const auto shown = [&] {
        screen.game.Run();
        return image.picture;
    };
    CHECK(shown() == "icons/star");
    object.Send("OnHover", true);
    CHECK(shown() == "icons/star"); // it has no picture for that
    object.Send("OnPress", true);
    CHECK(shown() == "themes/Default/badge");
    // Being disabled outranks being pressed. There is no picture for that state, so the original
    // one is shown.
    touch.isEnabled = false;
    CHECK(shown() == "icons/star");
    // Written while the original picture is showing, this becomes the new original, and the
    // release at the end returns to the crown and not to the star.
    image.picture = "icons/crown"; // another theme
    CHECK(shown() == "icons/crown");
    // No release has been sent, so the button still counts as pressed.
    touch.isEnabled = true;
    CHECK(shown() == "themes/Default/badge");
    theme.doClean();
    CHECK(shown().starts_with("themes/empty:"));
    object.Send("OnPress", false);
    CHECK(shown() == "icons/crown");
}
