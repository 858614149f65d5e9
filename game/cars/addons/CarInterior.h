#pragma once

#include "platform/scene/Only.h"

class LookAtTheTarget;

/// What is seen of a car only from within: fine details, and an arrow to where its driver has to go.
class CarInterior : public Component {
public:
    std::vector<Ref<Object>> fine;   // those details
    std::vector<Ref<Object>> coarse; // what the driver doesn't see, such as his own head
    Ref<LookAtTheTarget> coneDir;    // the arrow; hidden while there is nothing to point to

    enum class Eyes { Outside, Near, Driver };
    void ShowInterior(Eyes eyes);
    Eyes SeenBy() const { return seenBy; }
    void AddCoarse(const std::vector<Ref<Object>>& parts); // also while he looks

    static void Describe(Description<CarInterior>& interior);
    void OnStart() override { ShowInterior(Eyes::Outside); }
    void OnFrame() override;

private:
    Eyes seenBy = Eyes::Outside;
};

/// Sits on the camera rig and shows the interior of the car in which one sits.
class InteriorSwitch : public Component {
public:
    static inline Only<InteriorSwitch> instance;

    void EnableHighRes() { isNear = true; } // a free camera may come near, so the interior is shown in any view
    void DisableHighRes() { isNear = false; }
    bool SeesDashboard() const; // from the driver's seat, unless the car is invisible

    static void Describe(Description<InteriorSwitch>&) {}
    void OnCreate() override { instance = this; }
    void OnFrame() override;

private:
    bool isNear = false;
    Ref<CarInterior> shown;
};
