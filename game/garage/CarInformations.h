#pragma once

#include "platform/scene/Only.h"

#include <string>

/// A car as the garage knows it.
class CarInformations : public Component {
public:
    static inline Ref<Object> garageCar; // the one that stands there

    std::string carModelHIAsset, carModelLOWAsset;
    int IconIndex = 0; // in the sheet of 8 by 16 pictures
    bool isLocked = true;
};

/// All cars of the garage.
class InstantiateCars : public Component {
public:
    static inline Only<InstantiateCars> instance;

    void SelectNewCarAvailable() {}
};
