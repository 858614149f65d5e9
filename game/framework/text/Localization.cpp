#include "game/framework/text/Localization.h"

#include "platform/base/Content.h"
#include "platform/base/Table.h"
#include "platform/device/Device.h"
#include "platform/device/Preferences.h"

namespace framework {

namespace {

struct Asset {
    std::vector<LanguageCode> languages{LanguageCode::EN, LanguageCode::AR, LanguageCode::UR, LanguageCode::HI,
                                        LanguageCode::FIL};
    LanguageCode DefaultLanguage = LanguageCode::EN;
    std::vector<KeyedTexts::Item> Items;

    static void Describe(Description<Asset>& asset) {
        asset.Fields<&Asset::languages, &Asset::DefaultLanguage, &Asset::Items>();
    }
};

const RegisterTable<Asset> registerAsset("Localization");

/// The table and what became of it since.
struct State {
    std::vector<LanguageCode> languages;
    KeyedTexts texts;
    LanguageCode current;
};

int IndexIn(const std::vector<LanguageCode>& languages, LanguageCode language) {
    const auto found = std::ranges::find(languages, language);
    return found == languages.end() ? -1 : int(found - languages.begin());
}

LanguageCode FirstLanguage(const Asset& asset) {
    const auto supported = [&](LanguageCode language) {
        return IndexIn(asset.languages, language) >= 0 ? language : asset.DefaultLanguage;
    };
    const LanguageCode system = Device::Language() == "ar" ? LanguageCode::AR : LanguageCode::EN;
    return supported(LanguageCode(Preferences::Get("CurrentLanguage", int(supported(system)))));
}

State& Now() {
    static State state;
    static int version = -1;
    if (std::exchange(version, Content::Version()) != Content::Version()) {
        const Asset& asset = Table<Asset>("Localization");
        state = {asset.languages, {}, FirstLanguage(asset)};
        state.texts.Items = asset.Items;
    }
    return state;
}

} // namespace

const std::vector<LanguageCode>& Localization::Languages() { return Now().languages; }
const std::vector<KeyedTexts::Item>& Localization::Items() { return Now().texts.Items; }

LanguageCode Localization::DefaultLanguage() { return Table<Asset>("Localization").DefaultLanguage; }
LanguageCode Localization::CurrentLanguage() { return Now().current; }

void Localization::SetCurrentLanguage(LanguageCode language) {
    if (language == Now().current) return;
    Preferences::Set("CurrentLanguage", int(language));
    OnPreLanguageChanged.Raise(language);
    Now().current = language;
    OnLanguageChanged.Raise();
}

int Localization::CurrentLanguageIndex() { return IndexIn(Languages(), CurrentLanguage()); }

void Localization::SetCurrentLanguageIndex(int index) {
    if (index >= 0 && index < int(Languages().size())) SetCurrentLanguage(Languages()[std::size_t(index)]);
}

std::string Localization::GetString(std::string_view key, std::string_view description, LanguageCode language,
                                    bool addIfNotExists) {
    const int index = IndexIn(Languages(), language);
    if (index < 0) return {};
    return Now().texts.Get(key, description, index, int(Languages().size()), addIfNotExists,
                           " - localization item is missing.");
}

std::string Localization::GetKeyFromArabic(std::string_view arabicText) {
    const int arabic = IndexIn(Languages(), LanguageCode::AR);
    for (const KeyedTexts::Item& item : Items())
        if (arabic >= 0 && arabic < int(item.Strings.size()) && item.Strings[std::size_t(arabic)] == arabicText)
            return item.Key;
    return {};
}

bool Localization::PutString(std::string_view key, const std::vector<std::string>& values,
                             std::string_view description) {
    return Now().texts.Put(key, values, description);
}

} // namespace framework
