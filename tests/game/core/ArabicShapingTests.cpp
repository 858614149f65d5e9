#include "game/core/text/ArabicShaping.h"
#include "platform/base/Unicode.h"

#include <doctest/doctest.h>

TEST_CASE("Arabic is joined and turned round for drawing from left to right") {
    struct Case {
        const char* what;
        std::u16string_view text, shaped;
    };
    const Case cases[] = {
        {"lam and alef melt", u"\u0633\u0644\u0627\u0645", u"\uFEE1\uFEFC\uFEB3"},
        {"alone too", u"\u0644\u0627", u"\uFEFB"},
        {"the word Allah is one sign", u"\u0627\u0644\u0644\u0647", u"\uFDF2"},
        {"but not within a longer word", u"\u0627\u0644\u0644\u0647\u0645", u"\uFEE2\uFEEC\uFEE0\uFEDF\uFE8D"},
        {"nor at the beginning of its rest", u"\u0628\u0627\u0644\u0644\u0647\u062C\u0629",
         u"\uFE94\uFEA0\uFEEC\uFEE0\uFEDF\uFE8E\uFE91"},
        {"Latin before it stays", u"abc\u0627\u0644\u0644\u0647", u"\uFDF2abc"},
        {"Latin words keep their order", u"abc \u0633\u0644\u0627\u0645", u"\uFEE1\uFEFC\uFEB3 abc"},
        {"numbers stand left of the text", u"\u0633\u0644\u0627\u0645 123", u"123 \uFEE1\uFEFC\uFEB3"},
        {"and between words", u"\u0634 123 \u0628", u"\uFE8F 123 \uFEB5"},
        {"brackets are mirrored", u"(\u0628)", u"(\uFE8F)"},
        {"a question mark turns", u"\u0628?", u"\u061F\uFE8F"},
        {"letters join across vowel signs", u"\u0628\u064E\u064A\u062A", u"\uFE96\uFEF4\u064E\uFE91"},
        {"other text stays", u"(Race 3)?", u"(Race 3)?"},
        {"lines keep their order", u"\u0644\u0627\n\u0628", u"\uFEFB\n\uFE8F"},
        {"nothing stays nothing", u"", u""},
    };
    for (const Case& example : cases) {
        CAPTURE(example.what);
        CHECK(CharSetControl::FixArabicSymbols(ToUtf8(example.text)) == ToUtf8(example.shaped));
        CHECK(CharSetControl::FixArabicSymbols(ToUtf8(example.text)) == ToUtf8(example.shaped)); // now remembered
    }
}

TEST_CASE("texts travel between UTF-8 and 16-bit units") {
    CHECK(ToUtf16("aé€😀") == u"aé€😀");
    CHECK(ToUtf8(u"aé€😀") == "aé€😀");
    CHECK(ToUtf16("\xC0\x80|\xED\xA0\x80|\xE2\x82") == u"\uFFFD\uFFFD|\uFFFD|\uFFFD");
    CHECK(ToUtf8(std::u16string(1, char16_t(0xD83D))) == "\uFFFD");
    CHECK(Shortened("ab😀c", 3) == "ab");
    CHECK(Shortened("ab😀c", 4) == "ab😀");
    CHECK(Shortened("ab", 2) == "ab");
    CHECK(OneLine("a\r\n\u2028\u202Eb\u200F\u0085 é") == "a b\u200F é"); // nor does it turn what follows it
}
