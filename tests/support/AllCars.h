#pragma once

/// Everything that can be driven.
constexpr const char* AllCars[] = {"StreetComet", "WindRacer",  "IronStallion", "GrandEmir",
                                   "LandCruiser", "DuneHauler", "LagoonComet"};
