/*
 * Maps language numbers to codes and names and back, all from one list in which an entry's place
 * is its number. The list is split once, on first use, and every lookup goes through that table or
 * Find. Names from outside fall back to English, whereas an unknown code in JSON is an error.
 * Inserting, removing or moving an entry would shift the numbers behind it, away from the enum and
 * from what is stored.
 */
#include "game/core/text/Languages.h"

#include "platform/base/Words.h"

namespace {

// In the order of their numbers, each with its name, or with that of the one before. The names are those of folders, so
// their misprints stay.
constexpr std::string_view List =
    "N null|AA Afar|AB Abkhazian|AF Afrikaans|AM Amharic|AR Arabic|AR_SA|AR_EG|AR_DZ|AR_YE|AR_JO|AR_KW|AR_BH|AR_IQ"
    "|AR_MA|AR_LY|AR_OM|AR_SY|AR_LB|AR_AE|AR_QA|AS Assamese|AY Aymara|AZ Azerbaijani|BA Bashkir|BE Byelorussian"
    "|BG Bulgarian|BH Bihari|BI Bislama|BN Bengali|BO Tibetan|BR Breton|CA Catalan|CO Corsican|CS Czech|CY Welch"
    "|DA Danish|DE German|DE_AT|DE_LI|DE_CH|DE_LU|DZ Bhutani|EL Greek|EN English|EN_US|EN_AU|EN_NZ|EN_ZA|EN_CB"
    "|EN_TT|EN_GB|EN_CA|EN_IE|EN_JM|EN_BZ|EO Esperanto|ES Spanish|ES_MX|ES_CR|ES_DO|ES_CO|ES_AR|ES_CL|ES_PY|ES_SV"
    "|ES_NI|ES_GT|ES_PA|ES_VE|ES_PE|ES_EC|ES_UY|ES_BO|ES_HN|ES_PR|ET Estonian|EU Basque|FA Persian|FI Finnish"
    "|FIL Filipino|FJ Fiji|FO Faeroese|FR French|FR_BE|FR_CH|FR_CA|FR_LU|FY Frisian|GA Irish|GD Scots Gaelic"
    "|GL Galician|GN Guarani|GU Gujarati|HA Hausa|HI Hindi|HE Hebrew|HR Croatian|HU Hungarian|HY Armenian"
    "|IA Interlingua|ID Indonesian|IE Interlingue|IK Inupiak|IN former Indonesian|IS Icelandic|IT Italian"
    "|IT_CH Italian (Switzerland)|IU Inuktitut (Eskimo)|IW DEPRECATED: former Hebrew|JA Japanese"
    "|JI DEPRECATED: former Yiddish|JW Javanese|KA Georgian|KK Kazakh|KL Greenlandic|KM Cambodian|KN Kannada"
    "|KO Korean|KS Kashmiri|KU Kurdish|KY Kirghiz|LA Latin|LN Lingala|LO Laothian|LT Lithuanian|LV Latvian, Lettish"
    "|MG Malagasy|MI Maori|MK Macedonian|ML Malayalam|MN Mongolian|MO Moldavian|MR Marathi|MS Malay|MT Maltese"
    "|MY Burmese|NA Nauru|NE Nepali|NL Dutch (Standard)|NL_BE Dutch (Belgium)|NO Norwegian|OC Occitan"
    "|OM (Afan) Oromo|OR Oriya|PA Punjabi|PL Polish|PS Pashto, Pushto|PT Portuguese|PT_BR BRazilian PT|QU Quechua"
    "|RM Rhaeto-Romance|RN Kirundi|RO Romanian|RO_MO Romanian (Republic of Moldova)|RU Russian"
    "|RU_MO Russian (Republic of Moldova)|RW Kinyarwanda|SA Sanskrit|SD Sindhi|SG Sangro|SH Serbo-Croatian"
    "|SI Singhalese|SK Slovak|SL Slovenian|SM Samoan|SN Shona|SO Somali|SQ Albanian|SR Serbian|SS Siswati"
    "|ST Sesotho|SU Sudanese|SV Swedish|SV_FI Swedish (finland)|SW Swahili|TA Tamil|TE Tegulu|TG Tajik|TH Thai"
    "|TI Tigrinya|TK Turkmen|TL Tagalog|TN Setswana|TO Tonga|TR Turkish|TS Tsonga|TT Tatar|TW Twi|UG Uigur"
    "|UK Ukrainian|UR Urdu|UZ Uzbek|VI Vietnamese|VO Volapuk|WO Wolof|XH Xhosa|YI Yiddish|YO Yoruba|ZA Zhuang|ZH"
    "|ZH_TW|ZH_HK unknown|ZH_CN Zhuang|ZH_SG|ZU Zulu";

// Both are views, so they need text that lives as long as the program, as List and literals do.
struct Language {
    std::string_view code, name;
};

const std::vector<Language>& Languages() {
    static const std::vector<Language> languages = [] {
        std::vector<Language> found;
        for (const std::string_view entry : SplitText(List, "|")) {
            const std::size_t blank = entry.find(' ');
            // Split at the first blank, so names may hold blanks but codes may not. "AR_SA" has no
            // blank: the whole entry is its code, and it takes the name "Arabic" from the entry
            // before. The very first entry must therefore have a name, as there is no `back()`
            // yet.
            found.push_back(
                {entry.substr(0, blank), blank == entry.npos ? found.back().name : entry.substr(blank + 1)});
        }
        return found;
    }();
    return languages;
}

Language Find(LanguageCode language) {
    // A negative number becomes a huge one here, so the single comparison below catches it, too.
    const auto number = std::size_t(language);
    return number < Languages().size() ? Languages()[number] : Language{"N", "unknown"};
}

} // namespace

std::string_view NameOf(LanguageCode language) { return Find(language).code; }
std::string_view ToLanguageString(LanguageCode language) { return Find(language).name; }

LanguageCode ToLanguageCode(std::string_view name) {
    // Several entries can share a name, and the first one wins: "Arabic" gives AR, number 5, and
    // not AR_SA, number 6.
    const auto found = std::ranges::find(Languages(), name, &Language::name);
    // "unknown" is what Find answers for numbers outside the list and is also a name in it, so it
    // is kept from passing as a language.
    if (found != Languages().end() && name != "unknown") return LanguageCode(found - Languages().begin());
    Debug::LogError(" not able to find language ", name);
    return LanguageCode::EN;
}

bool IsRightToLeft(LanguageCode language) {
    // The comparison relies on the Arabic entries standing together in the list, from 5 to 20.
    return (language >= LanguageCode::AR && language <= LanguageCode::AR_QA) || language == LanguageCode::UR;
}

// The code must match exactly, in capitals as well. `language` stays as it was when this throws.
void ReadValue(const Json& json, LanguageCode& language, Object*) {
    std::string code;
    ReadValue(json, code, nullptr);
    const auto found = std::ranges::find(Languages(), code, &Language::code);
    if (found == Languages().end()) throw std::runtime_error(Text("there is no language \"", code, '"'));
    language = LanguageCode(found - Languages().begin());
}

// A number outside the list is written as "N" and so comes back as none.
void WriteValue(Json& json, LanguageCode language) { WriteValue(json, std::string(NameOf(language))); }
