#pragma once

#include "platform/scene/Only.h"

/// Plays a match by its rules. It stands in every level and is switched on only among other players.
class InitializeMultiplayerTimeTrialMode : public Component {
public:
    static inline Only<InitializeMultiplayerTimeTrialMode> instance;

    void Init() {}
    void PreStartMultiplayerMode() {}
    void StartMultiplayerMode() {}
    void StartMultiGame() {}
    void SaveRallyTime(double /*seconds*/) {}
};
