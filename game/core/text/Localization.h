#pragma once

#include "game/core/text/Languages.h"
#include "platform/scene/Event.h"

#include <array>

/// Tells of a change of language, and finds the game's texts by what they say; Translations has them by their keys.
class Localization {
public:
    static constexpr std::array Languages{LanguageCode::EN, LanguageCode::AR, LanguageCode::ES};

    // For code that follows the player's language; what hangs on an object does so as a Localizer.
    static inline Event<LanguageCode> OnPreLanguageChanged; // the current one is still the old one
    static inline Event<> OnLanguageChanged;

    /// For what somebody has written in English or Arabic who knows no keys: the same in the player's language. It stays
    /// when the game has no such text.
    static std::string GetString(std::string_view text);
};
