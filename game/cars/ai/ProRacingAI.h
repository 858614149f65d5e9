#pragma once

#include "game/cars/ai/RacingLine.h"

/// How a driver differs from others; 1 is usual.
struct DriverTraits {
    float speed = 1;          // what he asks of his tyres in bends
    float topSpeed = 100;     // m/s, on a racing line
    float aggressiveness = 1; // how late he brakes
    float anticipation = 1;   // how far he looks ahead
    float steeringSensibility = 1;
    float trackLimitsSteering = 1, trackLimitsBraking = 1; // how he comes back from the road's edges
    float mistakes = 0;                                    // that he makes in a minute: he brakes too late
    float rizidThreshold = 20;                             // degrees of slip from which he counter-steers
    float rizidCounterSteering = 1;

    /// How far he turns the wheel to get to something so many degrees aside: -1 (left) to 1.
    float Steer(float aside) const;

    static void Describe(Description<DriverTraits>& traits);
};

/// Drives along a racing line: each step it looks ahead, and answers what to do with the pedals and the wheel.
class ProRacingAI {
public:
    struct InputParameters {
        float throttle = 0, brake = 0, steering = 0, handBreak = 0;

        void HoldSpeed(float now, float wanted); // m/s, by both pedals
    };

    Ref<RacingLine> line;
    LineProgress progress;
    float aside = 0;            // metres to the right of the line that he keeps
    float speedLimit = 1000;    // m/s
    float effort = 1;           // share of his usual speed
    std::optional<float> slide; // degrees that the car's nose should point into the bend; none where it just drives

    void SetRacingLine(RacingLine* racingLine, const Vector3& car);
    InputParameters GetInput(const DriverTraits& traits, const Pose& car, const Vector3& velocity,
                             float turning = 0); // degrees a second
    bool HasArrived() const;                     // at the end of a line that isn't closed

    Vector3 Ahead() const; // a place on the line a little farther on

    /// He is beyond a wall, or has faced the wrong way for too long.
    bool IsLost(const Vector3& car) const;

    /// Where a car that was caught or is lost goes on.
    Pose Respawn() const;

private:
    float Daring(const DriverTraits& traits);
    void Slide(InputParameters& input, const Pose& car, const Vector3& velocity, float turning) const;
    void KeepOnRoad(InputParameters& input, const DriverTraits& traits, const Vector3& car, float speed) const;

    float carelessFor = 0, wrongWayFor = 0; // seconds
};
