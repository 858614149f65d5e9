#include "game/program/HeldCarInputs.h"

#include "game/core/Playing.h"

namespace {

struct CarInput {
    std::string_view name;
    void (*write)(CarControl& car, float value);
    float atRest = 0;
};
constexpr CarInput Inputs[] = {
    {"steer", [](CarControl& car, float value) { car.steerInput = value; }},
    {"throttle", [](CarControl& car, float value) { car.motorInput = value; }},
    {"brake", [](CarControl& car, float value) { car.brakeInput = value; }},
    {"handbrake", [](CarControl& car, float value) { car.handbrakeInput = value; }},
    {"gear", [](CarControl& car, float value) { car.gearInput = int(value); }, 1},
};

} // namespace

bool HeldCarInputs::Hold(std::string_view name, std::optional<float> value) {
    const auto input = std::ranges::find(Inputs, name, &CarInput::name);
    if (input == std::end(Inputs)) return false;
    held[std::size_t(input - Inputs)] = value;
    CarControl* const car = object.Get<CarControl>();
    if (!value && car) input->write(*car, input->atRest); // in case nobody else drives
    return true;
}

void HeldCarInputs::Write() {
    CarControl* const car = object.Get<CarControl>();
    for (std::size_t i = 0; car && i < held.size(); ++i)
        if (held[i]) Inputs[i].write(*car, *held[i]);
}

CarControl* PlayersCar() {
    if (CarControl* const car = Playing::Now().carControl.Get()) return car;
    const std::vector<CarControl*> cars = Object::FindAll<CarControl>();
    return cars.empty() ? nullptr : cars.front();
}
