#pragma once

#include "platform/input/Input.h"
#include "platform/scene/Only.h"

/// Where the garage's camera goes while a screen is open, or while there is something to look at. It sits on these, and
/// mirrors in Arabic.
class GarageView : public Component {
public:
    Vector3 center;     // what it looks at, from the car's middle
    float turn = 232;   // where it looks, in degrees
    float side = -1.7f; // metres that it stands aside; negative: what it looks at appears where lines end
    float distance = 11;

    static void Describe(Description<GarageView>& view);
};

/// The camera that the player turns round the car in the garage. It also knows what is in front of the car: the main
/// screen, which a tap on the garage hides and brings back, or another one that has taken its place.
///
/// The camera itself sits below, on an arm whose clip "UpDownCamera" leads from the lowest view to the highest.
class CameraRotate : public Component {
public:
    static inline Only<CameraRotate> instance;

    float rotateSpeed = 0.1f;        // degrees a second that it turns by itself
    float timeToResumeMove = 1;      // seconds until it does so after the player has turned it
    float cameraHeight = 0.3942461f; // metres, for cars without a CameraHeight
    float inOutAlphaTime = 0.5f;     // seconds in which the main screen fades
    Ref<Object> guiObject;           // the main screen
    Ref<Object> playButton;          // Return presses it while nothing else has the focus
    Ref<Object> cameraObject;

    float DisableRotating = 0;     // seconds for which fingers don't turn it, though no screen is open
    bool inputEnabled = true;      // the main screen is shown
    std::optional<float> distance; // metres from the car, while somebody takes its picture

    /// Something in front of the garage wants what the player does, or he is leaving it.
    static bool IsCovered();

    /// For what the player drags in front of it.
    static void HoldStill(float seconds) {
        if (instance) instance->DisableRotating = std::max(instance->DisableRotating, seconds);
    }

    void EnableGUI();  // brings the main screen back and closes what is open
    void DisableGUI(); // makes room; the main screen comes back when other screens have closed
    void Toggle();     // the player hides it to see his car alone, or has seen enough
    void LookAt(const Object& car);

    // ---- The pages for what belongs to a car; none opens while the player doesn't have it ----
    void ShowNumberPlateGUI() { ShowPage("UI Root (2D)(Number plates)"); }
    void ShowBuyNosGUI() { ShowPage("BuyNos"); }
    void ShowBuySmokeGUI() { ShowPage("BuySmoke"); }
    void ShowBuyEffectGUI() { ShowPage("BuyEffect"); }
    void ShowBuyAvatarGUI() { ShowPage("BuyAvatar"); }

    static void Describe(Description<CameraRotate>& camera);
    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void LeaveOthers();
    void ShowPage(const std::string& screen);
    void MakeRoom();
    bool PressMainButton();
    void ReadKeys();
    void Follow(const Input::Touch& touch);
    void Tap(const Vector2& pixel);
    void TurnByItself();
    void Stand();

    Ref<Object> page;
    Ref<class Animation> arm;
    Ref<class Camera> eye;
    float usualAngle = 0; // of its view, in wide windows
    Ref<class Sky> sky;
    float rspeed = 0;                   // degrees a second at present
    float pauseMoveTime = 0;            // seconds until it turns by itself again
    std::optional<Input::Touch> finger; // that turns it, as it went down
    double lastCovered = -1;            // real time when something last stood in front
    bool wasCovered = false;            // by a screen, in the frame before

    /// Where it stands.
    struct Place {
        float turn = 0, tilt = 0; // degrees; 0 the lowest view, 1 the highest
        Vector3 center, eye;      // what it turns round; the camera, seen from there
    };
    Place own, wanted; // as the player has turned it; by the screen that was open last
    float away = 0;    // 1: where that screen wants it
};

/// In Arabic its object stands on the other side of the car, as the camera does.
class MirroredPlace : public Component {
public:
    void OnFrame() override;

private:
    bool isMirrored = false;
};

/// Opens one of the pages above, by the name of its message.
class GaragePageButton : public Component {
public:
    std::string message;

    void OnClick();

    static void Describe(Description<GaragePageButton>& button);
};
