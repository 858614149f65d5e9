#pragma once

#include "game/cars/physics/CarControl.h"
#include "platform/audio/AudioSource.h"

/// Sounds the loudspeaker "Horn" as long as the driver honks.
class Horn : public Component {
public:
    static void Describe(Description<Horn>&) {}
    void OnStart() override;
    void OnFrame() override;

private:
    Ref<CarControl> car;
    Ref<AudioSource> horn;
};

/// Switches the child "Siren" on and off as the driver wants.
class PoliceSiren : public Component {
public:
    static void Describe(Description<PoliceSiren>&) {}
    void OnStart() override;
    void OnFrame() override;

private:
    Ref<CarControl> car;
    Ref<Object> siren;
};
