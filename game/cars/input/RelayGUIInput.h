#pragma once

#include "platform/scene/Only.h"

class CarControl;
class GameSession;
class motionsStick;
class ProgressButton;
class RelayMoga;
class TiltSensor;
class UIJoystick;
class UISteering;
class WheelCtrl;

/// Turns whatever the player drives with into the inputs of his car. For each input touch controls count first, then a
/// gamepad, then keys, then a steering wheel: what isn't touched leaves it to the next. The control type only says
/// which touch controls there are.
class RelayGUIInput : public Component {
public:
    enum ControlType { Keyboard, Joystick, Accelerometer, Joypad, Steering, MotionsStick, Moga, Thrustmaster };

    static inline Only<RelayGUIInput> instance;

    /// Off while somebody else drives, as in replays and intros. The car then keeps its last inputs.
    bool enableControls = false;
    ControlType currentControl = Keyboard; // for reading
    std::string_view ControlName() const;  // as it is stored
    static bool DrivesByKeys();            // or has nothing else at hand
    static bool HasPedals();               // on the screen, where everything else then stands closer

    // ---- What the player does ----
    float steerValue = 0; // -1 (left) to 1
    float forwardValue = 0, reverseValue = 0, handbrakeValue = 0, brakeValue = 0;
    float accValue = 1; // the share of the throttle that the car gets

    float throttleSpeed = 1;       // by key, from nothing to full throttle, per second
    Ref<Object> touchControls;     // its children are shown as the control type needs them
    Ref<UIJoystick> touchStick;    // one of them
    Ref<UISteering> touchSteering; // another
    Ref<Object> add10NosEffect;

    void callStart(); // the session has its car

    /// The player's settings have changed.
    void UpdateControlSettings();
    static std::string GetControllerType(); // as stored
    void SetControlType(std::string name);  // and stores it; a gamepad or steering wheel goes first
    void switchControl(ControlType type);

    // ---- Messages of the touch controls ----
    void doAccelerate(float pedal); // 0 to 1
    void doReverse(float pedal);
    void doHandbrake(float pull);
    void doTurnLeft(bool on) { someLeftBool = on; }
    void doTurnRight(bool on) { someRightBool = on; }
    void Honk(); // for a moment: who taps twice on wheel or stick

    // ---- Messages of keys and buttons (RelayGUIInputToggles.cpp) ----
    void changeCamera();
    void ToggleFlag();
    void ToggleLights();
    void doAccelerateUp() { OnAcceleratorSensitivityChange(accValue + 0.1f); }
    void doAccelerateDown() { OnAcceleratorSensitivityChange(accValue - 0.1f); }
    void OnAcceleratorSensitivityChange(float share);

    void CreateBall(); // where the level has a place for one

    Routine ShowAdd10NosEffect(); // a supply has brought some

    void ToggleDirectorMode(); // opens the film camera or closes it

    /// Flies the drone instead of watching the car, and back, as long as there is power.
    void ToggleDroneMode();
    void LandDrone();
    bool isDroneEnabled = false;
    Ref<ProgressButton> droneButton; // shows what is left of the battery
    static constexpr float FullBattery = 100;
    float readyTimeDrone = FullBattery; // what is left
    float droneDepleteSpeed = 1;        // per second of flight

    static constexpr int callOrder = -1; // before the car reads its inputs
    static void Describe(Description<RelayGUIInput>& relay);
    void OnCreate() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnQuit() override { OnDisable(); }

private:
    void ShowSides(bool areSwapped);
    void EnableStability(bool on);
    void EnableDriftAssist(bool on);
    void ReleaseTouchControls();
    void OfferStick();
    bool ReadStick();
    void ReadCommands();
    void ReadSteering();
    void ReadPedals();
    bool PullsToSlide() const;
    void ReadBrakes();
    void LeaveWheel();
    void PressKeys(CarControl& car);
    void HoldLaunch(bool on);
    void Drive(CarControl& car) const;
    void StepDroneBattery();
    void KeepDroneBattery();
    void ShowDroneBattery() const;

    Ref<GameSession> session;
    Ref<RelayMoga> rMoga;
    Ref<WheelCtrl> wheelCtrl;
    std::shared_ptr<TiltSensor> tilt; // while it steers
    std::vector<Ref<motionsStick>> mStick;
    float steeringSensitivity = 0.5f, joypadSensitivity = 0.5f, accelerometerSensitivity = 1;
    bool autoAccelerate = false;
    float throttleTime = 0;                        // how far the throttle has come by key, 0 to 1
    double lastDroneHealTime = -1e9;               // real time
    double lastDriven = 0, honksUntil = 0;         // real time
    bool holdsLaunch = false;                      // by key
    bool hasStickOffered = false, hasKeys = false; // with which he has driven here
    bool hasSteered = false;                       // by keys, too
    bool isBoosting = false;                       // by one of the command sticks

    // Touch controls that are held.
    bool someLeftBool = false, someRightBool = false;
    bool someForwardBool = false, someReverseBool = false, someHandbrakeBool = false;
};
