#pragma once

#include "platform/scene/Only.h"

class Camera;
class UITexture;

/// The cones' own camera: it pictures the player's car at each cone that he takes. The last picture stands beside the
/// result of a trial.
class ConeCamSmoothLookAtFromPos : public Component {
public:
    static inline Only<ConeCamSmoothLookAtFromPos> instance;

    float positionZ = -5.5f, positionY = 1.3f; // metres from the car to the camera: along its look, above
    Ref<UITexture> picture;                    // seen when there is one

    void TakePicture(Object& car);

    static constexpr int callOrder = 1; // once the car stands where it is drawn
    static void Describe(Description<ConeCamSmoothLookAtFromPos>& camera);
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnLateFrame() override;

private:
    void Forget();
    void FindPlace();

    Ref<Camera> camera;
    Ref<Object> car;
    int drawnBefore = 0;
};
