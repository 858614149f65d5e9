#pragma once

#include "game/core/text/Languages.h"
#include "game/framework/text/KeyedTexts.h"
#include "platform/scene/Event.h"

namespace framework {

/// The texts of scenes without the game's own pages, in the languages of content/tables/Localization.json. The language
/// is chosen apart from the game's; Localizers mirror the interface to suit it.
class Localization {
public:
    static const std::vector<LanguageCode>& Languages(); // in the order of the texts

    static LanguageCode DefaultLanguage();
    static LanguageCode CurrentLanguage(); // the desktop's until the player has chosen
    static void SetCurrentLanguage(LanguageCode language);
    static int CurrentLanguageIndex();
    static void SetCurrentLanguageIndex(int index); // one outside the list changes nothing

    static inline Event<LanguageCode> OnPreLanguageChanged; // the current one is still the old one
    static inline Event<> OnLanguageChanged;

    /// `description` says where the text stands, for whoever translates it.
    static std::string GetString(std::string_view key, std::string_view description, LanguageCode language,
                                 bool addIfNotExists = true);
    static std::string GetString(std::string_view key, std::string_view description = {}) {
        return GetString(key, description, CurrentLanguage());
    }
    static std::string GetString(std::string_view key, const Object& shownBy) { return GetString(key, shownBy.Path()); }

    static std::string GetKeyFromArabic(std::string_view arabicText); // empty when there is none
    static bool PutString(std::string_view key, const std::vector<std::string>& values,
                          std::string_view description = {});
    static const std::vector<KeyedTexts::Item>& Items();
};

} // namespace framework
