#pragma once

#include "platform/render/Visible.h"

/// Shows from afar where the cone stands: a beam of light above it and a ring that beats on the ground around it.
class ConeBeacon : public Visible {
public:
    Color color;
    float height = 16, width = 1.3f; // of the beam, metres
    float radius = 2.2f;             // of the ring

    static void Describe(Description<ConeBeacon>& beacon);
    void OnStart() override;
    void AddTo(DrawList& list) override;

private:
    void AddPillar(LooseBatch& batch, const Vector3& eye, float share) const; // of the width
    void AddRing(LooseBatch& batch, float size, float strength) const;

    TexturePtr glow;
};
