/*
 * Merges the parts of the object's mesh into one in world coordinates, then tests points against
 * its triangles from above. OnStart has to run before IsAt can find water; until then the answer
 * is no. The positions are fixed at that moment, so the object mustn't move afterwards.
 */
#include "game/world/level/Puddles.h"

#include "platform/render/MeshRenderer.h"

static const Register<Puddles> registerPuddles;

void Puddles::OnStart() {
    ofLevel = this;
    water = std::make_shared<Mesh>();
    const MeshRenderer* const shown = object.Get<MeshRenderer>();
    if (!shown) throw std::runtime_error("puddles need a mesh");
    for (const Model::Part& part : shown->parts) water->Append(*part.mesh, object.WorldPose(), object.WorldScale());
}

/// Which share of a triangle's three corners a point is made of, as seen from above.
static Vector3 Shares(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& point) {
    const auto area = [](const Vector3& p, const Vector3& q, const Vector3& r) {
        return (q.x - p.x) * (r.z - p.z) - (r.x - p.x) * (q.z - p.z);
    };
    // Dividing by the whole signed area cancels the winding, so a point inside has three positive
    // shares either way round.
    return Vector3(area(point, b, c), area(a, point, c), area(a, b, point)) / area(a, b, c);
}

bool Puddles::IsAt(const Vector3& point) {
    constexpr float deepest = 0.15f, shore = 0.38f; // metres; from the middle of the picture, whose corners are dry
    if (!ofLevel) return false;
    const Mesh& water = *ofLevel->water;
    for (std::size_t i = 0; i < water.indices.size(); i += 3) {
        const auto a = water.indices[i], b = water.indices[i + 1], c = water.indices[i + 2];
        if (std::abs(point.y - water.positions[a].y) > deepest) continue;
        const Vector3 share = Shares(water.positions[a], water.positions[b], water.positions[c], point);
        if (std::min({share.x, share.y, share.z}) < 0) continue;
        const Vector2 spot = water.uvs[a] * share.x + water.uvs[b] * share.y + water.uvs[c] * share.z;
        // Measured in texture coordinates: (0.5, 0.85) is 0.35 from the middle and wet, (0.5, 0.9)
        // is 0.4 away and dry.
        if ((spot - Vector2(0.5f, 0.5f)).Length() < shore) return true;
    }
    return false;
}
