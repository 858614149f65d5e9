/*
 * Keeps the chosen language and serves the texts of one table, in which the place of a language in
 * `languages` is also the place of its text in each item's Strings. The language is worked out at
 * the first request and then kept in `current`. A change is stored in the preferences and
 * announced twice, before and after `current` is replaced. Looking up and adding texts is left to
 * KeyedTexts.
 */
#include "game/framework/text/Localization.h"

#include "platform/base/Table.h"
#include "platform/device/Device.h"
#include "platform/device/Preferences.h"

namespace framework {

namespace {

struct Asset : KeyedTexts {
    std::vector<LanguageCode> languages{LanguageCode::EN, LanguageCode::AR, LanguageCode::UR, LanguageCode::HI,
                                        LanguageCode::FIL};
    LanguageCode DefaultLanguage = LanguageCode::EN;
    std::optional<LanguageCode> current; // once it was asked for

    int IndexOf(LanguageCode language) const {
        const auto found = std::ranges::find(languages, language);
        return found == languages.end() ? -1 : int(found - languages.begin());
    }
    // A language the table doesn't list becomes the default one.
    LanguageCode Supported(LanguageCode language) const { return IndexOf(language) < 0 ? DefaultLanguage : language; }

    static void Describe(::Description<Asset>& asset) {
        asset.Base<KeyedTexts>();
        asset.Fields<&Asset::languages, &Asset::DefaultLanguage>();
    }
};
const RegisterTable<Asset> registerAsset("Localization");

Asset& Texts() { return OwnTable<Asset>("Localization"); }

} // namespace

const std::vector<LanguageCode>& Localization::Languages() { return Texts().languages; }
const std::vector<KeyedTexts::Item>& Localization::Items() { return Texts().Items; }
LanguageCode Localization::DefaultLanguage() { return Texts().DefaultLanguage; }

// The device's language only serves as the fallback for a missing preference and isn't saved here.
// The stored number is checked as well, since the table may no longer list that language.
LanguageCode Localization::CurrentLanguage() {
    Asset& texts = Texts();
    if (!texts.current) {
        const LanguageCode system = texts.Supported(Device::Language() == "ar" ? LanguageCode::AR : LanguageCode::EN);
        texts.current = texts.Supported(LanguageCode(Preferences::Get("CurrentLanguage", int(system))));
    }
    return *texts.current;
}

// Listeners of the first event must use the language they are handed, because CurrentLanguage()
// still returns the old one. Those of the second get no argument and can ask for it.
void Localization::SetCurrentLanguage(LanguageCode language) {
    if (language == CurrentLanguage()) return;
    Preferences::Set("CurrentLanguage", int(language));
    OnPreLanguageChanged.Raise(language);
    Texts().current = language;
    OnLanguageChanged.Raise();
}

int Localization::CurrentLanguageIndex() { return Texts().IndexOf(CurrentLanguage()); }

void Localization::SetCurrentLanguageIndex(int index) {
    if (index >= 0 && index < int(Languages().size())) SetCurrentLanguage(Languages()[std::size_t(index)]);
}

// A language outside the list gives an empty text, not the key. The number of languages is passed
// on so that a new item gets one text for each.
std::string Localization::GetString(std::string_view key, std::string_view description, LanguageCode language,
                                    bool addIfNotExists) {
    const int index = Texts().IndexOf(language);
    if (index < 0) return {};
    return Texts().Get(key, description, index, int(Languages().size()), addIfNotExists,
                       " - localization item is missing.");
}

// Searches all items and returns the first match; items too short to have an Arabic text are
// passed over.
std::string Localization::GetKeyFromArabic(std::string_view arabicText) {
    const int arabic = Texts().IndexOf(LanguageCode::AR);
    for (const KeyedTexts::Item& item : Items())
        if (arabic >= 0 && arabic < int(item.Strings.size()) && item.Strings[std::size_t(arabic)] == arabicText)
            return item.Key;
    return {};
}

bool Localization::PutString(std::string_view key, const std::vector<std::string>& values,
                             std::string_view description) {
    return Texts().Put(key, values, description);
}

} // namespace framework
