#pragma once

#include "game/core/text/Languages.h"

#include <array>

/// What the game speaks. What hangs on an object follows the player's choice as a Localizer.
class Localization {
public:
    static constexpr std::array Languages{LanguageCode::EN, LanguageCode::AR, LanguageCode::ES};

    /// For what somebody has written in English or Arabic who knows no keys: the same in the player's language. It stays
    /// when the game has no such text, and the log tells whoever adds texts.
    static std::string GetString(std::string_view text);
};
