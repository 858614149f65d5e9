#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Small values that last from one run to the next: one value a key, whatever its kind. They can be read back at once
/// and reach the disk every few seconds, beside the game, and when the player leaves it.
///
/// Several games may share the file. Each one writes only what it has changed, and goes on with the values that it
/// knows.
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

    /// Another number whenever a value may have changed. Who needs the same ones in every frame can keep what he has
    /// made of them until then.
    static std::uint64_t Revision();

    static bool Has(std::string_view key);
    static void Remove(std::string_view key);
    static void RemoveAll();

    static void Save();           // now; waits for the disk
    static void SaveNowAndThen(); // for the frame loop
    static bool AreKept();        // false while the disk takes nothing: it is full, or nobody may write there

    /// For what grows in all games together: `work` finds the newest values of the keys that begin like this, and what
    /// it changes is in the file before another game can look.
    static void ChangeNewest(const std::vector<std::string>& beginnings, const std::function<void()>& work);
};
