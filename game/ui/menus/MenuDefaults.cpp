/*
 * Fills in the settings that a garage relies on, at the start and again when the user's data
 * changes. Values already there are kept, except a tilt control on a device without the sensor.
 */
#include "game/ui/menus/MenuDefaults.h"

#include "game/cars/input/RelayGUIInput.h"
#include "game/core/storage/SharedValues.h"
#include "platform/base/Random.h"
#include "platform/device/TiltSensor.h"

static const Register<qumel_mainMenu_init> registerDefaults;

void qumel_mainMenu_init::Describe(Description<qumel_mainMenu_init>& defaults) {
    defaults.Fields<&qumel_mainMenu_init::firstCar>();
    defaults.Messages<&qumel_mainMenu_init::OnUserDataChanged>();
}

void qumel_mainMenu_init::OnStart() {
    const auto setWhenEmpty = [](std::string_view key, const std::string& value) {
        if (PlayerPrefsWrapper::GetString(key).empty()) PlayerPrefsWrapper::SetString(key, value);
    };
    setWhenEmpty("serverName", Text("server_", Random::Below(100)));
    setWhenEmpty(drivenCar.key, firstCar);
    // This comes after the car is filled in, because the key is built from its name: a new player
    // gets "LandCruiser_locked_status" set to "false".
    PlayerPrefsWrapper::SetString(drivenCar.Get() + "_locked_status", "false");
    const bool tilts = controlType.Get() == "Accelerometer"; // he has another machine, too
    // Clearing the value lets the next line put in the control type that fits this device.
    if (tilts && !TiltSensor::Exists()) controlType = "";
    setWhenEmpty(controlType.key, RelayGUIInput::GetControllerType());
}
