#pragma once

#include "game/core/ConfigFile.h"
#include "game/core/storage/Stored.h"

// What several features remember together: of the player,
inline constexpr Stored<std::string> playerName{"playerName"}; // that others see; who has none gets one in the garage
inline constexpr Stored<std::string> storedEmail{"playerEmail"};
inline constexpr Stored<std::string> playerGuid{"GUI"}; // 36 signs that no other profile has
inline constexpr Stored<std::string> drivenCar{"car_body_model"};
inline constexpr Stored<std::string> chosenTrack{"gameTrack"}; // its scene
inline constexpr Stored<std::string> controlType{"ControlType"};

// and of the machine, as the servers told it.
inline constexpr Stored<std::string, EncryptedPlayerPrefs> homeCountry{"Country", ConfigFile::defaultFlag};
inline constexpr Stored<std::string, EncryptedPlayerPrefs> hiddenCars{"HideCars"}, newCars{"NewCars"}; // "car1,car10"
