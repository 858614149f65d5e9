#pragma once

#include "platform/scene/Object.h"

class UIBar;
class CameraControl;

/// How a film looks at its car for a while. Places are told from the car, in metres: right, up, ahead.
struct FilmShot {
    float seconds = 3;
    Vector3 eye, end;    // where the camera is first, and last
    Vector3 target;      // what it looks at
    float angle = 50;    // of its view, in degrees
    bool stands = false; // the car passes by

    static void Describe(Description<FilmShot>& shot);
};

/// A short film of the game: the end of a replay, seen from shot to shot. It is a screen over the level in which the
/// replay plays. Who closes it has not seen it.
class Film : public Component {
public:
    std::vector<FilmShot> shots;
    Ref<UIBar> progress;

    bool IsOver() const { return shot >= shots.size(); }

    static constexpr int callOrder = 6; // after everything that moves
    static void Describe(Description<Film>& film);
    void OnStart() override;
    void OnLateFrame() override;

private:
    void Cut();
    float Length() const;

    Ref<CameraControl> rig;
    std::size_t shot = 0;
    float inShot = 0, passed = 0; // seconds
    Pose car;                     // where it was at the last cut
};
