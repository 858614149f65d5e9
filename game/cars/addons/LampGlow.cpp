#include "game/cars/addons/LampGlow.h"

#include "platform/render/Camera.h"
#include "platform/render/MeshRenderer.h"

static const Register<LampGlow> registerLampGlow;

void LampGlow::Describe(Description<LampGlow>& glow) { glow.Fields<&LampGlow::color, &LampGlow::size>(); }

void LampGlow::OnStart() { picture = FindTexture("effects/glow"); }

void LampGlow::FindLamps() {
    const MeshRenderer* const renderer = object.Get<MeshRenderer>();
    if (!renderer) return;
    unsigned now = 0;
    for (const Model::Part& part : renderer->parts) now += part.mesh->shape;
    if (std::exchange(shape, now) == now) return;
    lamps.clear();
    std::array<Bounds, 4> boxes; // one for each corner of the car
    for (const Model::Part& part : renderer->parts)
        for (const Vector3& point : part.mesh->positions) boxes[(point.x < 0) + 2 * (point.z < 0)].Add(point);
    for (const Bounds& box : boxes) {
        if (box.IsEmpty()) continue;
        Vector3 lens = box.Middle();
        lens.z = lens.z < 0 ? box.low.z : box.high.z; // many lamps reach round the corner
        lamps.push_back(lens);
    }
}

void LampGlow::AddTo(DrawList& list) {
    const Camera* const eye = Camera::Main();
    if (!eye || !picture) return;
    FindLamps();
    BillboardBatch& batch = list.billboards.emplace_back();
    batch.picture = picture;
    batch.shines = true;
    batch.layer = object.layer;
    for (const Vector3& lamp : lamps) {
        const Vector3 place = object.ToWorld(lamp);
        const Vector3 ahead = object.Forward() * (lamp.z < 0 ? -1 : 1); // where it shines
        const float seen = Dot((eye->object.Position() - place).Normalized(), ahead);
        if (seen <= 0) continue;
        const float near = Distance(eye->object.Position(), place) * eye->fieldOfView / 800; // it arises in the eye
        const float shown = size * std::min(near, 1.0f);
        batch.billboards.push_back({place + ahead * 0.05f, shown, 0, 0, color.WithAlpha(color.a * seen)});
    }
}
