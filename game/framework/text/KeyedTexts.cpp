/*
 * Looks up texts by key in a table that grows while it is used. Get and Put both go through Find,
 * which first indexes the items added since the last search. Get answers with the key itself when
 * it has nothing better, and the static checks at the end decide which keys are refused or are not
 * worth adding.
 */
#include "game/framework/text/KeyedTexts.h"

#include "game/core/text/TextTools.h"
#include "platform/base/Words.h"

#include <charconv>

namespace framework {

void KeyedTexts::Describe(::Description<KeyedTexts>& texts) { texts.Fields<&KeyedTexts::Items>(); }

void KeyedTexts::Item::Describe(::Description<Item>& item) {
    item.Fields<&Item::Key, &Item::Strings, &Item::Description>();
}

// A single text is trivially like itself, hence the check for more than one. Keys with '<' are
// exempt, whatever their texts are.
bool KeyedTexts::Item::NeedCleanup() const {
    if (Key.find('<') != Key.npos) return false;
    const bool areAlike = std::ranges::all_of(Strings, [&](const std::string& text) { return text == Strings[0]; });
    return (Strings.size() > 1 && areAlike) || UTILES::IsArabic(Key);
}

// `places` holds positions, not pointers, because Items may move as it grows. They stay right only
// while items are appended: removing, reordering or renaming indexed ones would make them stale.
// Of duplicate keys the first one counts. The returned pointer lasts until Items grows again.
KeyedTexts::Item* KeyedTexts::Find(std::string_view key) {
    for (; known < Items.size(); ++known) places.try_emplace(Items[known].Key, known);
    const auto place = places.find(key);
    return place == places.end() ? nullptr : &Items[place->second];
}

std::string KeyedTexts::Get(std::string_view key, std::string_view description, int version, int versions,
                            bool addIfNotExists, std::string_view missing) {
    if (Trimmed(key).empty()) return Debug::Log("key is empty"), "";
    if (StrHaveNoContext(key)) return Debug::Log(key, " : key have no context"), "";
    if (const Item* item = Find(key)) {
        const bool isThere = version >= 0 && version < int(item->Strings.size());
        return isThere ? item->Strings[std::size_t(version)] : std::string(key);
    }
    if (!addIfNotExists) return Text(key, missing);
    if (!StrIsNumOrTimeOrDistance(key) && !StrIsCapsName(key))
        Items.push_back(
            {std::string(key), std::vector(std::size_t(versions), std::string(key)), std::string(description)});
    return std::string(key);
}

bool KeyedTexts::Put(std::string_view key, const std::vector<std::string>& values, std::string_view description) {
    Item* const item = Find(key);
    if (!item) {
        Items.push_back({std::string(key), values, std::string(description)});
        return true;
    }
    bool isChanged = false;
    item->Strings.resize(std::max(item->Strings.size(), values.size()));
    for (std::size_t i = 0; i < values.size(); ++i) {
        if (item->Strings[i] == values[i]) continue;
        Debug::LogWarning(key, " - old:", item->Strings[i], " new:", values[i]);
        item->Strings[i] = values[i];
        isChanged = true;
    }
    return isChanged;
}

// ---- What a text is ----

bool KeyedTexts::StrHaveNoContext(std::string_view text) {
    return text.find_first_not_of("\"',._-+ \t\r\n") == text.npos;
}

// Longer units go before the shorter ones they contain, or "MINS" would lose its M and leave
// "INS". "10:30 pm" becomes "1030" and passes. The plus is cut because from_chars doesn't accept
// one, and a number too large for a double still counts.
bool KeyedTexts::StrIsNumOrTimeOrDistance(std::string_view text) {
    std::string rest = Upper(text);
    for (const std::string_view unit :
         {"KM", "CM", "MINS", "MIN", "PM", "METERS", "METER", "AM", "M", "H", ":", "\\", "/", "-", " ", ","})
        rest = Replaced(rest, unit, "");
    if (rest.starts_with('+')) rest.erase(0, 1);
    if (rest.find_first_of("0123456789") == rest.npos) return false; // "INF" is a word
    double number = 0;
    const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), number);
    return end == rest.data() + rest.size() && error != std::errc::invalid_argument;
}

// "BMW i8" has 3 capitals against 1 small letter and passes; "Ok" has 1 against 1 and fails. A
// text without Latin letters passes as 0 against 0.
bool KeyedTexts::StrIsCapsName(std::string_view text) {
    const auto capitals = std::ranges::count_if(text, [](char letter) { return letter >= 'A' && letter <= 'Z'; });
    const auto small = std::ranges::count_if(text, [](char letter) { return letter >= 'a' && letter <= 'z'; });
    return capitals >= 2 * small;
}

} // namespace framework
