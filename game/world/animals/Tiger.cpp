#include "game/world/animals/Tiger.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/Playing.h"
#include "game/core/storage/CheckedPreferences.h"
#include "game/session/Tricks.h"
#include "platform/animation/Animation.h"
#include "platform/audio/AudioSource.h"
#include "platform/net/NetworkView.h"
#include "platform/render/Model.h"

static const Register<Tiger> registerTiger;
static const Register<MidnightWindow> registerMidnightWindow;
static const Register<TigerHead> registerTigerHead;

void Tiger::OnStart() {
    if (EncryptedPlayerPrefs::GetString("ShowTiger", "true") != "true") return object.SetActive(false);
    anim = object.GetInChildren<Animation>();
    OnEnable();
}

/// Again and again in a replay, whose cars come and go.
void Tiger::OnEnable() {
    if (!anim) return;
    pauseLoopAnim = false;
    StartRoutine(IdleLoop());
}

// ---- What it notices ----

void Tiger::Notice(std::string_view event) {
    Events.emplace_back(event);
    if (NetworkView* const copies = NetworkView::ToCopiesOf(object.Root()))
        copies->Call<&NetworkRigidbody::syncTigerEvent>(Receivers::Others, std::string(event));
}

void Tiger::OnFrame() {
    if (Events.empty() || (Events.front() == RightWindow && pauseLoopAnim)) return;
    const std::string event = std::move(Events.front());
    Events.pop_front();
    if (event == Cone || event == Head) React(Roar());
    if (pauseLoopAnim || (event != LeftWindow && event != RightWindow)) return;
    idleSide = event == LeftWindow ? "Left" : "Right";
    React(ReachOut(idleSide, event == LeftWindow ? "Right" : "Left"));
}

void Tiger::React(Routine reaction) {
    StopAllRoutines();
    pauseLoopAnim = true;
    StartRoutine(std::move(reaction));
    StartRoutine(IdleLoop());
}

static bool Contains(const std::string& text, std::string_view part) { return text.find(part) != std::string::npos; }

/// Turns to that side if it has to. The idle loop goes on with the paw.
Routine Tiger::ReachOut(std::string side, std::string otherSide) {
    const std::string turn = otherSide + "To" + side;
    const bool hasToTurn = Contains(currentAnimation, otherSide);
    if (currentAnimation == turn) co_await Until([this] { return IsDone(); });
    else if (hasToTurn) co_await PlayToEnd(turn);
    if (hasToTurn || (Contains(currentAnimation, side) && !Contains(currentAnimation, "window")))
        co_await PlayToEnd("sit_windowOut_SitToIdle_" + side + "_HS");
    pauseLoopAnim = false;
}

/// On the side that it faces, but not while it turns away from there.
Routine Tiger::Roar() {
    const std::string side = Contains(currentAnimation, "Left") ? "Left" : "Right";
    if (currentAnimation == "LeftToRight") {
        co_await Until([this] { return IsDone(); });
    } else if (Contains(currentAnimation, side)) {
        co_await PlayToEnd("sit_windowOut_SitToIdle_" + side + "_HS");
        co_await PlayToEnd("sit_windowOut_Roar_" + side + "_HS", "TigerAttack2");
        co_await PlayToEnd("sit_windowOut_IdleToSit_" + side + "_HS");
    }
    pauseLoopAnim = false;
}

// ---- How it moves ----

Routine Tiger::IdleLoop() {
    while (true) {
        if (!pauseLoopAnim && IsDone()) PlayNext();
        co_await NextFrame();
    }
}

void Tiger::PlayNext() {
    for (const std::string side : {"Left", "Right"}) {
        const std::string hand = "Car_sit_windowOut_Hand_" + side + "_HS";
        const std::string back = "sit_windowOut_IdleToSit_" + side + "_HS";
        if (currentAnimation == "sit_windowOut_SitToIdle_" + side + "_HS") return Play(hand, "TigerAttack");
        if (currentAnimation == hand) return Play(back);
        if (currentAnimation == back) return Play("sit_idle1_" + side);
    }
    const std::string first = "sit_idle1_" + idleSide, second = "sit_idle3_" + idleSide,
                      third = "sit_idle5_" + idleSide;
    Play(currentAnimation == first ? second : currentAnimation == second ? third : first);
}

Routine Tiger::PlayToEnd(std::string clip, std::string sound) {
    Play(clip, sound);
    co_await Until([this] { return IsDone(); });
}

void Tiger::Play(const std::string& clip, const std::string& sound) {
    currentAnimation = clip;
    if (!anim || !anim->model || !anim->model->FindClip(clip))
        return Debug::LogError("Animation ", clip, " not found "); // and is over
    Debug::Log("Play Animation ", clip);
    anim->Play(clip);
    if (sound.empty()) return;
    const SoundPtr cry = Audio::Find(sound);
    if (cry) object.Get<AudioSource>()->PlayOnce(cry);
    else Debug::LogError("Audio ", sound, " not found");
}

bool Tiger::IsDone() const { return !anim || !anim->IsPlaying(currentAnimation); }

// ---- What the player touches ----

void MidnightWindow::Describe(Description<MidnightWindow>& window) {
    window.Fields<&MidnightWindow::side>();
    window.Messages<&MidnightWindow::OnPress>();
}

void MidnightWindow::OnPress(bool isPressed) {
    if (!isPressed) return;
    object.GetInParents<Tiger>()->Notice(side == Right ? Tiger::RightWindow : Tiger::LeftWindow);
    if (Tricks::instance && !Playing::Now().IsReplay) Tricks::instance->TigerHit();
}

void TigerHead::OnPress(bool isPressed) {
    if (isPressed) object.GetInParents<Tiger>()->Notice(Tiger::Head);
}
