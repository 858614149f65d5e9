#include "game/world/cones/ConeBeacon.h"

#include "platform/physics/Gravity.h"
#include "platform/render/Camera.h"
#include "platform/render/LightBeam.h"

static const Register<ConeBeacon> registerConeBeacon;

void ConeBeacon::Describe(Description<ConeBeacon>& beacon) {
    using B = ConeBeacon;
    beacon.Fields<&B::color, &B::height, &B::width, &B::radius>();
}

void ConeBeacon::OnStart() { glow = FindTexture("effects/glow"); }

// Light alone would drown in a bright sky, so there is a coloured core in it.
void ConeBeacon::AddTo(DrawList& list) {
    const Camera* const eye = Camera::Main();
    if (!eye || !glow) return;
    AddPillar(list.AddLoose(glow, object.layer), eye->object.Position(), 0.6f);
    LooseBatch& light = list.AddLoose(glow, object.layer, LooseBatch::Kind::Light);
    AddPillar(light, eye->object.Position(), 1);
    const float beat = float(std::fmod(Time::Now(), 1.0));
    AddRing(light, radius, 0.9f);
    AddRing(light, radius * (1 + beat), 0.7f * (1 - beat));
}

/// From far away it is larger, so that it shows above houses; from near by the cone needs it less.
void ConeBeacon::AddPillar(LooseBatch& batch, const Vector3& eye, float share) const {
    constexpr float tip = 1.5f; // of the cone, metres
    const Vector3 up = Gravity::UpAt(object.Position()), foot = object.Position() + up * tip, way = eye - foot;
    const float far = way.Length() / 40, farther = std::max(1.0f, far);
    const float strength = color.a * std::min(0.3f + 0.7f * far, 1.0f);
    const float broad = width * farther * share;
    const BeamStop stops[] = {{0, broad, 0}, {0.08f, broad, 0.9f}, {0.5f, broad, 0.8f}, {1, broad, 0}};
    AddBeam(batch, eye, foot, foot + up * (height * farther), color.WithAlpha(strength), stops);
}

void ConeBeacon::AddRing(LooseBatch& batch, float size, float strength) const {
    constexpr int pieces = 32;
    constexpr float band = 0.35f; // metres from its middle to its edge
    const Vector3 middle = object.Position() + object.Forward() * 0.08f;
    const auto corner = [&](int piece, float edge) {
        const float angle = float(piece) / pieces * 2 * std::numbers::pi_v<float>;
        const Vector3 out = object.Rotation() * Vector3(std::cos(angle), std::sin(angle), 0);
        return LooseBatch::Corner{
            middle + out * (size + band * edge), {edge / 2 + 0.5f, 0.5f}, color.WithAlpha(color.a * strength)};
    };
    for (int i = 0; i < pieces; ++i) batch.AddQuad({corner(i, -1), corner(i, 1), corner(i + 1, 1), corner(i + 1, -1)});
}
