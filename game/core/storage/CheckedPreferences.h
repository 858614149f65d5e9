#pragma once

#include <string>
#include <string_view>

/// Preferences that notice when somebody edits their file: such a value reads as if it had never been written. Beside
/// each value stands a fingerprint made with the secret texts of the table "integrityKeys".
///
/// For what belongs to the machine, whoever plays. What belongs to a player goes to PlayerPrefsWrapper.
class EncryptedPlayerPrefs {
public:
    static void SetInt(std::string_view key, int value);
    static void SetFloat(std::string_view key, float value); // guarded to a thousandth
    static void SetString(std::string_view key, std::string_view value);

    static int GetInt(std::string_view key, int otherwise = 0);
    static float GetFloat(std::string_view key, float otherwise = 0);
    static std::string GetString(std::string_view key, std::string_view otherwise = "");

    static bool HasKey(std::string_view key); // also when its value was tampered with
    static void DeleteKey(std::string_view key);
    static void DeleteAll(); // every preference of the game, also those written without this class
    static void Save();
};
