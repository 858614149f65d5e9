#pragma once

#include "platform/scene/Object.h"

class Animation;
class CarControl;
class CarVisuals;
class FlagAnimation;

/// The figure at a car's wheel, which leans and looks where the car is steered, and holds the flag out of the window.
/// Its Animation needs the clips "left" and "right".
class PrepareRacer : public Component {
public:
    std::vector<Ref<Object>> head; // what the driver doesn't see when one looks through his eyes
    Ref<Object> helmet;            // its place
    Ref<Object> flagArm;           // from the shoulder; the forearm and the hand hang on it

    /// Dresses him: a picture of a suit, one of a face, which isn't used, the template of a helmet, a country.
    void Init(const std::string& body, const std::string& face, const std::string& helmet, std::string_view country);

    void SetTeamFlag(std::string_view team); // "BLUE" or "RED"
    void showTheFlag();                      // in this frame, for a picture

    static void Describe(Description<PrepareRacer>& racer);
    void OnStart() override;
    void OnFrame() override;
    void OnLateFrame() override; // after the Animation

private:
    void HoldFlag();

    Ref<CarControl> carControl;
    Ref<CarVisuals> visuals;
    Ref<Animation> animation;
    Ref<FlagAnimation> flag;
    Quaternion flagRest;
    float lean = 0; // -1 left, 1 right
    float held = 0; // how far the arm has reached out for the flag, 0 to 1
    bool wasFar = false;
};
