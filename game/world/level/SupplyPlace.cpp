/*
 * Keeps a list of the level's supply places, which enter and leave it by themselves, and drops a
 * crate below each. A crate finds its place again through At, by position alone.
 */
#include "game/world/level/SupplyPlace.h"

#include "game/world/level/SupplyCrate.h"
#include "platform/physics/AllGround.h"
#include "platform/physics/Gravity.h"
#include "platform/physics/Physics.h"

static const Register<SupplySpawnPoint> registerSupplySpawnPoint;

void SupplySpawnPoint::Describe(Description<SupplySpawnPoint>& place) {
    place.Fields<&SupplySpawnPoint::item, &SupplySpawnPoint::color, &SupplySpawnPoint::word>();
}

void SupplySpawnPoint::SpawnAll(float time) {
    // Crates left from an earlier call go first, or two would lie at one place.
    TakeBack();
    for (SupplySpawnPoint* const place : all) {
        const auto ground = Physics::Raycast(place->object.Position(), -Vector3::Up, 100, {.layers = AllGround()});
        if (ground) place->created = SupplyCrate::DropAt({ground->point, Gravity::UprightAt(ground->point)}, time);
    }
}

void SupplySpawnPoint::TakeBack() {
    for (SupplySpawnPoint* const place : all)
        if (place->created) place->created->Destroy();
}

const SupplySpawnPoint* SupplySpawnPoint::At(const Vector3& crate, float near) {
    const auto isThere = [&](const SupplySpawnPoint* place) {
        const Vector3 way = place->object.Position() - crate;
        // Height is left out because the place hangs above its crate, up to 100 m.
        return Horizontal(way).Length() < near;
    };
    const auto place = std::ranges::find_if(all, isThere);
    return place == all.end() ? nullptr : *place;
}
