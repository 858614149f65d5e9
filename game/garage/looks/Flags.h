#pragma once

#include "platform/render/MeshRenderer.h"

class CarControl;

/// The code of the player's country: that of his number plate, or else the one he lives in.
std::string PlayerCountry();

/// A flag on a pole that stands at this object while the driver of the car holds it out. The wind of the drive carries
/// it, so that in a drift it shows where the car really goes.
class FlagAnimation : public Component {
public:
    float poleHeight = 1.05f; // metres, like the cloth
    Vector2 clothSize{0.8f, 0.54f};

    /// Wears a country's flag; where the country isn't known, a chequered one.
    void SetCountry(std::string_view code);

    static void Describe(Description<FlagAnimation>& flag);
    void OnStart() override;
    void OnFrame() override;

private:
    void Make();
    void Wave();

    Ref<CarControl> car;
    Ref<MeshRenderer> renderer; // made when the flag is first needed
    std::shared_ptr<Material> fabric = std::make_shared<Material>();
    std::shared_ptr<Mesh> cloth;
    Vector3 wind;     // m/s, as the cloth feels it
    float raised = 0; // 0 to 1
    float phase = 0;  // of the waves, radians
};
