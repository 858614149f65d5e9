#include "game/cars/addons/BoostCar.h"

#include "game/cars/physics/CarControl.h"

static const Register<BoostCar> registerBoostCar;

void BoostCar::Describe(Description<BoostCar>& boost) {
    boost.Fields<&BoostCar::factors>();
    boost.Messages<&BoostCar::applyBoost>();
}

void BoostCar::OnStart() {
    if (CarControl* const car = object.Get<CarControl>()) car->isTuned.Listen(*this, &BoostCar::Strengthen);
}

void BoostCar::Strengthen(CarTuning& car) {
    if (!isOn) return;
    for (const auto& [name, factor] : factors) {
        if (float* const value = car.Find(name)) *value *= factor;
        else Debug::LogError("a car can't be boosted by ", name);
    }
}
