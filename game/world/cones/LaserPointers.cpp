#include "game/world/cones/LaserPointers.h"

#include "game/cars/cameras/CameraMath.h"
#include "game/core/Playing.h"
#include "game/session/Tricks.h"
#include "game/session/hud/TimedObject.h"
#include "game/world/climbs/TimedClimb.h"
#include "platform/physics/Gravity.h"
#include "platform/render/Camera.h"
#include "platform/render/LightBeam.h"

static const Register<LaserPointers> registerLaserPointers;

void LaserPointers::Describe(Description<LaserPointers>& lasers) {
    using L = LaserPointers;
    lasers.Fields<&L::count, &L::distance, &L::height, &L::color, &L::width, &L::turning>();
}

static Object* Goal(const Playing& game) {
    const bool looksAtRoad = game.gameMode == Playing::RaceMode || TimedClimb::IsOn();
    if (!game.nextCone || looksAtRoad) return nullptr; // who roams freely has no cones
    constexpr float applause = 4;                      // seconds
    const bool hasDoneTrick = Tricks::instance->styleGui && Tricks::instance->styleGui->SinceSet() < applause;
    Object* const next = game.StandingCone(); // without one they would only cross the view
    return !game.isWayFree || (next && hasDoneTrick) ? game.playerCar.Get() : next;
}

void LaserPointers::OnFrame() {
    const bool wasDark = !target;
    target = Goal(Playing::Now());
    cone = Playing::Now().StandingCone();
    if (!target) return;
    const Vector3 goal = target->Position() + Gravity::UpAt(target->Position()) * 0.5f;
    aim = wasDark ? goal : Lerp(aim, goal, ShareOfWay(turning, Time::Delta()));
}

void LaserPointers::AddTo(DrawList& list) {
    const Camera* const camera = Camera::Main();
    if (!target || !camera || !glow) return;
    const Vector3 eye = camera->object.Position();
    const float brightness = cone ? 1 : 0.35f; // where they lead nowhere, the place is what one wants to see
    for (int i = 0; i < count; ++i) {
        const Vector3 out = Quaternion::AngleAxis(360 * float(i) / float(count), Vector3::Up) * Vector3::Forward;
        const bool leadsToCone = cone && target != cone;
        const Vector3 above = Gravity::UpAt(aim) * (leadsToCone ? 3 + 3 * float(i) : height);
        AddLaser(list, (leadsToCone ? cone->Position() : eye + out * distance) + above, eye, brightness);
    }
}

void LaserPointers::AddLaser(DrawList& list, const Vector3& from, const Vector3& eye, float brightness) const {
    std::vector<BeamStop> stops;
    constexpr int pieces = 64; // short ones: each is as bright beside the eye as at its ends
    for (int i = 0; i <= pieces; ++i) {
        const float share = float(i) / pieces, away = Distance(eye, Lerp(from, aim, share));
        // Nobody sees where it comes from, and none dazzles who is near; from afar it is no thinner than the eye can
        // see.
        const float strength = brightness * std::min({share * 12, away / 15, 1.0f});
        stops.push_back({share, std::max(width, away / 250), strength});
    }
    for (const LooseBatch::Kind kind : {LooseBatch::Kind::Marking, LooseBatch::Kind::Light})
        AddBeam(list.AddLoose(glow, object.layer, kind), eye, from, aim, color, stops);
}
