#pragma once

#include "platform/input/Controller.h"
#include "platform/input/RevLights.h"

/// What a steering wheel's axes and buttons can be for. The numbers and names stand in players' files.
class GameOptions {
public:
    enum InputType {
        Throttle, // brakes: drivers have swapped both pedals ever since
        Brake,    // accelerates
        Steer,
        Clutch,
        Handbrake,
        ShiftUp,
        ShiftDown,
        StartEngine,
        FirstGear,
        SecondGear,
        ThirdGear,
        FourthGear,
        FifthGear,
        SixthGear,
        ReverseGear,
        Combined,  // 1: both pedals share one axis
        InvertFFB, // -1: forces pull the other way
        FFBGain,   // their strength in tenths
        None,
        Count
    };
    static constexpr std::array<std::string_view, Count> Names = {
        "Throttle",    "Brake",     "Steer",      "Clutch",    "Handbrake",  "ShiftUp",   "ShiftDown",
        "StartEngine", "FirstGear", "SecondGear", "ThirdGear", "FourthGear", "FifthGear", "SixthGear",
        "ReverseGear", "Combined",  "InvertFFB",  "FFBGain",   "None"};
};

/// The steering wheel, or joystick, that the player drives with: which of its axes and buttons does what, and the
/// forces that it gets. An input has a number: buttons count from 0, axes from 100; -1 is none.
class WheelInput {
public:
    /// Null while there is none.
    static WheelInput* Instance();
    static Forces* GetForces(); // its own; likewise for one that can't pull
    static std::size_t DeviceCount();
    static void NextController();

    const std::string& GetControllerName() const { return device->name; }

    // What the driver does, by what he assigned
    float GetSteer() const;       // -1 to 1
    float GetAccelerator() const; // 0 to 1, like the next ones
    float GetBrake() const;
    float GetClutch() const { return Pedal(GameOptions::Clutch); }
    bool IsPressed(GameOptions::InputType type) const { return getButton(inputMap[type]); }

    // What each input says
    static constexpr int ButtonCount = 41, FirstAnalogue = 100, AnalogueCount = 12;
    static std::string getName(int inputId);
    float getAnalogue(int inputId) const; // -32768 to 32767
    bool getButton(int inputId) const;

    /// Lights its lamps, the more, the nearer the engine is to its red line.
    void SetLeds(float currentRPM, float rpmFirstLedTurnsOn, float rpmRedLine);

    /// Pulls at the wheel, in the direction and with the strength that the player has chosen.
    void SetForceCoordinate(float force) const;

    std::array<int, GameOptions::Count> inputMap;
    static const std::array<int, GameOptions::Count> Defaults;

    /// What he assigned goes with the model. False when it couldn't be written.
    bool SaveInputSettings() const;
    void LoadInputSettings(); // as they were saved, or the usual ones

private:
    explicit WheelInput(Controller& device);
    float Pedal(GameOptions::InputType type) const;

    Ref<Controller> device;
    RevLights lights;
};
