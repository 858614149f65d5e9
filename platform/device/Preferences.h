#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

/// Small values that last from one run to the next: one value a key, whatever its kind. They can be read back at once
/// and reach the disk at Save(), when the player leaves the game, and every few seconds.
class Preferences {
public:
    static void Set(std::string_view key, int value);
    static void Set(std::string_view key, float value);
    static void Set(std::string_view key, std::string_view value);
    static void Set(std::string_view key, const char* value) { Set(key, std::string_view(value)); }
    static void Set(std::string_view key, bool value) = delete; // each key says whether it keeps 0 and 1 or "true"

    /// The value, or `otherwise` when the key is missing or holds another kind.
    static int Get(std::string_view key, int otherwise = 0);
    static float Get(std::string_view key, float otherwise);
    static std::string Get(std::string_view key, std::string_view otherwise);
    static std::string Get(std::string_view key, const char* otherwise) {
        return Get(key, std::string_view(otherwise));
    }

    static bool Has(std::string_view key);
    static void Remove(std::string_view key);
    static void RemoveAll();

    static void Save();
    static void SaveNowAndThen(); // for the frame loop
};
