#pragma once

#include "platform/scene/Object.h"

class WorldLabel;

/// Where a football comes down when the player calls for one, outside of matches. A sign there tells him the key.
class BallSpawnPoint : public Component {
public:
    std::string ballTemplate = "SoccerBall";
    int destroyAfter = -1; // seconds; -1: it stays
    Ref<WorldLabel> sign;

    void Spawn(); // one at a time

    static void Describe(Description<BallSpawnPoint>& place);
    void OnFrame() override;

private:
    Ref<Object> created;
};
