/*
 * Keeps lines of burning points and draws each as two glowing walls. FireItUp adds points, OnFrame
 * ages them and drops what has burnt out, and AddTo builds the quads from what is left. A flame is
 * known by its place in the list, which shifts when older ones in front vanish, so a caller has to
 * work out the index anew from Flames() each time.
 */
#include "game/world/paths/FlameTrails.h"

static const Register<PlayerPathMeshFlame> registerPlayerPathMeshFlame;

void PlayerPathMeshFlame::Describe(Description<PlayerPathMeshFlame>& trails) {
    using P = PlayerPathMeshFlame;
    trails.Fields<&P::width, &P::height, &P::life>();
}

void PlayerPathMeshFlame::OnStart() { glow = FindTexture("effects/glow"); }

void PlayerPathMeshFlame::FireItUp(int index, const Vector3& position) {
    if (index == int(flames.size())) flames.emplace_back();
    flames[std::size_t(index)].push_back({position, life});
}

/// The oldest points are the first to burn down, and the oldest flames the first to lose all of theirs.
void PlayerPathMeshFlame::OnFrame() {
    for (Flame& flame : flames) {
        for (FlamePart& part : flame) part.life -= Time::Delta();
        std::erase_if(flame, [](const FlamePart& part) { return part.life <= 0; });
    }
    while (!flames.empty() && flames.front().empty()) flames.erase(flames.begin());
}

void PlayerPathMeshFlame::AddTo(DrawList& list) {
    if (flames.empty()) return;
    LooseBatch& batch = list.AddLoose(glow, object.layer, LooseBatch::Kind::Light);
    // Segments need two points, so a flame with a single one stays unseen.
    for (const Flame& flame : flames)
        for (std::size_t i = 0; i + 1 < flame.size(); ++i) AddSegment(batch, flame, i);
}

/// A trough between two points: from the line between them, two walls of fire lean outwards.
void PlayerPathMeshFlame::AddSegment(LooseBatch& batch, const Flame& flame, std::size_t from) const {
    const Color hot(1, 0.52f, 0.12f), cold(1, 0.16f, 0.02f);
    const auto sideAt = [&](std::size_t point) {
        // The direction runs from the point before to the point after; at the ends the point
        // itself stands in for the missing neighbour. Both segments that meet in a point thus get
        // the same edge.
        const Vector3 way =
            flame[std::min(point + 1, flame.size() - 1)].position - flame[point > 0 ? point - 1 : 0].position;
        return Cross(Vector3::Up, way).Normalized();
    };
    const auto edge = [&](std::size_t point, float side) {
        // With half of its life left, a point is half as wide and at most half as high, so the
        // walls sink into the line. The flicker stays between 0.5 and 1, and the point's number
        // shifts it against its neighbours.
        const float left = flame[point].life / life,
                    flickers = 0.75f + 0.25f * std::sin(flame[point].life * 31 + float(point) * 1.9f);
        return flame[point].position + sideAt(point) * (side * width * left) + Vector3::Up * (height * left * flickers);
    };
    for (const float side : {-1.0f, 1.0f})
        batch.AddQuad({{flame[from].position, {0.5f, 0.5f}, hot},
                       {flame[from + 1].position, {0.5f, 0.5f}, hot},
                       {edge(from + 1, side), {0.5f, 0.95f}, cold},
                       {edge(from, side), {0.5f, 0.95f}, cold}});
}
