#pragma once

#include <string>
#include <vector>

// What the menus offer, in their order. A new car or level is tested as soon as it stands there.
const std::vector<std::string>& AllCars();   // by the template that one drives
const std::vector<std::string>& AllLevels(); // by scene
