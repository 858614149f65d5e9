#include "game/core/text/EmailAddress.h"

#include <doctest/doctest.h>
#include <string>

TEST_CASE("e-mail addresses are told from other texts") {
    for (const char* valid : {"noura@example.com", "a@b.co", "First.Last+tag@mail.example.org", "o'neill_7@x-y.net",
                              "\"two words\"@example.com", "driver@[10.0.0.1]", "fahrer@münchen.de"}) {
        CAPTURE(valid);
        CHECK(RegexUtilities::IsValidEmail(valid));
    }
    for (const char* invalid :
         {"", "noura", "@example.com", "noura@", "noura@example", "two@signs@example.com", "a..b@example.com",
          ".a@example.com", "a.@example.com", "a b@example.com", "a@example..com", "a@-example.com", "a@example.c",
          "a@[10.0.0]", "\"open@example.com"}) {
        CAPTURE(invalid);
        CHECK_FALSE(RegexUtilities::IsValidEmail(invalid));
    }
    CHECK_FALSE(RegexUtilities::IsValidEmail(std::string(250, 'a') + "@example.com"));
}
