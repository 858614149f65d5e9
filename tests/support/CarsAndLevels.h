#pragma once

#include "game/cars/physics/CarControl.h"

#include <string>
#include <vector>

// What the menus offer, in their order. A new car or level is tested as soon as it stands there.
const std::vector<std::string>& AllCars();   // by the template that one drives
const std::vector<std::string>& AllLevels(); // by scene

/// One of the game's cars at the origin, as a game begins it.
CarControl& SpawnCar(const std::string& name);
