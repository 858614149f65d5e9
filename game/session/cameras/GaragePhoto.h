#pragma once

#include "platform/scene/Only.h"

class DepthSlider;

/// Takes pictures of the car in the garage: a screen that brings the garage's camera nearer and gives it films.
class DirectorGarage : public Component {
public:
    static inline Only<DirectorGarage> instance;

    int steps = 10;                           // of the whole way
    float maxZoomOut = -9.6f, maxZoomIn = -4; // where the camera may stand on its arm, metres
    Ref<DepthSlider> sharpness;

    void ZoomIn() { Zoom(1); }
    void ZoomOut() { Zoom(-1); }

    static void Describe(Description<DirectorGarage>& screen);
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void Zoom(float by);

    float wantedZ = 0; // where the camera is going
};
