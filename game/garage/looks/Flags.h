#pragma once

#include "game/core/storage/Stored.h"
#include "platform/render/MeshRenderer.h"

class CarControl;

inline constexpr Stored<std::string> chosenFlag{"driver_flag_texture"}; // "flag_AE"

/// The code of the player's country: the one whose flag he has chosen, or that of his number plate, or else the one he
/// lives in.
std::string PlayerCountry();

/// On all flags that are his, after his country has changed.
void ShowPlayersFlag();

/// A country's flag; where the country isn't known, a chequered one.
TexturePtr FlagOf(std::string_view country);

/// A flag on a pole that stands at this object while the driver of the car holds it out. The wind of the drive carries
/// it, so that in a drift it shows where the car really goes. Where there is no car it always flies, along the x axis.
class FlagAnimation : public Component {
public:
    float poleHeight = 1.05f; // metres, like the cloth
    Vector2 clothSize{0.8f, 0.54f};
    bool loadCountryFlag = true; // that of the player

    void FixFlag();
    void SetCountry(std::string_view code);
    void Raise() { raised = 1; } // at once, for a picture; it goes down again by itself

    static void Describe(Description<FlagAnimation>& flag);
    void OnCreate() override { FixFlag(); }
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

/// A flag on a wall of the garage. All that share its material change with it.
class GarageFlag : public Component {
public:
    Vector2 size{1.8f, 1.2f}; // metres

    void ChangeFlagTo(std::string_view country);

    static void Describe(Description<GarageFlag>& flag);
    void OnCreate() override;

private:
    static std::shared_ptr<Material> Cloth(); // of all of them
};

/// A head cloth that flies behind its driver, the more the faster the car goes.
class GhutraAnimation : public Component {
public:
    float animSpeed = 0; // how strongly, 0 to 10; at 36 km/h it is 1

    static void Describe(Description<GhutraAnimation>&) {}
    void OnStart() override;
    void OnFrame() override;

private:
    Ref<MeshRenderer> cloth;
    std::vector<Vector3> atRest;
    Vector3 oldPos;
    float phase = 0; // radians
};
