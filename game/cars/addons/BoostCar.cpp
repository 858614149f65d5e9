#include "game/cars/addons/BoostCar.h"

#include "game/cars/physics/CarControl.h"

static const Register<BoostCar> registerBoostCar;

void BoostCar::Describe(Description<BoostCar>& boost) {
    boost.Fields<&BoostCar::factors>();
    boost.Messages<&BoostCar::applyBoost>();
}

void BoostCar::applyBoost(bool on) {
    CarControl* const car = object.Get<CarControl>();
    if (!car || on == !before.empty()) return;
    if (on) {
        for (const auto& [name, factor] : factors) {
            float* const value = car->FindFloat(name);
            if (!value) Debug::LogError("a car can't be boosted by ", name);
            else before[name] = *value, *value *= factor;
        }
    } else {
        for (const auto& [name, value] : before) *car->FindFloat(name) = value;
        before.clear();
    }
}
