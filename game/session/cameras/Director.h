#pragma once

#include "platform/scene/Only.h"
#include "platform/ui/UIControls.h"

class CameraControl;
class CameraHands;
class DepthSlider;
class NetworkRigidbody;

/// The film camera: stops the game, leaves the car and goes wherever the player takes it, to look at his drift from all
/// sides and to take pictures. It is a screen of its own, which RelayGUIInput::ToggleDirectorMode() opens and closes.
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
    Ref<CameraHands> hands;                     // move it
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
    void ToggleLink(); // where it stands beside the car, then on each of the car's own mounts, then loose again
    void TargetNext(); // another car
    void LensChange(float share); // from wide to long

    static constexpr int callOrder = 6; // after everything that moves
    static void Describe(Description<Director>& director);
    void OnCreate() override { instance = this; }
    void OnLateFrame() override;
    void OnDestroy() override { Close(); }

private:
    void Close();
    void SetTarget(NetworkRigidbody* car);
    void TurnTo(NetworkRigidbody* car);
    Vector3 LookAtPoint() const;
    void SetFollow(bool on);
    void Loosen();              // back to where it was before it was bolted to the car
    void BoltTo(Object* mount); // null: none
    Pose Followed() const;
    Pose Wanted() const;
    void SetWanted(const Pose& place);
    void SetTimeScale(float scale);
    void GoOn();
    void PlayReplay(float speed);
    void ShowState();
    void ShowLens();
    void TurnBy(const Vector2& turn);
    void MoveBy(const Vector3& way);
    void GoRound();
    void LookAtPlayer();
    void Chase();

    Ref<CameraControl> rig;
    Ref<NetworkRigidbody> target;
    Ref<Object> helmet; // of the target's driver
    Vector3 seen;       // where that was in the last frame
    Pose wanted;        // where it is going; while it follows, as seen from the mount or the target
    bool shouldFollow = false, shouldLookAt = true, isOpen = false;
    float timeXScale = 1;
    float stepLeft = 0;        // seconds of the game until it stops it again
    float orbit = 0;           // metres from the target, until its controls were hidden
    Vector2 round{0.04f, 0};   // how it then turns by itself
    std::size_t nextMount = 0; // of the car's, for the next click on the bolt
    Ref<Object> mount;         // the one to which it is bolted; some move by themselves
    Pose loose;                // where it was before, as seen from the target
};
