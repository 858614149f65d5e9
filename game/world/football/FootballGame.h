#pragma once

#include "platform/scene/Only.h"

/// A football match with cars. There is one exactly in football levels.
class FootballGameController : public Component {
public:
    static inline Only<FootballGameController> Instance;

    Ref<Object> CenterSpawn; // where the ball begins
    int redTeamScore = 0, blueTeamScore = 0;
};
