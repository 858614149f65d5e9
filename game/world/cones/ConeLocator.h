#pragma once

#include "platform/scene/Object.h"

/// A rectangle above a level's ground where cones may appear.
class ConeLocator : public Component {
public:
    static inline std::vector<ConeLocator*> all; // of the level, by their sortOrder

    int sortOrder = 0;
    Ref<Object> coneCenter;       // above all that may stand in the area
    Ref<Object> coneSpawnRadiusX; // its x, seen from its parent, is half the area's width in the world
    Ref<Object> coneSpawnRadiusZ; // likewise its z
    int rayTestIteration = 100;   // places tried before it gives up

    /// Where a level's next cone stands: in one of its areas, or about its coneSpawnPoint when it has none.
    struct Place {
        Vector3 point, up;
    };
    static Place NextCone();

    /// The first of so many places that has enough room, in metres, or else the one that has most.
    template <class RoomAt>
    static Place WithRoom(float enough, int tries, const RoomAt& roomAt) {
        Place widest = NextCone();
        float room = roomAt(widest);
        for (int i = 1; i < tries && room < enough; ++i) {
            const Place place = NextCone();
            if (const float here = roomAt(place); here > room) widest = place, room = here;
        }
        return widest;
    }
    static Vector3 Middle();                    // of all such places
    static std::optional<Place> BetweenAreas(); // there, unless something stands in the way

    /// Finds a place on open ground in one of the areas, of which there must be one, and which way is up there. When
    /// there is none, the place is in the air, and the answer false.
    static bool GetPointOnMesh(Vector3& point, Vector3& normal);
    bool getPointOnMesh(Vector3& point, Vector3& normal) const;

    /// The one with all cones of this match, in a level with "UseOneLocator"; the next match has another one.
    static int SharedArea();

    static void Describe(Description<ConeLocator>& area);
    void OnCreate() override;
    void OnDestroy() override { std::erase(all, this); }
};
