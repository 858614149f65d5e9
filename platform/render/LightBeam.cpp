#include "platform/render/LightBeam.h"

void AddBeam(LooseBatch& batch, const Vector3& eye, const Vector3& from, const Vector3& to, const Color& color,
             std::span<const BeamStop> stops) {
    constexpr float middleRow = 0.5f; // of a round glow is a beam's profile: bright in the middle, soft at the edges
    const auto corner = [&](const BeamStop& stop, float edge) {
        const Vector3 middle = Lerp(from, to, stop.share);
        const Vector3 side = Cross(to - from, eye - middle).Normalized() * (stop.width / 2);
        return LooseBatch::Corner{
            middle + side * edge, {edge / 2 + 0.5f, middleRow}, color.WithAlpha(color.a * stop.strength)};
    };
    for (std::size_t i = 0; i + 1 < stops.size(); ++i)
        batch.AddQuad({corner(stops[i], -1), corner(stops[i], 1), corner(stops[i + 1], 1), corner(stops[i + 1], -1)});
}
