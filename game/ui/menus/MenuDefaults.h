#pragma once

#include "platform/scene/Object.h"

/// Gives a new player a car that is his and a way to steer it. Belongs into every garage, before what shows his car.
class qumel_mainMenu_init final : public Component {
public:
    std::string firstCar = "LandCruiser";

    void OnUserDataChanged() { OnStart(); } // somebody else plays now

    static void Describe(Description<qumel_mainMenu_init>& defaults);
    void OnStart() override;
};
