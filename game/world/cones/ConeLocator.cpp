#include "game/world/cones/ConeLocator.h"

#include "game/multiplayer/RoomKeys.h"
#include "game/session/GameSession.h"
#include "game/world/level/SceneParameters.h"
#include "platform/base/Debug.h"
#include "platform/base/Random.h"
#include "platform/net/Rooms.h"
#include "platform/physics/Collider.h"

static const Register<ConeLocator> registerConeLocator;

static std::string ToText(const Vector3& v) { return Text('(', v.x, ", ", v.y, ", ", v.z, ')'); }

void ConeLocator::Describe(Description<ConeLocator>& area) {
    using C = ConeLocator;
    area.Fields<&C::sortOrder, &C::coneCenter, &C::coneSpawnRadiusX, &C::coneSpawnRadiusZ, &C::rayTestIteration>();
}

void ConeLocator::OnCreate() {
    all.push_back(this);
    std::ranges::stable_sort(all, {}, &ConeLocator::sortOrder);
}

ConeLocator::Place ConeLocator::NextCone() {
    const GameSession& session = *GameSession::instance;
    Place place{session.getRandomConePos(), session.coneSpawnPoint.rotation * Vector3::Up};
    if (all.empty()) return place;
    constexpr int draws = 8;
    bool isFound = false; // cars may cover a whole area
    for (int drawn = 0; drawn < draws && !isFound; ++drawn) isFound = GetPointOnMesh(place.point, place.up);
    const auto ground =
        isFound ? std::nullopt
                : Physics::Raycast(place.point, -Vector3::Up, Physics::LongestCast, {.layers = MaskOf("ground")});
    if (ground) place = {ground->point, ground->normal};
    place.point += place.up * 0.075f;
    return place;
}

Vector3 ConeLocator::Middle() {
    const bool isOne = SceneParameters::ParamExist("UseOneLocator") && !all.empty();
    return isOne ? all[std::size_t(SharedArea())]->coneCenter->Position()
                 : GameSession::instance->coneSpawnPoint.position;
}

bool ConeLocator::GetPointOnMesh(Vector3& point, Vector3& normal) {
    const int area = SceneParameters::ParamExist("UseOneLocator") ? SharedArea() : Random::Below(int(all.size()));
    return all[std::size_t(area)]->getPointOnMesh(point, normal);
}

int ConeLocator::SharedArea() {
    return std::max(RoomKeys::ConeLocatorIndex.In(Rooms::Client().room.properties), 0) % int(all.size());
}

bool ConeLocator::getPointOnMesh(Vector3& point, Vector3& normal) const {
    constexpr float clearance = 1; // metres about a cone
    const float x = coneSpawnRadiusX->LocalPosition().x, z = coneSpawnRadiusZ->LocalPosition().z;
    const LayerMask seen = ~MaskOf("carSpawnArea", "Ignore Raycast");
    std::optional<RayHit> hit;
    for (int tries = 0; tries < std::max(rayTestIteration, 1); ++tries) {
        point = coneCenter->Position() + Vector3(Random::Between(-x, x), 0, Random::Between(-z, z));
        hit = Physics::SphereCast(point, clearance, -coneCenter->Up(), Physics::LongestCast, {.layers = seen});
        if (!hit || hit->collider->object.layer != Layer::Named("ground")) continue;
        point = hit->point;
        normal = hit->normal;
        return true;
    }
    normal = Vector3::Up;
    Debug::LogError("Point on Mesh not found.");
    Debug::LogError("rayOrigin: ", ToText(point));
    if (!hit) return false;
    Debug::LogError("hit object: ", hit->collider->object.Path());
    Debug::LogError("hit.point: ", ToText(hit->point));
    return false;
}
