#pragma once

#include "game/core/text/Languages.h"

#include <string>
#include <string_view>

class Object;

/// The game's texts. Each is a line of content/texts/Translations.txt: its key, English, Arabic, Spanish.
class Translations {
public:
    /// The text of a key in the player's language. A key can be put together from several and from what is shown as it
    /// is: "_tLevelt_ _s3s_" reads "Level 3". When one of them is missing, the key itself comes back.
    static std::string Get(std::string_view key);
    static std::string Get(std::string_view key, LanguageCode language);
    static bool Has(std::string_view key); // as one text, not put together

    /// As the language groups its digits: "1,234,567" in English, "1 234 567" in Spanish.
    static std::string Number(std::int64_t number);

    /// A number and what it counts, as the language has it: "1 cone", "2 cones". The text holds the forms, with "|" between
    /// them: "{number} cone|{number} cones". Arabic has five: for 1, 2, 3 to 10, 11 to 99, and the rest.
    static std::string Count(std::int64_t number, std::string_view key);

    static LanguageCode CurrentLanguage(); // English until the player has chosen; others are Arabic and Spanish

    /// Remembers the choice and changes what is shown by a Localizer, as UILabelDynamic and UITextureDynamic are, too.
    /// Other texts change when they are set next.
    static void SwitchLanguageTo(LanguageCode language);

    /// In English, for servers.
    static std::string_view GetReadableName(LanguageCode language) { return ToLanguageString(language); }
};

/// A field of a template that names a text; the check of the content finds misspelt ones.
struct TextKey {
    std::string key;
};
void ReadValue(const Json& json, TextKey& key, Object*);
void WriteValue(Json& json, const TextKey& key);
