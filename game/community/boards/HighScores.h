#pragma once

#include "platform/scene/Object.h"

/// Asks for the best times up the dunes, and those of the hill climbs; ends itself when they are known.
class GetDuneHighscore : public Component {
public:
    void OnStart() override { object.Destroy(); }
};

class GetRaceHighscore : public Component {
public:
    void OnStart() override { object.Destroy(); }
};
