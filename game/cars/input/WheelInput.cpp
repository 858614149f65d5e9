#include "game/cars/input/WheelInput.h"

#include "game/cars/input/ControllerMap.h"

namespace {

using enum GameOptions::InputType;

std::unique_ptr<WheelInput> current;

/// The device's axis behind each number from 100 on. The cross of buttons has the numbers from 108.
constexpr int AxisOf[] = {0, 1, 4, 5, 6, 2, 3, 7};
constexpr int CrossId = 108;

int AxisBehind(int inputId) {
    const int index = inputId - WheelInput::FirstAnalogue;
    return index >= 0 && index < int(std::size(AxisOf)) ? AxisOf[index] : -1;
}

float Rounded(float value) { return std::nearbyint(value * 1000) / 1000; }

/// Those that can be meant to drive with: some mice and keyboards claim to be joysticks.
std::vector<Controller*> Devices() {
    std::vector<Controller*> found;
    for (const auto& device : Controller::All())
        if (!device->isGamepad && (device->isWheel || device->HasMoved(0))) found.push_back(device.get());
    std::ranges::stable_partition(found, &Controller::isWheel);
    return found;
}

} // namespace

const std::array<int, GameOptions::Count> WheelInput::Defaults = {101, 105, 100, 106, 7,  5, 6,  1,  10, 11,
                                                                  12,  13,  14,  15,  16, 0, -1, 18, -1};

WheelInput::WheelInput(Controller& device) : device(&device), lights(device.productId) { LoadInputSettings(); }

void WheelInput::LoadInputSettings() { inputMap = ControllerMap::Load(device->productId).value_or(Defaults); }

void WheelInput::SetLeds(float currentRPM, float rpmFirstLedTurnsOn, float rpmRedLine) {
    lights.Show((currentRPM - rpmFirstLedTurnsOn) / (rpmRedLine - rpmFirstLedTurnsOn));
}

WheelInput* WheelInput::Instance() {
    if (current && !current->device) current.reset(); // unplugged
    if (current) return current.get();
    const std::vector<Controller*> devices = Devices();
    if (!devices.empty()) current.reset(new WheelInput(*devices.front()));
    return current.get();
}

Forces* WheelInput::GetForces() { return Instance() ? current->device->forces.get() : nullptr; }

std::size_t WheelInput::DeviceCount() { return Devices().size(); }

void WheelInput::NextController() {
    const std::vector<Controller*> devices = Devices();
    if (devices.size() < 2 || !Instance()) return;
    if (Forces* const forces = GetForces()) forces->StopAll();
    const auto now = std::ranges::find(devices, current->device.Get());
    const bool isLast = now == devices.end() || now + 1 == devices.end();
    current.reset(new WheelInput(isLast ? *devices.front() : **(now + 1)));
}

std::string WheelInput::getName(int inputId) {
    static constexpr std::array<std::string_view, AnalogueCount> names = {
        "XAxis", "YAxis", "ZAxis", "XRot", "YRot", "ZRot", "Slider0", "Slider1", "POV0", "POV1", "POV2", "POV3"};
    const int axis = inputId - FirstAnalogue;
    if (axis >= 0 && axis < AnalogueCount) return std::string(names[std::size_t(axis)]);
    return inputId >= 0 && inputId < ButtonCount ? Text("Button", inputId) : "None";
}

float WheelInput::getAnalogue(int inputId) const {
    if (inputId == CrossId) return float(device->Cross());
    const int axis = AxisBehind(inputId);
    return axis < 0 ? 0 : std::round(device->Axis(axis) * (device->Axis(axis) < 0 ? 32768.0f : 32767.0f));
}

bool WheelInput::getButton(int inputId) const {
    return inputId >= 0 && inputId < ButtonCount && device->Button(inputId);
}

float WheelInput::GetSteer() const { return Rounded(getAnalogue(inputMap[Steer]) / 32768); }

float WheelInput::Pedal(GameOptions::InputType type) const {
    const int input = inputMap[type];
    const float rest = type == Throttle && inputMap[Combined] == 1 ? 0.5f : 0;
    if (input < FirstAnalogue) return getButton(input) ? 1 : rest;
    const int axis = AxisBehind(input);
    if (axis < 0 || !device->HasMoved(axis)) return rest;
    const float pressed = (32768 - getAnalogue(input)) / 65536;
    return Rounded(rest == 0 && device->RestsInMiddle(axis) ? std::max(2 * pressed - 1, 0.0f) : pressed);
}

float WheelInput::GetAccelerator() const {
    if (inputMap[Combined] != 1) return Pedal(Brake);
    return std::max(0.5f - Pedal(Throttle), 0.0f) * 2;
}

float WheelInput::GetBrake() const {
    if (inputMap[Combined] != 1) return Pedal(Throttle);
    return std::max(Pedal(Throttle) - 0.5f, 0.0f) * 2;
}

void WheelInput::SetForceCoordinate(float force) const {
    const float pull = float(inputMap[InvertFFB]) * force * float(inputMap[FFBGain]) / 10;
    if (device->forces) device->forces->Play(Forces::Constant, {.strength = int(std::clamp(pull, -100.0f, 100.0f))});
}

bool WheelInput::SaveInputSettings() const { return ControllerMap::Save(device->productId, inputMap); }
