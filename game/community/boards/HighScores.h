#pragma once

#include "platform/scene/Object.h"

/// Asks once who was fastest up the dunes, keeps it for the boards at their feet, and ends itself.
class GetDuneHighscore : public Component {
public:
    void OnStart() override;
};

/// The same for the hill climbs.
class GetRaceHighscore : public Component {
public:
    void OnStart() override;
};
