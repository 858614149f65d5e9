#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// Player data written out as one text: "playerName.type.1=value=Sam-key-xp.type.2=value=120".

inline constexpr std::string_view typedKeysSeperator = "-key-", keyTypeSeperator = ".type.",
                                  keyValueSeperator = "=value=";

enum class DataType { Unknow, StringType, IntType, FloatType, TextureType }; // stored by number

/// A picture is kept as a text, too.
using StoredValue = std::variant<std::string, int, float>;

struct KeyType {
    std::string key;
    DataType type = DataType::Unknow;
};

std::string ToText(const KeyType& key);                    // "xp.type.2"
std::optional<KeyType> ReadKeyType(std::string_view text); // none when it isn't of that form

std::string ToText(const StoredValue& value);
std::optional<StoredValue> ReadStoredValue(DataType type, std::string_view text); // none for what is no such number

/// Everything before the first mistake, and what that is.
struct TypedItems {
    struct Item {
        KeyType key;
        std::string_view value; // within the text that was read
    };
    std::vector<Item> items;
    std::string error;
};
TypedItems ReadTypedItems(std::string_view data);
