#pragma once

#include "game/cars/CarStream.h"

/// How a car moves at one moment.
struct CarMotion {
    Vector3 position = {}, velocity = {};
    Quaternion rotation = {};
    Vector3 spin = {}; // radians per second
};

/// Leads the copy of another player's car. What its owner tells is old when it comes, so the copy is where he must be
/// by now. It gets there by its velocity alone: its wheels turn, smoke and leave marks as his do, and no correction is
/// seen.
class CarCorrection {
public:
    static constexpr float LongestGuess = 0.5f; // seconds without news after which the car is taken to stand
    static constexpr float Silence = 2;         // seconds after which its driver has let go of everything
    static constexpr float Lost = 5;            // metres from its place at which a copy is put there

    /// Packages may overtake each other; an older one is nothing new. True when the owner was put somewhere else.
    bool Hear(const CarPackage& package);

    bool HasHeard() const { return latest.has_value(); }
    double Age(double roomTime) const { return roomTime - latest->time; }

    /// Where the owner's car is at that time, as far as can be known.
    CarMotion At(double roomTime) const;

    /// How a copy has to move in the next physics step to get there. Whoever pushes it may do so: then it is drawn back
    /// gently.
    static CarMotion Lead(const CarMotion& copy, const CarMotion& real, bool isPushed);

private:
    std::optional<CarPackage> latest;
    Vector3 acceleration, turning; // on the way there, in m/s² and radians/s²
};

/// The rooms' clock for what moves with game time. Frames come when they can, and cars must not stumble with them.
class SteadyRoomTime {
public:
    void Follow(double roomTime, double gameTime); // in each frame
    double At(double gameTime) const { return gameTime + ahead; }

private:
    double ahead = 0; // seconds
};
