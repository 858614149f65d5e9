#pragma once

#include "game/backend/gamedata/GameData.h"
#include "platform/scene/Object.h"

/// Above where another crate lands whenever the player calls for supplies. There is one thing in it, always the same.
class SupplySpawnPoint : public Component {
public:
    GameData::Item item = GameData::Item::Nos;
    Color color;      // of the light that shows where the crate lands
    std::string word; // the key of what stands on it

    static void SpawnAll(float time);
    static void TakeBack(); // those that haven't been taken

    /// The one whose crate lies there, less than so many metres away; null when it is a place like any other.
    static const SupplySpawnPoint* At(const Vector3& crate, float near = 0.5f);

    static void Describe(Description<SupplySpawnPoint>& place);
    void OnCreate() override { all.push_back(this); }
    void OnDestroy() override { std::erase(all, this); }

private:
    static inline std::vector<SupplySpawnPoint*> all;

    Ref<Object> created;
};
