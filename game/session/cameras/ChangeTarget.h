#pragma once

#include "platform/scene/Only.h"

class UILabel;

/// Lets a driver see where the others are: his camera looks at their cars, one after the other, while he drives on.
class ChangeTarget : public Component {
public:
    static inline Only<ChangeTarget> instance;

    Ref<Object> Target; // the car he looks at; none: he sees his way as usual
    Ref<UILabel> targetName;
    Ref<Object> button; // shown when there is anybody

    void TargetNext(); // a message of the button
    void SwitchToNormal();

    static void Describe(Description<ChangeTarget>& change);
    void OnCreate() override { instance = this; }
    void OnFrame() override;

private:
    void LookAt(Object* car);

    int view = 0; // in which he does so; any other is his own again
};
