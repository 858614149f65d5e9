#pragma once

#include "game/cars/input/WheelInput.h"
#include "platform/input/Input.h"
#include "tests/support/TestWindow.h"

/// What a steering wheel is told to let its driver feel.
struct FeltForces final : Forces {
    void Send(Kind kind, const std::optional<Force>& force) override {
        now[kind] = force ? force->strength : 0;
        ++count;
    }
    std::array<int, KindCount> now{};
    int count = 0;
};

/// A steering wheel that is plugged in, numbered as a Logitech G29 is.
struct VirtualWheel {
    explicit VirtualWheel(std::uint16_t product = 0xc24f, Uint16 type = SDL_JOYSTICK_TYPE_WHEEL) {
        SDL_VirtualJoystickDesc wheel{};
        wheel.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
        wheel.type = type;
        wheel.naxes = 4;
        wheel.nbuttons = 25;
        wheel.nhats = 1;
        wheel.vendor_id = 0x046d;
        wheel.product_id = product;
        wheel.name = "Racing Wheel";
        device = SDL_JoystickAttachVirtualEx(&wheel);
        REQUIRE(device >= 0);
        Frame();
        joystick = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(device));
        REQUIRE(joystick);
        auto recorder = std::make_unique<FeltForces>();
        felt = recorder.get();
        Controller::All().back()->forces = std::move(recorder);
    }
    ~VirtualWheel() {
        if (device >= 0) Unplug();
    }

    void Unplug() {
        SDL_JoystickDetachVirtual(std::exchange(device, -1));
        Frame();
        Frame();
    }

    /// What the window hears takes the way of the program.
    void Frame() {
        for (const InputEvent& event : window.Take()) Input::Handle(event, UICamera::Handle(event));
    }
    void Turn(float share) { Move(0, share); }
    void Accelerate(float share) { Move(2, 1 - 2 * share); }
    void Brake(float share) { Move(3, 1 - 2 * share); }
    void Move(int axis, float value) {
        SDL_JoystickSetVirtualAxis(joystick, axis, Sint16(value * 32767));
        Frame();
    }
    void Press(int button, bool down = true) {
        SDL_JoystickSetVirtualButton(joystick, button, down ? 1 : 0);
        Frame();
    }
    void PressCross(Uint8 direction) {
        for (const Uint8 now : {direction, Uint8(SDL_HAT_CENTERED)}) {
            SDL_JoystickSetVirtualHat(joystick, 0, now);
            Frame();
        }
    }

    TestWindow window;
    int device = -1;
    SDL_Joystick* joystick = nullptr;
    FeltForces* felt = nullptr;
};
