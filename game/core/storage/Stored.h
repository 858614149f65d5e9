#pragma once

#include "game/core/storage/CheckedPreferences.h"
#include "game/core/storage/PlayerPreferences.h"
#include "platform/device/Preferences.h"

#include <type_traits>

/// A value that the game remembers. Its key and its first value stand in one place:
///
///     inline constexpr Stored<std::string> chosenCar{"car_body_model", "LandCruiser"};
///     chosenCar = "WindRacer";
///     const std::string car = chosenCar;
///
/// It belongs to the player. With EncryptedPlayerPrefs or Preferences as Store it belongs to the machine, whoever
/// plays.
template <class T, class Store = PlayerPrefsWrapper>
struct Stored {
    static constexpr bool isText = std::is_same_v<T, std::string>, isSwitch = std::is_same_v<T, bool>;
    using First = std::conditional_t<isText, std::string_view, T>;

    std::string_view key;
    First otherwise{}; // until somebody has set it

    operator T() const {
        if constexpr (isSwitch) return Stored<std::string, Store>{key, otherwise ? "true" : "false"}.Get() == "true";
        else if constexpr (std::is_same_v<Store, Preferences>) return Preferences::Get(key, otherwise);
        else if constexpr (isText) return Store::GetString(key, otherwise);
        else if constexpr (std::is_same_v<T, int>) return Store::GetInt(key, otherwise);
        else return Store::GetFloat(key, otherwise);
    }
    T Get() const { return *this; }                        // where the type must be known
    T Or(First other) const { return Stored{key, other}; } // in place of the first value

    void operator=(const T& value) const {
        if constexpr (isSwitch) Stored<std::string, Store>{key} = value ? "true" : "false";
        else if constexpr (std::is_same_v<Store, Preferences>) Preferences::Set(key, value);
        else if constexpr (isText) Store::SetString(key, value);
        else if constexpr (std::is_same_v<T, int>) Store::SetInt(key, value);
        else Store::SetFloat(key, value);
    }
};
