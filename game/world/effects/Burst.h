#pragma once

#include "platform/scene/Object.h"

/// Flies apart whenever it is switched on: the objects below it, and particles of its own ParticleSystem. The pieces
/// fall to the ground on which it stands, and shrink away in the end.
class Burst : public Component {
public:
    float speed = 6;   // m/s, outwards
    float rise = 4;    // m/s, upwards besides
    float life = 1.5f; // seconds
    int particles = 0;

    static void Describe(Description<Burst>& burst);
    void OnEnable() override;
    void OnFrame() override;

private:
    struct Piece {
        Ref<Object> object;
        Vector3 velocity, axis;
        float spin = 0; // degrees per second
    };
    void Fly(Piece& piece) const;

    std::vector<Piece> pieces;
    float age = 0;
    Vector3 up;
    float ground = 0; // metres along it
};
