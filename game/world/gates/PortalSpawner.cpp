#include "game/world/gates/PortalSpawner.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/cars/input/XInput.h"
#include "game/core/Playing.h"
#include "game/session/GameSession.h"
#include "game/session/abilities/GateAbility.h"
#include "game/session/actions/CarActions.h"
#include "game/world/cones/ConeLocator.h"
#include "game/world/gates/Portals.h"
#include "platform/base/Random.h"
#include "platform/physics/AllGround.h"
#include "platform/physics/Collider.h"
#include "platform/physics/Gravity.h"
#include "platform/physics/Physics.h"
#include "platform/render/Camera.h"
#include "platform/render/MeshRenderer.h"

#include <bit>

static const Register<PortalSupport> registerPortalSupport;
static const Register<PortalEnter> registerPortalEnter;
static const Register<PortalExit> registerPortalExit;
static const Register<PortalSpawner> registerPortalSpawner;

static LayerMask Walls() { return MaskOf("wall", "Buildings"); }
static LayerMask Solid() { // also the edge of where one can drive
    return Walls() | MaskOf("Default", "Ignore Collision Sparks");
}

static bool LiesIn(const RayHit& hit, LayerMask layers) { return layers.Has(hit.collider->object.layer); }

// ---- Where they stand ----

/// Below a point, with nothing above it: neither in a house nor under a tree.
static std::optional<PortalSpawner::Place> OpenGround(const Vector3& above, float dist) {
    constexpr float clearance = 1, sky = 40, same = 0.5f, flat = 0.7f; // metres; y of what is up on the ground
    const Vector3 up = Gravity::UpAt(above);
    const auto ground = Physics::SphereCast(above, clearance, -up, dist, {.layers = AllGround()});
    if (!ground || Dot(ground->normal, up) < flat) return std::nullopt;
    const auto top = Physics::SphereCast(ground->point + up * sky, clearance, -up, 2 * sky,
                                         {.layers = AllGround() | Walls() | MaskOf("Default")});
    if (!top || std::abs(Dot(top->point - ground->point, up)) > same) return std::nullopt;
    return PortalSpawner::Place{ground->point, ground->normal, {}};
}

std::optional<PortalSpawner::Place> PortalSpawner::GetValidPointFrom(const Vector3& pos, const Vector3& dir, float dist,
                                                                     bool includeWall) {
    constexpr float clearance = 1; // metres
    auto ahead = Physics::SphereCast(pos, clearance, dir, dist, {.layers = AllGround() | Solid()});
    const auto beside = Physics::Raycast(pos, dir, ahead ? ahead->distance : dist, {.layers = Solid()});
    if (beside) ahead = beside; // a sphere doesn't feel the wall that it touches from the start
    if (!ahead) return OpenGround(pos + dir * dist, dist);
    if (LiesIn(*ahead, AllGround())) return Place{ahead->point, ahead->normal, {}};
    if (!includeWall || !LiesIn(*ahead, Walls())) return std::nullopt;
    const auto foot = Physics::SphereCast(ahead->point + ahead->normal * clearance, clearance / 2, -Gravity::UpAt(pos),
                                          dist, {.layers = AllGround() | Solid()});
    if (!foot || !LiesIn(*foot, AllGround())) return std::nullopt; // a plinth
    return Place{foot->point, foot->normal, ahead->normal};
}

/// One of the level's own stands there, which would send on whoever comes out.
static bool IsGateNear(const Vector3& place) {
    constexpr float near = 35; // metres
    const auto isNear = [&](const auto* gate) { return Distance(gate->object.Position(), place) < near; };
    return std::ranges::any_of(Object::FindAll<PortalMirror>(), isNear) ||
           std::ranges::any_of(Object::FindAll<Portal>(), isNear);
}

/// Where cones may stand, too. The farther, the better.
static PortalSpawner::Place FarFrom(const Vector3& place) {
    constexpr int draws = 12;
    const auto worth = [&](const Vector3& other) { return IsGateNear(other) ? 0 : Distance(other, place); };
    ConeLocator::Place best = ConeLocator::NextCone();
    for (int drawn = 1; drawn < draws; ++drawn) {
        const ConeLocator::Place other = ConeLocator::NextCone();
        if (worth(other.point) > worth(best.point)) best = other;
    }
    return {best.point, best.up, {}};
}

/// Before the car; where there is no room, nearer, to a side or behind it; and at last somewhere else.
static PortalSpawner::Place Before(const Pose& car) {
    constexpr float nearest = 8; // metres: he sees it before he is in it
    const Vector3 above = car.position + Gravity::UpAt(car.position) * 2;
    for (const float turn : {0, 20, -20, 40, -40, 90, -90, 180}) {
        const Vector3 ahead = car.rotation * Quaternion::Euler({0, turn, 0}) * Vector3::Forward;
        for (const float way : {40, 30, 20, 12}) {
            const auto place = PortalSpawner::GetValidPointFrom(above, ahead, way, true);
            if (place && Distance(place->point, car.position) > nearest) return *place;
        }
    }
    return FarFrom(car.position);
}

/// Straight on behind the entrance, over a fountain or trees if need be; else to a side; else somewhere else.
static PortalSpawner::Place Behind(const Pose& entrance) {
    constexpr float nearest = 30; // metres: up a slope one sees no farther
    for (const float turn : {0, 25, -25, 50, -50, 75, -75}) {
        const Vector3 way = entrance.rotation * Quaternion::Euler({0, turn, 0}) * Vector3::Forward;
        for (const float height : {3, 8}) {
            const Vector3 start = entrance.position + Gravity::UpAt(entrance.position) * height;
            const auto place = PortalSpawner::GetValidPointFrom(start, way, 70, false);
            if (place && Distance(place->point, entrance.position) > nearest && !IsGateNear(place->point))
                return *place;
        }
    }
    return FarFrom(entrance.position);
}

/// The way nearest to `forward` on which nothing stands before the car, or else the one with most room.
static Quaternion FreeWay(const PortalSpawner::Place& place, const Vector3& forward) {
    constexpr float room = 35, eyes = 1.5f; // metres
    const Quaternion straight = Quaternion::Look(Horizontal(forward, place.groundVector), place.groundVector);
    const Vector3 eye = place.point + place.groundVector * eyes;
    Quaternion widest = straight;
    float most = 0;
    for (const float turn : {0, 45, -45, 90, -90, 135, -135, 180}) {
        const Quaternion way = straight * Quaternion::Euler({0, turn, 0});
        const auto end = Physics::SphereCast(eye, 1, way * Vector3::Forward, room, {.layers = Solid()});
        if (!end) return way;
        if (end->distance > most) widest = way, most = end->distance;
    }
    return widest;
}

/// While a pair is open, the way to the cone leads through it.
static void LookWhereToGo() {
    GameSession* const game = GameSession::instance.Get();
    if (game && game->nextCone) game->UpdateLookAtTarget();
}

void PortalSpawner::InsertPortal(const GameSession& session, int carId, float time) {
    constexpr float upright = 0.1f, off = 0.5f; // of a wall: y of its normal, metres from it to the gate
    const std::optional<LoggedCar> car = LoggedCarAt(session, carId, time);
    if (!car || portalEnterScript) return;
    const Random::Aside replaysThrowTheSame;
    Random::Seed(std::bit_cast<std::uint32_t>(time));

    const Vector3 forward = car->place.rotation * Vector3::Forward;
    Place place = Before(car->place);
    const bool onWall = place.wallVector != Vector3() && std::abs(place.wallVector.y) < upright;
    const Vector3 into = onWall ? -place.wallVector : forward;
    if (onWall) place.point += place.wallVector * off;
    const Pose entrance(place.point, Quaternion::Look(Horizontal(into, place.groundVector), place.groundVector));
    const Place farther = Behind(entrance);

    portalExitScript =
        Object::Spawn("PortalExit", Pose(farther.point, FreeWay(farther, into)), &object)->Get<PortalExit>();
    portalEnterScript = Object::Spawn("PortalEnter", entrance, &object)->Get<PortalEnter>();
    const NetworkRigidbody* const driver = CarOf(session, carId);
    if (driver && !onWall) portalEnterScript->target = &driver->object;
    LookWhereToGo();
}

void PortalSpawner::DeletePortal() {
    if (portalEnterScript) portalEnterScript->object.Destroy();
    if (portalExitScript) portalExitScript->object.Destroy();
    portalEnterScript = nullptr;
    portalExitScript = nullptr;
    LookWhereToGo();
}

void PortalSpawner::OnCreate() {
    instance = this;
    Playing::begins.Listen(*this, &PortalSpawner::DeletePortal);
}

void PortalSpawner::OnFrame() {
    const bool isHis = portalExitScript && !Playing::Now().IsReplay;
    if (isHis && XInput::AreTheCars() && Input::WentUp(Key::Delete)) DeletePortal();
}

void PortalSpawner::OnTriggerEnter(Collider& other) {
    const Playing& game = Playing::Now();
    const NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    if (game.isFreeMode && !game.IsReplay && car && car == game.rigidPlayer.Get())
        Object::FindFirst<GateAbility>()->TogglePortal();
}

// ---- The entrance ----

void PortalEnter::Describe(Description<PortalEnter>& gate) { gate.Fields<&PortalEnter::meshRenderer>(); }

void PortalEnter::OnStart() {
    if (const PortalExit* const exit = PortalSpawner::instance->portalExitScript.Get())
        ShowView(*meshRenderer, *exit->cam);
}

void PortalEnter::OnFrame() {
    constexpr float nearest = 3; // metres: who is already in it doesn't turn it
    const PortalExit* const exit = PortalSpawner::instance->portalExitScript.Get();
    if (exit) exit->cam->SetEnabled(IsViewDue(*meshRenderer));
    if (!target) return;
    const Vector3 way = Horizontal(object.Position() - target->Position(), object.Up());
    if (way.Length() < nearest) return;
    const bool mayJump = Playing::Now().IsReplay; // also while it rests
    const float share = mayJump ? 1 : std::min(10 * Time::Delta(), 1.0f);
    object.SetRotation(Slerp(object.Rotation(), Quaternion::Look(way, object.Up()), share));
}

void PortalEnter::OnTriggerEnter(Collider& other) {
    NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    PortalExit* const exit = PortalSpawner::instance->portalExitScript.Get();
    if (Playing::Now().IsReplay || !exit || !car || car != Playing::Now().rigidPlayer.Get()) return;
    exit->Teleport(*car);
    PortalSpawner::instance->DeletePortal();
}

// ---- The exit ----

void PortalExit::Describe(Description<PortalExit>& gate) { gate.Fields<&PortalExit::cam, &PortalExit::distance>(); }

void PortalExit::Teleport(NetworkRigidbody& car) { SendOn(car, object.WorldPose()); }

/// Right by his car it would only be in the driver's view.
void PortalExit::HideNear(const Object* car) const {
    constexpr float near = 13; // metres; his eye is behind the car
    object.FindChild("Gate")->SetActive(!car || Distance(car->Position(), object.Position()) > near);
}

void PortalExit::OnFrame() {
    constexpr float room = 4, sky = 8; // metres before a wall, and above the cone
    const Object* const cone = Playing::Now().nextCone.Get();
    const PortalEnter* const entrance = PortalSpawner::instance->portalEnterScript.Get();
    if (!cone || !entrance) return;
    const Quaternion here = Gravity::UprightAt(entrance->object.Position()),
                     there = Gravity::UprightAt(cone->Position());
    const Vector3 up = there * Vector3::Up, way = there * here.Inverse() * entrance->object.Forward();
    const Vector3 back = -Horizontal(way, up).Normalized();
    const Vector3 middle = cone->Position() + up * 1.3f; // low enough for a kerbside barrier
    const auto wall = Physics::SphereCast(middle, 1, back, distance, {.layers = Solid()});
    const float metres = wall ? std::max(wall->distance - room, 0.0f) : distance;
    const auto ground = Physics::Raycast(middle + back * metres + up * sky, -up, 3 * sky, {.layers = AllGround()});
    if (ground)
        object.SetWorldPose({ground->point, Quaternion::Look(Horizontal(-back, ground->normal), ground->normal)});
    HideNear(Playing::Now().playerCar.Get());
}
