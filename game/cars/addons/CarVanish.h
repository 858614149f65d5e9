#pragma once

#include "game/cars/physics/CarControl.h"
#include "platform/audio/AudioSource.h"
#include "platform/render/MeshRenderer.h"

/// Makes its car as clear as glass while the driver doesn't want to be seen.
class CarVanish : public Component {
public:
    SoundPtr cloak, uncloak; // heard when it vanishes and when it comes back

    static void Describe(Description<CarVanish>& vanish);
    void OnStart() override { car = object.Get<CarControl>(); }
    void OnFrame() override;

private:
    void Vanish();
    void Return();

    struct Worn {
        Ref<MeshRenderer> renderer;
        std::vector<MaterialPtr> materials; // one for each part
    };
    std::vector<Worn> worn; // by what is seen otherwise
    Ref<CarControl> car;
    bool visible = true;
};
