/*
 * Finds places on the ground for cones, inside areas that are marked in the level. Each area adds
 * itself to a sorted list; NextCone draws an area and a random point in it, and casts down to see
 * whether a cone has room there. With the parameter "UseOneLocator" the room's properties name the
 * area instead of chance. Levels without areas fall back on the session's own spawn point.
 */
#include "game/world/cones/ConeLocator.h"

#include "game/multiplayer/RoomKeys.h"
#include "game/session/GameSession.h"
#include "game/world/level/SceneParameters.h"
#include "platform/base/Debug.h"
#include "platform/base/Random.h"
#include "platform/net/Rooms.h"
#include "platform/physics/Collider.h"

static const Register<ConeLocator> registerConeLocator;

static constexpr float aboveGround = 0.075f; // metres, for a cone

static std::string ToText(const Vector3& v) { return Text('(', v.x, ", ", v.y, ", ", v.z, ')'); }

void ConeLocator::Describe(Description<ConeLocator>& area) {
    using C = ConeLocator;
    area.Fields<&C::sortOrder, &C::coneCenter, &C::coneSpawnRadiusX, &C::coneSpawnRadiusZ, &C::rayTestIteration>();
}

void ConeLocator::OnCreate() {
    all.push_back(this);
    // SharedArea picks by position in this list, so the order has to come from sortOrder and not
    // from which area was created first. Equal values do keep the order of creation.
    std::ranges::stable_sort(all, {}, &ConeLocator::sortOrder);
}

ConeLocator::Place ConeLocator::NextCone() {
    const GameSession& session = *GameSession::instance;
    Place place{session.getRandomConePos(), session.coneSpawnPoint.rotation * Vector3::Up};
    if (all.empty()) return place;
    constexpr int draws = 8;
    bool isFound = false; // cars may cover a whole area
    for (int drawn = 0; drawn < draws && !isFound; ++drawn) isFound = GetPointOnMesh(place.point, place.up);
    // After eight failed draws, place.point is the last point tried. A ray that sees nothing but
    // ground then goes through whatever covers it; if even that misses, the cone stays at that
    // point.
    const auto ground =
        isFound ? std::nullopt
                : Physics::Raycast(place.point, -Vector3::Up, Physics::LongestCast, {.layers = MaskOf("ground")});
    if (ground) place = {ground->point, ground->normal};
    place.point += place.up * aboveGround;
    return place;
}

Vector3 ConeLocator::Middle() {
    if (all.empty()) return GameSession::instance->coneSpawnPoint.position;
    if (SceneParameters::ParamExist("UseOneLocator")) return all[std::size_t(SharedArea())]->coneCenter->Position();
    Vector3 sum;
    for (const ConeLocator* const area : all) sum = sum + area->coneCenter->Position();
    return sum * (1 / float(all.size()));
}

/// What a cone would stand on.
static std::optional<RayHit> GroundBelow(const Vector3& point, const Vector3& up) {
    // A sphere also touches what stands beside the point. Callers must check the layer of the hit,
    // since anything but ground means that the place is taken.
    constexpr float clearance = 1; // metres about a cone
    const LayerMask seen = ~MaskOf("carSpawnArea", "Ignore Raycast");
    return Physics::SphereCast(point, clearance, -up, Physics::LongestCast, {.layers = seen});
}

std::optional<ConeLocator::Place> ConeLocator::BetweenAreas() {
    const auto ground = all.empty() ? std::nullopt : GroundBelow(Middle(), Vector3::Up);
    if (!ground || ground->collider->object.layer != Layer::Named("ground")) return std::nullopt;
    return Place{ground->point + ground->normal * aboveGround, ground->normal};
}

bool ConeLocator::GetPointOnMesh(Vector3& point, Vector3& normal) {
    const int area = SceneParameters::ParamExist("UseOneLocator") ? SharedArea() : Random::Below(int(all.size()));
    return all[std::size_t(area)]->getPointOnMesh(point, normal);
}

int ConeLocator::SharedArea() {
    // A negative index counts as 0, and one too large wraps round: 7 among 3 areas gives 1. There
    // must be at least one area, or this divides by zero.
    return std::max(RoomKeys::ConeLocatorIndex.In(Rooms::Client().room.properties), 0) % int(all.size());
}

bool ConeLocator::getPointOnMesh(Vector3& point, Vector3& normal) const {
    // The two markers' local positions give half the size: 30 and 10 make an area of 60 by 20
    // metres around the centre.
    const float x = coneSpawnRadiusX->LocalPosition().x, z = coneSpawnRadiusZ->LocalPosition().z;
    std::optional<RayHit> hit;
    for (int tries = 0; tries < std::max(rayTestIteration, 1); ++tries) {
        point = coneCenter->Position() + Vector3(Random::Between(-x, x), 0, Random::Between(-z, z));
        hit = GroundBelow(point, coneCenter->Up());
        if (!hit || hit->collider->object.layer != Layer::Named("ground")) continue;
        point = hit->point;
        normal = hit->normal;
        return true;
    }
    // NextCone goes on with the point and normal of a failed search, so both must hold usable
    // values here too.
    normal = Vector3::Up;
    Debug::LogError("Point on Mesh not found.");
    Debug::LogError("rayOrigin: ", ToText(point));
    if (!hit) return false;
    Debug::LogError("hit object: ", hit->collider->object.Path());
    Debug::LogError("hit.point: ", ToText(hit->point));
    return false;
}
