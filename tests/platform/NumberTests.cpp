#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/base/Words.h"

#include <cstdlib>
#include <ctime>
#include <doctest/doctest.h>
#include <limits>

TEST_CASE("numbers are written for people and read back") {
    struct Case {
        double value;
        int decimals;
        const char* text;
    };
    for (const Case& c : {Case{12.5, 0, "12"},
                          {13.5, 0, "14"},
                          {0.125, 2, "0.12"},
                          {3, 2, "3.00"},
                          {-0.04, 1, "0.0"},
                          {-1.26, 1, "-1.3"},
                          {1e21, 0, "1000000000000000000000"}})
        CHECK(Fixed(c.value, c.decimals) == c.text);

    CHECK(TruncateToInt(1e20f) == std::numeric_limits<int>::max());
    CHECK(TruncateToInt(-1e20f) == std::numeric_limits<int>::min());

    CHECK(WesternDigits("٠١٢٣٤٥٦٧٨٩ ۰۱۹ a7") == "0123456789 019 a7");
    CHECK(ParseNumber(" 12.5\n") == 12.5);
    CHECK(ParseNumber("+3") == 3);
    CHECK(ParseNumber("-1e3") == -1000);
    for (const char* text : {"", " ", "12,5", "12 m", "0x10", "nan", "inf", "1e999", "+-1", "--1"})
        CHECK_FALSE(ParseNumber(text));
}

TEST_CASE("dates count days since the end of 1899, in the player's place with its summer time") {
    CHECK(Calendar::FromMilliseconds(0) == 25569);
    CHECK(Calendar::ToMilliseconds(45292.5) == 1'704'110'400'000); // noon of 2024-01-01
    CHECK(Calendar::FromMilliseconds(1'704'110'400'000) == 45292.5);

    const char* const before = std::getenv("TZ");
    const std::string zone = before ? before : "";
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    CHECK(Calendar::ToLocal(45292.5) == doctest::Approx(45292.5 + 1 / 24.0).epsilon(1e-12));
    CHECK(Calendar::ToLocal(45474.5) == doctest::Approx(45474.5 + 2 / 24.0).epsilon(1e-12)); // in July
    before ? setenv("TZ", zone.c_str(), 1) : unsetenv("TZ");
    tzset();
}

TEST_CASE("texts come apart at their separators, lists without the blanks and gaps in them") {
    using Pieces = std::vector<std::string_view>;
    CHECK(SplitText("a--b--", "--") == Pieces{"a", "b", ""});
    CHECK(SplitText("", ",") == Pieces{""});
    CHECK(SplitList(" coupe, pick up ,,") == Pieces{"coupe", "pick up"});
    CHECK(SplitList(" ").empty());
    CHECK(Trimmed("\t a b\n") == "a b");
    CHECK(Lower("GrandEmir 4x4") == "grandemir 4x4");
    CHECK(InWords("GrandEmir") == "Grand Emir");
}
