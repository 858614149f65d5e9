#include "game/core/text/TextTools.h"

#include <doctest/doctest.h>

TEST_CASE("texts are judged and turned") {
    CHECK(UTILES::IsArabic("Race سباق"));
    CHECK_FALSE(UTILES::IsArabic("Race 3"));
    CHECK(UTILES::Beginning("Race", 4) == "Race");
    CHECK(UTILES::Beginning("Races", 4) == "Race…");

    // Written in logical order, as flaps show them from the left.
    for (const auto& [text, flipped] : {std::pair("one two three", "three two one"), {" a  b ", "b  a"}, {"", ""}})
        CHECK(UTILES::FlipWords(text) == flipped);
    CHECK(UTILES::FlipWords(UTILES::ToArabic("مطار") + ' ' + UTILES::ToArabic("فارنو")) ==
          UTILES::ToArabic("مطار فارنو"));
    for (const auto& [text, fixed] :
         {std::pair("कि", "िक"), {"दिल्ली कि", "िदल्ली िक"}, {"ज़ि", "िज़"}, {"ि", "ि"}, {"Delhi", "Delhi"}})
        CHECK(UTILES::ToHindi(text) == fixed);

    for (const auto& [value, rounded] : {std::pair(2.5f, 2), {3.5f, 4}, {-2.5f, -2}, {-0.5f, 0}, {1.5f, 2}, {1.4f, 1}})
        CHECK(UTILES::ToInt(value) == rounded);

    CHECK(COLORUTILES::Coloring("NOS", {1, 0.5f, 0}) == "<color=#FF8000FF>NOS</color>");
    CHECK(COLORUTILES::Coloring("", {1, 0, 0}) == "");
}

TEST_CASE("lines begin where the first word's language does, whatever other words they hold") {
    for (const auto& [text, beginsRight] : {std::pair("At the نادي", false),
                                            {"Él va al نادي", false},
                                            {"Встреча в نادي", false},
                                            {"عند the club", true},
                                            {"8 😀 نادي", true},
                                            {"8 😀", false}})
        CHECK(UTILES::BeginsAtOtherSide(text) == beginsRight);
}
