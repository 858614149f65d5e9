#include "game/framework/text/UniversalText.h"

#include "game/core/text/TextTools.h"
#include "tests/support/TestScreen.h"

using framework::UniversalText;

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

TEST_CASE("texts are made readable where letters are drawn one by one") {
    CHECK(UniversalText::HindiFixer("\u0915\u093f a") == "\u093f\u0915 a");
    CHECK(UniversalText::HindiFixer("\u0921\u093c\u093f") == "\u093f\u0921\u093c"); // also over the dot below
    CHECK(UniversalText::HindiFixer("कल") == "कल");

    TestScreen screen;
    UniversalText& label = Object::Create("Label").Add<UniversalText>();
    label.text = "واحد اثنان ثلاثة أربعة";
    const auto drawn = [](const char* word) { return UTILES::ToArabic(word); };
    CHECK(label.ArabicFixedStr() == drawn("أربعة") + ' ' + drawn("ثلاثة") + ' ' + drawn("اثنان") + ' ' + drawn("واحد"));
    label.lineWidth = label.TextSize().x * 0.6f;
    CHECK(label.ArabicFixedStr() ==
          drawn("اثنان") + ' ' + drawn("واحد") + '\n' + drawn("أربعة") + ' ' + drawn("ثلاثة"));
}
