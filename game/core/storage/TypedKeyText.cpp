/*
 * Turns typed keys and values into text and back. ReadTypedItems cuts a long text into items, and
 * each item into typed key and value, with ReadKeyType and ReadStoredValue as its checks. It stops
 * at the first item that fails one.
 */
#include "game/core/storage/TypedKeyText.h"

#include "game/core/FloatText.h"
#include "platform/base/Debug.h"
#include "platform/base/Numbers.h"
#include "platform/base/Words.h"

// The type goes out as its number in the enum, so a new order in DataType would change what older
// texts mean.
std::string ToText(const KeyType& key) { return Text(key.key, keyTypeSeperator, static_cast<int>(key.type)); }

std::optional<KeyType> ReadKeyType(std::string_view text) {
    const std::vector<std::string_view> pieces = SplitText(text, keyTypeSeperator);
    // A key that holds ".type." itself makes three pieces and is refused.
    if (pieces.size() != 2) return std::nullopt;
    const std::optional<int> type = ReadNumber<int>(pieces[1]);
    if (!type) return std::nullopt;
    return KeyType{std::string(pieces[0]), static_cast<DataType>(*type)};
}

std::string ToText(const StoredValue& value) {
    if (const int* number = std::get_if<int>(&value)) return Text(*number);
    if (const float* number = std::get_if<float>(&value)) return FloatText(*number);
    return std::get<std::string>(value);
}

std::optional<StoredValue> ReadStoredValue(DataType type, std::string_view text) {
    if (type == DataType::IntType) return ReadNumber<int>(text);
    if (type == DataType::FloatType) return ReadNumber<float>(text);
    return std::string(text);
}

TypedItems ReadTypedItems(std::string_view data) {
    TypedItems read;
    std::vector<std::string_view> texts = SplitText(data, typedKeysSeperator);
    // A separator at the very end is allowed. An empty piece anywhere else has no "=value=" and
    // ends the reading with an error.
    if (texts.back().empty()) texts.pop_back();
    for (const std::string_view text : texts) {
        // The first "=value=" counts, so "a.type.1=value=b=value=c" gives the value "b=value=c".
        const std::size_t middle = text.find(keyValueSeperator);
        if (middle == text.npos) {
            read.error = Text("pair key is not correct : data is ", data);
            return read;
        }
        const std::string_view typedKey = text.substr(0, middle);
        const std::string_view value = text.substr(middle + keyValueSeperator.size());
        const std::optional<KeyType> key = ReadKeyType(typedKey);
        // The number is read only as a check; the item keeps the text, which points into `data`
        // and must not outlive it.
        if (!key || !ReadStoredValue(key->type, value)) {
            read.error = Text(key ? "incorrect value of " : "incorrect typed key ", typedKey);
            return read;
        }
        read.items.push_back({*key, value});
    }
    return read;
}
