#pragma once

#include "platform/scene/Only.h"
#include "platform/ui/UIControls.h"

/// The buttons and the slider with which a player moves through a replay.
class ReplayGUI : public Component {
public:
    static inline Only<ReplayGUI> instance;

    Ref<Object> cameObj; // all that is hidden while the film camera is open
    Ref<Object> playButton, pauseButton;
    std::vector<Ref<Object>> speedButtons; // from the fastest backwards to the fastest forwards
    Ref<UISlider> slider;
    Ref<UILabel> now, end;

    float selectedSpeed = 1; // 1 is as fast as it was; negative is backwards

    void open();
    void close();

    static bool IsHeld(); // by its slider, with which the player leads it elsewhere

    // ---- Messages of the buttons ----
    void Leave();
    void BackPlay() { SetSpeed(-0.2f); }
    void BackPlay2() { SetSpeed(-1); }
    void BackPlay3() { SetSpeed(-2); }
    void ForwardPlay() { SetSpeed(0.2f); }
    void ForwardPlay2() { SetSpeed(1); }
    void ForwardPlay3() { SetSpeed(2); }
    void Play();
    void Pause();
    void changeCamera(); // the next view
    void ToggleDirectorMode();
    void OnSliderChange(float share); // of the whole replay

    static void Describe(Description<ReplayGUI>& controls);
    void OnCreate() override { instance = this; }
    void OnStart() override {
        ShowState();
        SelectPlay();
    }
    void OnFrame() override;

private:
    void SetSpeed(float speed);
    void ShowState();
    void SelectPlay();

    bool wasHeld = false;
};
