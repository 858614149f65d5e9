#pragma once

#include "game/core/storage/Stored.h"
#include "platform/render/Visible.h"
#include "platform/scene/Only.h"

#include <string_view>

// Of the player's free plate:
inline constexpr Stored<std::string> freePlateCity{"car_areaplate"};
inline constexpr Stored<std::string> plateCountry{"car_CountryCode"};
inline constexpr Stored<int, EncryptedPlayerPrefs> hasChosenPlate{"car_areaplate_setted"}; // himself

/// The plates of one place. They are templates for the two shapes of holders that cars have; tall ones may differ in
/// front and at the back.
struct NPPrefab {
    std::string cityName{};
    std::string TallNP{}, WideNP{}, FrontPlate{}, BackPlate{};
    std::string countryCode{};

    static void Describe(Description<NPPrefab>& set);
};

/// How much of a plate's room its code has. A long one gets some of a short number's, so that one can read it; without
/// a code the number stands in the middle.
float ShareOfCode(std::string_view code, std::string_view number, float usual);

/// All number plates there are. Garages and levels have one of these, and cars get their plates from it. A car's
/// country is that of its plate, and so are the flags of a player who has chosen none.
class NumbersPlatesPrefabs : public Component {
public:
    static inline Only<NumbersPlatesPrefabs> instance;

    std::vector<NPPrefab> NumbersPlates;
    std::string onEach; // a template that hangs on every plate

    /// Screws the plates of a city on a car, or those of the first one when there is no such city. A model from the
    /// shop, see PlateData, serves as well.
    bool LinkToCar(Object& car, std::string_view cityName, std::string_view code, std::string_view number);
    bool LinkToCar(Object& car, const NPPrefab& set, std::string_view code, std::string_view number);
    bool LinkPlayersPlate(Object& car);

    /// The plates of that city, or else the first ones; null when there are none at all.
    const NPPrefab* Find(std::string_view cityName) const;

    /// The first time that the player's country is known he gets its plates. Those that he chose himself stay.
    static void SetDefaultPlate();

    static void Describe(Description<NumbersPlatesPrefabs>& plates);
    void OnCreate() override { instance = this; }
    void OnStart() override { SetDefaultPlate(); }
};

/// The board of a plate, or another picture on a car, that looks along z. What is written on it hangs below.
class PlateBoard : public Component {
public:
    TexturePtr picture;
    Vector2 size{0.52f, 0.11f}; // metres

    static void Describe(Description<PlateBoard>& board);
    void OnCreate() override;
};
