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
