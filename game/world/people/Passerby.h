#pragma once

#include "platform/scene/Object.h"

class Animation;
class NetworkRigidbody;
class Walker;

/// Walks to and fro, and leaps out of the way of cars: nobody is ever hit.
class Passerby : public Component {
public:
    std::vector<Vector3> way; // between these places, in the world; empty for who stands
    std::string path;         // a PathTrigger's, in place of his own way
    float speed = 1.3f;       // m/s

    static void Describe(Description<Passerby>& passerby);
    void OnStart() override;
    void OnFrame() override;

private:
    struct Leap {
        Vector3 direction;
        float speed = 0;   // m/s
        float seconds = 0; // still to go
    };
    std::optional<Leap> WayOutOf(const NetworkRigidbody& car) const;
    void LookOut();
    void Fly();
    void Stroll();
    bool Tread(const Vector3& step);
    void FaceTo(const Vector3& direction, float degreesPerSecond);
    void Show(const char* clip);

    Ref<Walker> walker;
    Ref<Animation> anim;
    Leap leap;
    Ref<Object> offender; // the car that he had to flee
    float recovering = 0; // seconds until he goes on
    float stuck = 0;      // seconds
    std::size_t next = 0; // of the places
};
