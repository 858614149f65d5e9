/*
 * Looks up texts by key in a table read from the content, and puts together those whose key names
 * several pieces. Texts() holds the table and reads it again when the content's version changes,
 * so no reference into it may be kept across such a change. Get() takes the row of a key and from
 * it the column of the language, which CurrentLanguage() reads from the preferences and keeps
 * until their revision changes. Count() and GetString() build on Get().
 */
#include "game/core/text/Translations.h"

#include "game/core/text/Localization.h"
#include "game/core/text/LocalizeContainer.h"
#include "platform/base/Content.h"
#include "platform/base/Files.h"
#include "platform/base/Words.h"
#include "platform/device/Preferences.h"
#include "platform/ui/UIWidget.h"

#include <algorithm>
#include <set>
#include <unordered_map>

namespace {

using Row = std::array<std::string, Localization::Languages.size()>;

struct TextTable {
    std::unordered_map<std::string, Row> rows;         // by their keys
    std::unordered_map<std::string, std::string> keys; // by what they read in English or Arabic: the last one's
};

/// A part of a key: a text to look up, or one to show as it is.
struct Piece {
    std::string text;
    bool isLiteral = false;
};

/// Rows end with "_n_", their cells with "_,_".
TextTable ReadTexts() {
    const auto file = Content::Has(Content::Kind::Text, "Translations")
                          ? Files::Read(Content::Find(Content::Kind::Text, "Translations"))
                          : std::nullopt;
    // Texts() keeps the empty table until the content's version changes, so this is logged once
    // for a version and not at each lookup.
    if (!file) return Debug::LogError("language asset not found"), TextTable();
    TextTable texts;
    for (const std::string_view line : SplitText(*file, "_n_")) {
        const std::vector<std::string_view> cells = SplitText(line, "_,_");
        const std::string key(Trimmed(Replaced(cells[0], "\\n", "\n")));
        if (cells.size() < 2 || key.empty()) continue;
        const auto [row, isNew] = texts.rows.try_emplace(key);
        // The first row of a key wins. A later one is reported and leaves no trace, not even in
        // the way back from its text to the key.
        if (!isNew) {
            Debug::LogError("Translations for ", key, " already exists");
            continue;
        }
        // Cells beyond the languages are dropped and absent ones stay empty, so a row with English
        // alone reads as nothing in Spanish.
        std::copy_n(cells.begin() + 1, std::min(cells.size() - 1, row->second.size()), row->second.begin());
        for (const std::string& text : {row->second[0], row->second[1]})
            if (!text.empty()) texts.keys[text] = key;
    }
    return texts;
}

const TextTable& Texts() {
    static TextTable texts;
    static int version = -1;
    if (std::exchange(version, Content::Version()) != Content::Version()) texts = ReadTexts();
    return texts;
}

/// Cuts a text at "_x" and "x_", x being the marker's letter: what stands between them is a piece of its own.
std::vector<Piece> Cut(std::string_view text, char letter, bool marksLiterals) {
    const std::string open{'_', letter}, close{letter, '_'};
    std::vector<Piece> pieces;
    const auto add = [&](std::string_view part, bool isLiteral) {
        // Only blanks are trimmed, as a line break between two markers has to survive as a piece
        // of its own for Get().
        part = Trimmed(part, " ");
        if (!part.empty()) pieces.push_back({std::string(part), isLiteral});
    };
    for (std::size_t at; (at = text.find(open)) != text.npos;) {
        add(text.substr(0, at), false);
        text.remove_prefix(at + 2);
        const std::size_t end = text.find(close);
        // The opening marker is already removed, so the search goes on behind it and what follows
        // counts as unmarked text.
        if (end == text.npos) {
            Debug::LogError("can not find ", close);
            continue;
        }
        add(text.substr(0, end), marksLiterals);
        text.remove_prefix(end + 2);
    }
    add(text, false);
    return pieces;
}

// Cuts at "t" first and then each phrase at "s". "_tLevelt_ _s3s_" gives the phrases "Level" and
// "_s3s_", and the second cut makes the literal "3" of the latter.
std::vector<Piece> Parse(std::string_view key) {
    std::vector<Piece> pieces;
    for (const Piece& phrase : Cut(key, 't', false))
        for (Piece& piece : Cut(phrase.text, 's', true)) pieces.push_back(std::move(piece));
    return pieces;
}

std::string_view In(LanguageCode language, const Row& row) {
    const auto& languages = Localization::Languages;
    const auto column = std::size_t(std::ranges::find(languages, language) - languages.begin());
    return column < row.size() ? std::string_view(row[column]) : "";
}

} // namespace

std::string Translations::Get(std::string_view key) { return Get(key, CurrentLanguage()); }

std::string Translations::Get(std::string_view key, LanguageCode language) {
    // The key is tried as it stands before anything is parsed, so a row whose own key contains
    // markers is still found.
    if (const auto row = Texts().rows.find(std::string(key)); row != Texts().rows.end())
        return std::string(In(language, row->second)); // most are a row's
    std::string asked = Replaced(Trimmed(key, " "), "\\n", "\n"), text;
    const std::vector<Piece> pieces = Parse(asked);
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (pieces[i].isLiteral) {
            text += pieces[i].text;
        } else if (pieces[i].text == "\n") {
            text += '\n';
            continue;
        } else {
            const auto row = Texts().rows.find(pieces[i].text);
            // One missing piece gives up the whole text. The key comes back trimmed and with real
            // line breaks, not quite as it was passed.
            if (row == Texts().rows.end()) return asked;
            text += In(language, row->second);
        }
        if (i + 1 < pieces.size()) text += ' ';
    }
    return text;
}

bool Translations::Has(std::string_view key) { return Texts().rows.contains(std::string(key)); }

std::string Translations::Number(std::int64_t number) {
    const bool isSpanish = CurrentLanguage() == LanguageCode::ES;
    std::string digits = std::to_string(number);
    const int first = number < 0 ? 1 : 0, length = int(digits.size());
    if (isSpanish && length - first <= 4) return digits; // which leaves 1234 as it is
    // Works from the right, so that an insertion doesn't shift the places still to come: 1234567
    // gets its first comma at 4 and the next at 1. Stopping at the sign's width keeps -123 from
    // becoming "-,123".
    for (int at = length - 3; at > first; at -= 3) digits.insert(std::size_t(at), isSpanish ? "\u00A0" : ",");
    return digits;
}

static std::size_t FormFor(std::int64_t number, LanguageCode language) {
    if (language != LanguageCode::AR) return number == 1 ? 0 : 1;
    // Arabic goes by the last two digits, but 1 and 2 have their forms only as whole numbers. 103
    // takes the form for 3 to 10, 111 the one for 11 to 99, and 0, 100 and 102 take the last.
    const std::int64_t end = number % 100;
    return number == 1 ? 0 : number == 2 ? 1 : end >= 3 && end <= 10 ? 2 : end >= 11 ? 3 : 4;
}

std::string Translations::Count(std::int64_t number, std::string_view key) {
    const std::string text = Get(key);
    const std::vector<std::string_view> forms = SplitText(text, "|");
    // When a text has fewer forms than the language knows, its last one serves for the rest; a
    // text without "|" serves for every number.
    const std::size_t form = std::min(FormFor(number, CurrentLanguage()), forms.size() - 1);
    return Replaced(forms[form], "{number}", Number(number));
}

std::string Localization::GetString(std::string_view text) {
    if (Translations::Has(text)) return Translations::Get(text); // it is a key itself
    // A text that is no key may still be the English or Arabic wording of a row, and is then shown
    // in the player's language.
    const auto key = Texts().keys.find(std::string(text));
    if (key != Texts().keys.end()) return Translations::Get(key->second);
    static std::set<std::string, std::less<>> untranslated;                          // each is told once
    const auto isSmall = [](char letter) { return letter >= 'a' && letter <= 'z'; }; // numbers and "OK" need none
    if (std::ranges::any_of(text, isSmall) && untranslated.emplace(text).second)
        Debug::Log("there is no translation of \"", text, '"');
    return std::string(text);
}

LanguageCode Translations::CurrentLanguage() {
    static LanguageCode current;
    static std::uint64_t revision = 0;
    if (revision == Preferences::Revision()) return current; // each text asks
    if (!Preferences::Has("Language")) Preferences::Set("Language", int(LanguageCode::EN));
    // Read after the default is stored, so that a revision raised by storing it counts as seen.
    revision = Preferences::Revision();
    const auto chosen = LanguageCode(Preferences::Get("Language", int(LanguageCode::EN)));
    // A stored number that belongs to none of the languages counts as English.
    return current = std::ranges::count(Localization::Languages, chosen) ? chosen : LanguageCode::EN;
}

void Translations::SwitchLanguageTo(LanguageCode language) {
    // A game that begins leaves alone what another one may just be storing.
    if (language != CurrentLanguage()) Preferences::Set("Language", int(language));
    UIArea::rightToLeft = IsRightToLeft(language);
    // Comes last, when the choice and the direction are set, so that texts looked up by a
    // Localizer now are in the new language.
    for (Localizer* localizer : Object::FindAll<Localizer>()) localizer->SwitchLanguage();
}

void ReadValue(const Json& json, TextKey& key, Object*) {
    ReadValue(json, key.key, nullptr);
    // An unknown key is reported but stays in the field; an empty one is allowed and means no
    // text.
    if (!key.key.empty() && !Translations::Has(key.key)) Debug::LogError("there is no text \"", key.key, '"');
}

void WriteValue(Json& json, const TextKey& key) { WriteValue(json, key.key); }
