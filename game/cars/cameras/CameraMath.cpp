#include "game/cars/cameras/CameraMath.h"

float ShareOfWay(float rate, float seconds) { return 1 - std::exp(-rate * seconds); }

float Spring(float from, float to, float& speed, float smoothTime, float fastest, float seconds) {
    if (seconds <= 0) return from;
    // The exact movement of a critically damped spring. One that is pulled from afar is pulled no harder than gives the
    // highest speed.
    const float rate = 2 / smoothTime, farthest = fastest * smoothTime;
    const float away = std::clamp(from - to, -farthest, farthest);
    const float pull = (speed + rate * away) * seconds, left = std::exp(-rate * seconds);
    speed = (speed - rate * pull) * left;
    const float result = from - away + (away + pull) * left;
    if ((result > to) == (from > to)) return result;
    speed = 0;
    return to;
}

float CalmTurn(float wanted, float& speed, float seconds) {
    constexpr float fastest = 200, gain = 700; // degrees per second, and in each second
    if (seconds <= 0) return 0;
    const float before = wanted * speed > 0 ? std::abs(speed) : 0;
    const float limit = std::min(before + gain * seconds, fastest);
    speed = std::clamp(wanted / seconds, -limit, limit);
    return speed * seconds;
}
