#pragma once

#include "platform/audio/Audio.h"
#include "platform/scene/Object.h"

class WorldLabel;

/// Counts down in the world for friends who race each other: 3, 2, 1, Go! Then it is gone.
class RaceTimer : public Component {
public:
    Ref<WorldLabel> label;
    SoundPtr beep, go;

    static void Describe(Description<RaceTimer>& timer);
    void OnStart() override { StartRoutine(Count()); }

private:
    Routine Count();
};
