#pragma once

#include "game/core/text/Translations.h"

/// One thing said in several ways, so that praise doesn't wear out: the table "StringVault" has the keys of the texts.
class StringVault {
public:
    static inline std::size_t CurrentVaultIndex = 0;

    static std::string GetString(const std::string& key); // another one each time
};
