#pragma once

#include "game/cars/physics/CarControl.h"
#include "platform/base/BinaryStream.h"

/// Of a place or a speed that another player tells. What is no number isn't possible, either.
inline bool IsPossible(const Vector3& told) { return told.Length() < 1e5f; }

/// What the driver has switched on, from the lowest bit: flag out, horn, lights, hazard lights, siren, visible.
std::int32_t SwitchesOf(const CarControl& car);
void SetSwitches(CarControl& car, std::int32_t switches);

/// A rotation that was packed, nearly of length 1.
Quaternion Unpacked(std::int32_t rotation);

/// What a car's owner tells the others several times a second, packed into 60 bytes.
struct CarPackage {
    Vector3 position = {}, velocity = {};
    std::int32_t rotation = 0;
    Vector3 angularVelocity = {}; // radians per second
    std::int32_t inputs = 0;      // drive, steering, brake, handbrake: a byte each, the drive in the top one
    std::int32_t flags = 0;       // as SwitchesOf() tells them
    float time = 0;               // on the rooms' clock, seconds
    std::int32_t number = 0;      // counts from 1

    static CarPackage Of(const CarControl& car); // without time and number

    /// Lets a copy of the car be driven as its owner drives it. What was 0 comes back as -0.0039.
    void Drive(CarControl& copy) const;

    Quaternion Rotation() const; // to half a degree

    void Write(BinaryWriter& stream) const;

    /// Nothing when a number isn't one, or no car's: it would break the physics here.
    static std::optional<CarPackage> Read(BinaryReader& stream);
};
