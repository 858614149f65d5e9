#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct _SDL_GameController;
struct _SDL_Joystick;

/// A gamepad, steering wheel or joystick that is plugged in. What the player does with it also arrives through Input: its
/// buttons as JoystickButton0 to 19, a gamepad's sticks and triggers as "LeftStickX", "LeftStickY", "RightStickX",
/// "RightStickY", "LeftTrigger" and "RightTrigger", and the axes of the others as "JoystickAxis0" and so on.
class Controller {
public:
    /// In the order in which they came. Refers to what is there now: ask in each frame.
    static const std::vector<std::unique_ptr<Controller>>& All();

    std::string name;
    std::uint32_t productId; // of the model, 0 when the device doesn't tell
    bool isGamepad;          // its buttons are where a gamepad's are

    // The device's own numbering, without a dead zone. What it doesn't have reads 0.
    int AxisCount() const;
    float Axis(int index) const; // -1 to 1
    bool Button(int index) const;

    void Rumble(float strong, float weak, float seconds); // both motors from 0 to 1

    static bool HasGamepad();

    // ---- For the window ----
    static void Add(int deviceIndex);
    static void Remove(int id);
    static const Controller* Find(int id);

    ~Controller();

private:
    Controller() = default;

    static inline std::vector<std::unique_ptr<Controller>> all;
    _SDL_GameController* gamepad = nullptr; // null for the others
    _SDL_Joystick* joystick = nullptr;
    int id = 0; // as events name it
};
