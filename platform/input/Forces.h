#pragma once

#include <array>
#include <memory>
#include <optional>

struct _SDL_Joystick;

/// How a steering wheel pulls at its driver's hands. Forces of different kinds add up; of each kind there is one at a
/// time, and it lasts until it is stopped. The two collisions are short and end by themselves.
class Forces {
public:
    enum Kind {
        Constant, // pulls to one side
        Spring,   // pulls back to the middle
        Damper,   // makes turning heavy
        BumpyRoad,
        DirtRoad,
        SlipperyRoad,
        Airborne,
        FrontalCollision,
        SideCollision,
        KindCount
    };

    struct Force {
        int strength = 0;     // percent of what the wheel can; positive to the right
        int offset = 0;       // of a spring: where its middle lies, -100 (left) to 100
        int saturation = 100; // of a spring: percent that it never exceeds
        int along = 0;        // of a constant pull at a stick: strength towards its driver

        bool operator==(const Force&) const = default;
    };

    void Play(Kind kind, Force force); // more than 100 percent count as 100
    void Stop(Kind kind);
    void StopAll();

    /// Null when the device can't pull.
    static std::unique_ptr<Forces> Open(_SDL_Joystick* joystick);

    bool isStick = false; // can also be pulled forwards and back

    virtual ~Forces() = default;

protected:
    /// Only what changes; no force ends that kind.
    virtual void Send(Kind kind, const std::optional<Force>& force) = 0;

private:
    std::array<std::optional<Force>, KindCount> playing;
};
