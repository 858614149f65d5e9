#include "game/session/replay/ReplayControls.h"

#include "game/cars/input/RelayGUIInput.h"
#include "game/core/text/Dates.h"
#include "game/session/GameSession.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/ui/widgets/ButtonBehaviours.h"
#include "platform/ui/UICamera.h"

static const Register<ReplayGUI> registerReplayGUI;

void ReplayGUI::Describe(Description<ReplayGUI>& controls) {
    using R = ReplayGUI;
    controls.Fields<&R::cameObj, &R::playButton, &R::pauseButton, &R::speedButtons, &R::slider, &R::now, &R::end>();
    controls.Messages<&R::Leave, &R::BackPlay, &R::BackPlay2, &R::BackPlay3, &R::ForwardPlay, &R::ForwardPlay2,
                      &R::ForwardPlay3, &R::Play, &R::Pause, &R::changeCamera, &R::ToggleDirectorMode,
                      &R::OnSliderChange>();
}

void ReplayGUI::SetSpeed(float speed) {
    selectedSpeed = speed;
    if (speed > 0) return Play();
    if (GameSession::instance) GameSession::instance->speed = speed;
    ShowState();
}

void ReplayGUI::Play() {
    if (GameSession::instance) selectedSpeed = ReplayPlayer::Instance().PlayOn(*GameSession::instance, selectedSpeed);
    ShowState();
}

void ReplayGUI::Pause() {
    if (GameSession::instance) GameSession::instance->speed = 0;
    ShowState();
}

void ReplayGUI::ShowState() {
    constexpr float speeds[] = {-2, -1, -0.2f, 0.2f, 1, 2};
    for (std::size_t i = 0; i < speedButtons.size(); ++i)
        UIPlate::ShowChosen(*speedButtons[i], speeds[i] == selectedSpeed);
}

void ReplayGUI::open() {
    cameObj->SetActive(true);
    SelectPlay();
    if (GameSession::instance) GameSession::instance->speed = selectedSpeed;
}

void ReplayGUI::close() {
    cameObj->SetActive(false);
    if (GameSession::instance) GameSession::instance->speed = 1;
}

void ReplayGUI::Leave() { ReplayPlayer::Instance().Leave(); }

void ReplayGUI::changeCamera() {
    if (RelayGUIInput::instance) RelayGUIInput::instance->changeCamera();
}

void ReplayGUI::ToggleDirectorMode() {
    if (RelayGUIInput::instance) RelayGUIInput::instance->ToggleDirectorMode();
}

// ---- The slider ----

void ReplayGUI::OnSliderChange(float share) {
    const ReplayPlayer& player = ReplayPlayer::Instance();
    ReplayPlayer::Seek(Lerp(player.startTime, player.lastTime, share));
}

/// The replay stays where he has dragged it.
bool ReplayGUI::IsHeld() { return instance && instance->slider->isHeld; }

/// A space or Return then stops the replay, and lets it go on.
void ReplayGUI::SelectPlay() { UICamera::Select(playButton->IsActiveItself() ? playButton.Get() : pauseButton.Get()); }

void ReplayGUI::OnFrame() {
    const GameSession* const session = GameSession::instance.Get();
    const float length = ReplayPlayer::Instance().Length();
    if (!session || length <= 0) return;
    const float passed = std::clamp(session->CurrentTime - ReplayPlayer::Instance().startTime, 0.0f, length);
    ShowOneOfTwo(*playButton, *pauseButton, ReplayPlayer::Instance().Rests(*session));
    if (std::exchange(wasHeld, slider->isHeld) && !slider->isHeld) SelectPlay();
    if (!slider->isHeld) slider->value = passed / length; // nobody is told
    now->text = ClockText(passed);
    end->text = ClockText(length);
}
