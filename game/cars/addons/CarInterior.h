#pragma once

#include "platform/scene/Only.h"

class CamFixTo;
class LookAtTheTarget;

/// What only the driver sees of his car: fine details, and an arrow to where he has to go.
class CarInterior : public Component {
public:
    std::vector<Ref<Object>> fine, coarse; // what the driver sees, and what everybody else sees instead
    Ref<LookAtTheTarget> coneDir;          // the arrow; hidden while there is nothing to point to

    void ShowInterior(bool show);

    static void Describe(Description<CarInterior>& interior);
    void OnStart() override { ShowInterior(false); }
    void OnFrame() override;

private:
    bool isShown = false;
};

/// Sits on the camera rig and shows the interior of the car through whose driver's eyes one looks.
class InteriorSwitch : public Component {
public:
    static inline Only<InteriorSwitch> instance;

    void EnableHighRes() { isNear = true; } // a free camera may come near, so the interior is shown in any view
    void DisableHighRes() { isNear = false; }

    static void Describe(Description<InteriorSwitch>&) {}
    void OnCreate() override { instance = this; }
    void OnFrame() override;

private:
    bool isNear = false;
    Ref<CarInterior> shown;
};
