#pragma once

#include "game/session/actions/GameAction.h"
#include "platform/scene/Only.h"

#include <array>
#include <string>

class Airborne;
class CameraControl;
class CamSmoothLookAtFromPos;
class CarControl;
class ConeSpreeManager;
class DetectDonut;
class NetworkRigidbody;
class RizidCalculator;
class TimedObject;
class UILabel;
class WallTapper;
class WheelieTime;

/// The game being played in a level, from the first look round to the way home.
class GameSession : public Component {
public:
    static inline Only<GameSession> instance;
    static inline int supplyRefillTime = 28800; // seconds

    Ref<Object> playerCar;
    Ref<CarControl> carControl;
    Ref<Object> mainCamera;
    Ref<CameraControl> cameraControl;
    Ref<CamSmoothLookAtFromPos> camLookAt;
    Ref<Object> nextCone;

    float CurrentTime = 0;       // seconds; a replay moves it forwards and back
    ActionLog actions;           // what happened so far
    float recordInterval = 0.1f; // seconds between the places of a car in the log
    std::vector<Ref<NetworkRigidbody>> cars;
    float gameTime = 0; // seconds left to play, in games against the clock
    Ref<UILabel> timeLeftLabel;

    // ---- What the driver does, and where he reads it ----
    Ref<TimedObject> styleGui;
    Ref<UILabel> xpAnimation; // experience that he has just won
    Ref<ConeSpreeManager> coneSpree;
    Ref<DetectDonut> detectDonut;
    Ref<RizidCalculator> rizidCalculator;
    Ref<WallTapper> wallTapper;
    Ref<WheelieTime> wheelieTime;
    Ref<Airborne> airTime;

    bool gameStarted = false, gamePaused = false, isGameOver = false;
    bool IsReplay = false, isMulti = false, isHangout = false, isWatcher = false, isProMode = false;
    std::string gameLogicType = "free", gameModeStr, currentDifficulty = "Easy";

    bool launchPressed = false;
    bool isSlowMo = false;
    float slowTimeScale = 1; // how far the way into or out of slow motion has come, 0 to 1

    float wheelMaxHealth = 1500;
    std::array<float, 4> maxHealth{1500, 1500, 1500, 1500}; // by wheel: FL, FR, RL, RR
    std::array<bool, 4> tyreBurst{};

    /// The player takes the wheel of this car, and the game begins.
    void Drive(Object& car);

    /// Writes down that this happens now, and makes it happen; nothing while a saved replay plays. An action that lasts
    /// brings its TimeEnd with it.
    void Do(std::shared_ptr<GameAction> action);

    void SetTime(float gameTime);
    void didDonut();
    void onXPAdded(int xp);
    void disableXpAnimation();

    /// Writes down where the car is. Only while the game is on: not before its start, in a pause or after its end.
    void recordCarState(const NetworkRigidbody& car);

    void SlowButtonClicked();
    void NosButtonClicked() {}
    void SmokeButtonClicked() {}
    void EffectButtonClicked() {}
    void doBoost(bool /*on*/) {}
    void checkForLaunchControl() {}
    void LaserOnPlayer() {}
    void AddNos(int /*count*/) {}
    void AddSmoke(int /*count*/) {}
    void AddEffect(int /*count*/) {}

    static void Describe(Description<GameSession>& session);
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnFrame() override;

private:
    void WatchDriver(Object& car);
    void ShowRunningTrick();

    float eventTime = 0; // seconds for which an event stays on the screen before a running trick may take its place
};
