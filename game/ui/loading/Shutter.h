#pragma once

#include "game/ui/screens/InFront.h"
#include "platform/ui/UIWidget.h"

class Animation;

/// Six tyre tracks that roll over the screen from both sides until nothing behind them can be seen.
class TyreTracks final : public UIWidget {
public:
    float closed = 0;       // 0 to 1
    bool isLeaving = false; // they open to the other side: on and on they roll

    void OnFill(Canvas& canvas) const override;
    bool Refresh() override;

    static void Describe(Description<TyreTracks>& tracks);

private:
    float shownClosed = -1;
};

/// Covers the screen while one scene takes the place of another. The clip on its object closes it, and opens it when it
/// runs backwards.
class ShutterClass final : public Component {
public:
    bool back_Anim = false;    // it stays when its clip ends; otherwise it goes then, with all that hangs on its root
    bool animFinished = false; // the clip has reached its end, or its beginning on the way back
    float animSpeed = 1;
    Ref<Object> ShutterHintObject; // only on the first shutter of a run

    /// One that stays closed until somebody opens it.
    static ShutterClass& Close();
    void backAnim(); // opens it

    void Play(); // on from where it stands
    void Pause() { SetPaused(true); }
    bool IsPaused() const;
    void SetPaused(bool pause);
    float& Position(); // in the clip, in seconds
    void DestroyRoot();

    // ---- Marks of the clip ----
    void StartLoading();
    void OnButtonsAnimationPlay(); // buttons of the game come in anew

    static void Describe(Description<ShutterClass>& shutter);
    void OnCreate() override;
    void OnFrame() override;

private:
    static inline bool firstTime = true;

    Ref<Animation> animation;
    float lastSpeed = 1; // before the pause
};

/// On the root of a shutter: asks for a level as soon as it has closed, and lets it open when the old one has gone.
class LoadSceneOnAnimTime final : public Component {
public:
    std::string LevelName;

    void LoadTheLevel();

    static void Describe(Description<LoadSceneOnAnimTime>& loader);
    void OnStart() override;
    void OnEnable() override;
    void OnFrame() override;

private:
    void SceneLoaded();

    Ref<ShutterClass> shutter;
    bool levelLoaded = false;
};

/// A handle that draws a shutter open, behind which the garage shows a new car. Past the middle of the screen it opens
/// by itself; let go before, it slides back. A mere click opens it, too.
class SilderShutter final : public InFront {
public:
    Ref<ShutterClass> shutter;
    float openningDuration = 3; // seconds until the garage opens it by itself

    void open_now();
    void StepBack() override { open_now(); }

    // Messages of the UICamera
    void OnPress(bool down) { isHeld = down; }
    void OnDrag(Vector2 moved);
    void OnClick();

    static void Describe(Description<SilderShutter>& handle);
    void OnEnable() override;
    void OnStart() override { shutter->Pause(); }
    void OnFrame() override;

private:
    bool isHeld = false;
    float pulled = 0; // of the screen's width, 0 to 1
};
