#pragma once

#include "platform/scene/Only.h"
#include "platform/ui/UIControls.h"

class CameraControl;
class DepthSlider;
class NetworkRigidbody;

/// The film camera: stops the game, leaves the car and goes wherever the player takes it, to look at his drift from all
/// sides and to take pictures. It is a screen of its own, which RelayGUIInput::ToggleDirectorMode() opens and closes.
///
/// One finger or the mouse turns it, a second finger or the right button moves it, spreading two fingers or the wheel
/// brings it nearer, and keys fly it; whoever prefers buttons can have them. Walls stop it.
class Director : public Component {
public:
    static inline Only<Director> instance;
    static inline bool IsVisible = false;
    static inline float pace = 1;    // of time while it films; 0 while it has stopped it
    static inline bool link = false; // it stands as if it were bolted to the car

    bool shouldPlay = false;       // the game goes on meanwhile
    bool SnapShotMode = false;     // its controls are hidden while a picture is taken
    bool AutoRotateCamera = false; // it goes slowly round the car by itself

    Ref<Object> controls, lookatButton, followButton, linkButton, targetButton;
    Ref<Object> playButton, pauseButton, backStepButton, stepButton, backPlayButton, forwardPlayButton;
    Ref<UITexture> gestureIcon;
    Ref<Object> pushes;                         // the buttons that move it
    std::vector<Ref<Object>> tips;              // how to turn, to move and to come closer, each until he has done it
    Ref<UILabel> targetName, timeX, lensLength; // the last one in millimetres
    Ref<UISlider> lens;
    Ref<DepthSlider> sharpness;

    /// He drives while it films him: the keys are the car's then.
    static bool FilmsDriving();

    void Open();
    void Leave(); // gives the camera back, and the game goes on

    // ---- Messages of its buttons ----
    void TogglePlayPause();
    void PauseClicked();
    void PlayStep();     // a hundredth of a second
    void PlayBackStep(); // in a replay, like the next two
    void BackPlay() { PlayReplay(-1); }
    void ForwardPlay() { PlayReplay(1); }
    void ToggleTimeX(); // 1, a half, a quarter, an eighth
    void ToggleLookAt();
    void ToggleFollow();
    void ToggleLink();
    void TargetNext(); // another car
    void GestureToggle();
    void LensChange(float share); // from wide to long

    // While a button is held
    void rotateLeft(bool on) { pushedTurn.x = on ? -1 : 0; }
    void rotateRight(bool on) { pushedTurn.x = on ? 1 : 0; }
    void rotateUp(bool on) { pushedTurn.y = on ? 1 : 0; }
    void rotateDown(bool on) { pushedTurn.y = on ? -1 : 0; }
    void moveLeft(bool on) { pushedWay.x = on ? -1 : 0; }
    void moveRight(bool on) { pushedWay.x = on ? 1 : 0; }
    void moveUp(bool on) { pushedWay.y = on ? 1 : 0; }
    void moveDown(bool on) { pushedWay.y = on ? -1 : 0; }
    void zoomIn(bool on) { pushedWay.z = on ? 1 : 0; }
    void zoomOut(bool on) { pushedWay.z = on ? -1 : 0; }

    static constexpr int callOrder = 6; // after everything that moves
    static void Describe(Description<Director>& director);
    void OnCreate() override { instance = this; }
    void OnLateFrame() override;
    void OnDestroy() override { Close(); }

private:
    void Close();
    void SetTarget(NetworkRigidbody* car);
    Vector3 LookAtPoint() const;
    void SetFollow(bool on);
    Pose Wanted() const;
    void SetWanted(const Pose& place);
    void SetTimeScale(float scale);
    void PlayReplay(float speed);
    void ShowState();
    void ShowLens();
    void Read();
    void Learn(float seconds);
    void TurnBy(const Vector2& turn);
    void MoveBy(const Vector3& way);
    void Chase();

    Ref<CameraControl> rig;
    Ref<NetworkRigidbody> target;
    Ref<Object> helmet; // of the target's driver
    Pose wanted;        // where it is going; while it follows, as seen from the target
    bool shouldFollow = false, shouldLookAt = true, isOpen = false;
    float timeXScale = 1;
    float stepLeft = 0; // real seconds until it stops the game again
    Vector2 turning;    // what is left of a push, screen heights a second
    Vector3 moving;     // the same in the camera's own directions, metres a second
    Vector2 pushedTurn; // by its buttons
    Vector3 pushedWay;
    std::array<float, 3> practised{}; // how far he has turned, moved and come closer: screen heights, metres
};
