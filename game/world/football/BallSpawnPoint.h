#pragma once

#include "platform/scene/Object.h"

class WorldLabel;
struct RoomPlayer;

/// Where a football comes down when a player calls for one, outside of matches. A sign there tells him the key.
class BallSpawnPoint : public Component {
public:
    std::string ballTemplate = "SoccerBall";
    int destroyAfter = -1; // seconds; -1: it stays
    Ref<WorldLabel> sign;

    void Spawn();                         // for all who drive here, one at a time
    void SpawnBall(std::uint32_t called); // on the room's clock

    static void Describe(Description<BallSpawnPoint>& place);
    void OnCreate() override;
    void OnFrame() override;

private:
    void BeginAnew();
    void OnPlayerEntered(RoomPlayer& newcomer);

    Ref<Object> created;
    std::uint32_t since = 0; // on the room's clock
};
