/*
 * Draws a shutter of tyre tracks, plays it closed and open, and ties it to loading. ShutterClass
 * runs one animation forwards to close and backwards to open; its flag back_Anim decides whether
 * the shutter stays at the end or destroys its root. LoadSceneOnAnimTime asks for a level when the
 * shutter has closed and lets go of it when a scene has loaded. SilderShutter lets the player pull
 * the animation along by hand and plays the rest when he has pulled far enough.
 */
#include "game/ui/loading/Shutter.h"

#include "game/garage/InstantiateCars.h"
#include "game/ui/loading/LevelLoader.h"
#include "platform/animation/Animation.h"
#include "platform/audio/Audio.h"
#include "platform/scene/Scene.h"
#include "platform/ui/Skin.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UITween.h"

static const Register<TyreTracks> registerTracks;
static const Register<ShutterClass> registerShutter;
static const Register<LoadSceneOnAnimTime> registerLoader;
static const Register<SilderShutter> registerHandle;

// ---- What it looks like ----

void TyreTracks::Describe(Description<TyreTracks>& tracks) {
    tracks.Base<UIWidget>();
    tracks.Fields<&TyreTracks::closed>();
}

// True only if closed has changed since the last call; the new value is remembered in the same
// step.
bool TyreTracks::Refresh() { return std::exchange(shownClosed, closed) != closed; }

void TyreTracks::OnFill(Canvas& canvas) const {
    constexpr int count = 6;
    constexpr float lag = 0.12f; // each begins a little later than the one above
    constexpr float height = 1.0f / count;
    const Sprite& tread = Sprite::Find("frames/track");
    const Vector3& screen = object.LocalScale();
    // Keeps the tread's proportions on a screen that isn't square: for a square tread at 1920 by
    // 1080 it is 1/6 * 1080/1920, about 0.094.
    const float width = height * screen.y / screen.x * tread.size.x / tread.size.y;
    for (int i = 0; i < count; ++i) {
        // The factor 1.6 makes up for the lag of the last track, 5 * 0.12 = 0.6, so that all are
        // full when closed is 1. At 0.5 the first has 0.8 and the last 0.2, before easing.
        const float share = Eased(Ease::CubicOut, Clamp01(closed * (1 + lag * (count - 1)) - lag * float(i)));
        // Neighbours come from opposite sides, and on leaving the sides are swapped. At a share of
        // 1 either side starts at x = 0, so nothing jumps when that happens to a closed shutter.
        const bool isFromLeft = (i % 2 == 0) != isLeaving;
        const Rect forwards{{0, 0}, {1, 1}}, backwards{{1, 0}, {0, 1}};
        // A track is always one screen long and is pushed in: from the left with a share of 0.25
        // it reaches from -0.75 to 0.25.
        for (float x = isFromLeft ? share - 1 : 1 - share, end = x + 1; x < end; x += width)
            canvas.Add(tread, {{x, -height * float(i + 1)}, {x + width, -height * float(i)}},
                       i % 2 == 0 ? forwards : backwards);
    }
}

// ---- How it moves ----

void ShutterClass::Describe(Description<ShutterClass>& shutter) {
    using S = ShutterClass;
    shutter.Fields<&S::animSpeed, &S::ShutterHintObject>();
    shutter.Messages<&S::StartLoading, &S::OnButtonsAnimationPlay>();
}

static void Rumble() { Audio::PlayOnce(Audio::Find(Skin::Sound("shutter"))); }

ShutterClass& ShutterClass::Close() {
    Rumble();
    Object& root = *Object::Spawn("loading/UI Root (2D) (Shutter2)");
    root.KeepAcrossScenes();
    ShutterClass& shutter = *root.GetInChildren<ShutterClass>();
    // Keeps the shutter closed after its animation, until backAnim() is called.
    shutter.back_Anim = true;
    return shutter;
}

void ShutterClass::OnCreate() {
    if (!std::exchange(firstTime, false) && ShutterHintObject) ShutterHintObject->DestroyNow();
    animation = object.Get<Animation>();
}

static Animation::State& StateOf(Animation& animation) { return animation[animation.clip]; }

void ShutterClass::OnFrame() {
    const Animation::State& state = StateOf(*animation);
    // Backwards the end is at 0, forwards at the full length. At speed 0 it is never over, so a
    // paused shutter isn't taken for a finished one.
    const bool isOver = state.speed < 0 ? state.time <= 0 : state.speed > 0 && state.time >= state.length;
    if (!isOver) return;
    animFinished = true;
    if (!back_Anim) DestroyRoot();
}

void ShutterClass::backAnim() {
    if (UITouch* const touch = object.Get<UITouch>()) touch->SetEnabled(false); // the player needn't wait for the end
    Rumble();
    animFinished = false;
    back_Anim = false;
    Animation::State& state = StateOf(*animation);
    // Starts at the far end with the speed reversed. OnFrame then finds the end at time 0 and,
    // with back_Anim off, destroys the root.
    state = {.time = state.length, .speed = -animSpeed, .weight = 1, .isOn = true, .length = state.length};
    if (TyreTracks* const tracks = object.Get<TyreTracks>()) tracks->isLeaving = true;
}

void ShutterClass::Play() {
    if (ShutterHintObject) ShutterHintObject->Destroy();
    Animation::State& state = StateOf(*animation);
    state.speed = animSpeed;
    state.weight = 1;
    state.isOn = true;
}

bool ShutterClass::IsPaused() const { return StateOf(*animation).speed == 0; }

void ShutterClass::SetPaused(bool pause) {
    // Pausing twice would otherwise store 0 as lastSpeed, and the shutter could never go on.
    if (pause == IsPaused()) return;
    float& speed = StateOf(*animation).speed;
    if (pause) lastSpeed = speed;
    speed = pause ? 0 : lastSpeed;
}

float& ShutterClass::Position() { return StateOf(*animation).time; }
void ShutterClass::DestroyRoot() { object.Root().Destroy(); }

void ShutterClass::StartLoading() {
    if (LoadSceneOnAnimTime* const loader = object.Root().Get<LoadSceneOnAnimTime>()) {
        loader->LoadTheLevel();
        // Holds the animation where it is until SceneLoaded() lets it run on.
        SetPaused(true);
    }
    OnButtonsAnimationPlay();
}

void ShutterClass::OnButtonsAnimationPlay() {
    Object* const buttons = Object::Find("gamePlayButtones");
    if (!buttons) return;
    // Off and on again, so that whatever starts on being enabled starts anew.
    buttons->SetActive(false);
    buttons->SetActive(true);
}

// ---- A shutter that loads ----

void LoadSceneOnAnimTime::Describe(Description<LoadSceneOnAnimTime>& loader) {
    loader.Fields<&LoadSceneOnAnimTime::LevelName>();
}

void LoadSceneOnAnimTime::OnStart() {
    shutter = object.GetInChildren<ShutterClass>();
    if (!shutter) return object.Destroy();
    shutter->back_Anim = true;
    object.KeepAcrossScenes();
}

void LoadSceneOnAnimTime::OnEnable() { Scene::loaded.ListenWhileRunning(*this, &LoadSceneOnAnimTime::SceneLoaded); }

void LoadSceneOnAnimTime::OnFrame() {
    if (shutter && shutter->animFinished) LoadTheLevel();
}

void LoadSceneOnAnimTime::LoadTheLevel() {
    // Asks once only: animFinished stays set, so OnFrame comes here in each later frame, and
    // StartLoading may have been here before.
    if (!std::exchange(levelLoaded, true)) ProgressLoadingLevel::loadLevel(LevelName);
}

void LoadSceneOnAnimTime::SceneLoaded() {
    // A scene that loads before this one has asked for its level doesn't open the shutter.
    if (!levelLoaded || !shutter) return;
    // If the animation is already over, the shutter's next frame destroys it; a paused one first
    // runs to its end.
    shutter->back_Anim = false;
    shutter->SetPaused(false);
}

// ---- A shutter that the player opens ----

void SilderShutter::Describe(Description<SilderShutter>& handle) {
    using S = SilderShutter;
    handle.Fields<&S::shutter, &S::openningDuration>();
    handle.Messages<&S::OnPress, &S::OnDrag, &S::OnClick, &S::open_now>();
}

void SilderShutter::OnEnable() {
    InFront::OnEnable();
    UICamera::Select(&object);
}

void SilderShutter::OnClick() {
    if (pulled == 0) open_now();
}

// Counts in shares of the view's width: 480 in a view of 1920 adds 0.25.
void SilderShutter::OnDrag(Vector2 moved) { pulled = Clamp01(pulled + moved.x / UICamera::Of(object)->ViewSize().x); }

void SilderShutter::OnFrame() {
    const UICamera* const camera = UICamera::Of(object);
    if (!camera || !shutter) return;
    const float width = camera->ViewSize().x;
    if (!isHeld && pulled > 0.5f) return open_now();
    // Let go at half or less, the handle slides back by 1000 units of the view a second; in a view
    // 2000 wide that takes one second from 0.5.
    if (!isHeld) pulled = MoveTowards(pulled, 0, 1000 / width * Time::Delta());
    // The pull sets the animation's time directly: 0.25 with a duration of 2 is time 0.5.
    shutter->Position() = pulled * openningDuration;
    if (UIArea* const place = object.Get<UIArea>()) place->from.x = place->to.x = pulled;
}

void SilderShutter::open_now() {
    Rumble();
    shutter->Play();
    if (InstantiateCars::instance) InstantiateCars::instance->SelectNewCarAvailable();
    // With the handle gone, OnFrame no longer sets the position that the animation now moves by
    // itself.
    object.Destroy();
}
