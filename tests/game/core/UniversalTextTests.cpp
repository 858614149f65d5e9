#include "game/core/text/UniversalText.h"

#include "tests/support/TestScreen.h"

TEST_CASE("a label shows its text in other letters and keeps it") {
    using Case = UniversalText::CharCase;
    struct Letters {
        Case charCase;
        const char *text, *shown;
    };
    TestScreen screen;
    UniversalText& label = Object::Create("Label").Add<UniversalText>();
    UILabel& plain = Object::Create("Plain").Add<UILabel>();
    for (const Letters& now : {Letters{Case::normal, "Go, BMW", "Go, BMW"},
                               {Case::upper, "Go on", "GO ON"},
                               {Case::upper, "¡Más años, Zoë!", "¡MÁS AÑOS, ZOË!"},
                               {Case::lower, "Go ON", "go on"},
                               {Case::titleCase, "the fast bMw of NASA", "The Fast Bmw Of NASA"},
                               {Case::sentenceCase, "hello. world", "Hello. World"},
                               {Case::sentenceCase, "AT 3.5 km.  then LEFT", "At 3.5 km.  Then left"}}) {
        CAPTURE(now.text);
        CHECK(UniversalText::InCase(now.text, now.charCase) == now.shown);
        label.text = now.text;
        label.charCase = now.charCase;
        plain.text = now.shown;
        CHECK(label.TextSize() == plain.TextSize());
        CHECK(label.text == now.text);
    }
}
