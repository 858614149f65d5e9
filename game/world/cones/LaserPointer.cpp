/*
 * Draws one beam from a fixed point near the cones to what the player should look at. OnStart
 * places the lamp, OnFrame chooses the target and moves the aim towards it, and AddTo draws from
 * the lamp to the aim. A null target means darkness: the aim then stays where it was and nothing
 * is drawn.
 */
#include "game/world/cones/LaserPointer.h"

#include "game/cars/cameras/CameraMath.h"
#include "game/session/GameSession.h"
#include "game/session/hud/TimedObject.h"
#include "game/world/cones/ConeLocator.h"
#include "game/world/cones/LightBeam.h"
#include "game/world/cones/Pickable.h"
#include "platform/render/Camera.h"

static const Register<LaserPointer> registerLaserPointer;

void LaserPointer::Describe(Description<LaserPointer>& laser) {
    using L = LaserPointer;
    laser.Fields<&L::place, &L::color, &L::width, &L::turning>();
}

static Vector3 MiddleOfCones() {
    Vector3 sum;
    for (const ConeLocator* const area : ConeLocator::all) sum += area->coneCenter->Position();
    // Each area weighs the same, whatever its size. Without areas there is nothing to divide by.
    return ConeLocator::all.empty() ? sum : sum / float(ConeLocator::all.size());
}

void LaserPointer::OnStart() {
    glow = FindTexture("effects/glow");
    // This is worked out once, so areas that join ConeLocator::all later don't move the lamp.
    object.SetPosition(MiddleOfCones() + place);
}

/// What the lasers of a level point at.
static Object* Goal(const GameSession& session) {
    constexpr float applause = 4; // seconds
    const bool hasDoneTrick = session.styleGui && session.styleGui->SinceSet() < applause;
    // His own car goes before the cone, both while the way isn't free and for four seconds after a
    // trick.
    if (!session.isWayFree || hasDoneTrick) return session.playerCar.Get();
    const bool stands = session.nextConePickable && session.nextConePickable->IsVisible();
    return stands ? session.nextCone.Get() : nullptr;
}

void LaserPointer::OnFrame() {
    const GameSession* const session = GameSession::instance.Get();
    const bool wasDark = !target;
    target = session ? Goal(*session) : nullptr;
    if (!target) return;
    const Vector3 goal = target->Position() + Vector3::Up * 0.5f;
    // Out of the dark the beam starts right on its goal; otherwise it would sweep in from wherever
    // it pointed last.
    aim = wasDark ? goal : Lerp(aim, goal, ShareOfWay(turning, Time::Delta()));
}

void LaserPointer::AddTo(DrawList& list) {
    const Camera* const eye = Camera::Main();
    if (!target || !eye || !glow) return;
    const Vector3 from = object.Position(), &viewer = eye->object.Position();
    std::vector<BeamStop> stops;
    constexpr int pieces = 12;
    for (int i = 0; i <= pieces; ++i) {
        const float share = float(i) / pieces;
        const float distance = Distance(viewer, Lerp(from, aim, share));
        // It fades in over the first sixth of the way: the stops have strengths 0, 0.5 and then 1.
        const float strength = std::min(share * 6, 1.0f); // nobody sees where it comes from
        // With a width of 0.12 the distance takes over beyond 19.2 metres; at 80 metres the beam
        // is 0.5 wide.
        stops.push_back({share, std::max(width, distance / 160), strength}); // no thinner than the eye can see
    }
    for (const LooseBatch::Kind kind : {LooseBatch::Kind::Marking, LooseBatch::Kind::Light}) {
        LooseBatch& batch = list.loose.emplace_back();
        batch.kind = kind;
        batch.picture = glow;
        batch.layer = object.layer;
        AddBeam(batch, viewer, from, aim, color, stops);
    }
}
