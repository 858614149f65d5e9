#pragma once

#include "platform/scene/Object.h"

/// Cabins that hang from a rope and go round with it, up the mountain and down again.
class Cableway : public Component {
public:
    std::string cabin; // a template
    int count = 24;
    float speed = 5;  // m/s
    Ref<Object> rope; // its children are the places that the rope passes, in this order

    static void Describe(Description<Cableway>& way);
    void OnStart() override;
    void OnFrame() override;

private:
    Pose PlaceAt(float way) const; // so many metres along the rope

    std::vector<Vector3> points; // the first one again at the end
    std::vector<float> passed;   // metres of rope before each
    std::vector<Ref<Object>> cabins;
    float travelled = 0;
};
