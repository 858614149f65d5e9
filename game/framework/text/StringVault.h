#pragma once

#include "game/framework/text/KeyedTexts.h"

namespace framework {

/// Texts in several variants, from content/tables/StringVault.json: a short and a long one, for example.
class StringVault {
public:
    static int MaxVaultCount();
    static inline int CurrentVaultIndex = 0;

    static std::string GetString(std::string_view key, std::string_view description, int vault,
                                 bool addIfNotExists = true);
    static std::string GetString(std::string_view key, std::string_view description = {}) {
        return GetString(key, description, CurrentVaultIndex);
    }
    static bool PutString(std::string_view key, const std::vector<std::string>& values,
                          std::string_view description = {});
    static const std::vector<KeyedTexts::Item>& Items();
};

} // namespace framework
