#pragma once

#include "platform/scene/Only.h"

#include <string_view>

class NumbersPlatesPrefabs : public Component {
public:
    static inline Only<NumbersPlatesPrefabs> instance;

    /// Screws the plates of a city on a car.
    void LinkToCar(Object& /*car*/, std::string_view /*cityName*/, std::string_view /*code*/,
                   std::string_view /*number*/) {}
};
