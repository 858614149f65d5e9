#include "benchmarks/RestlessHands.h"

#include "game/garage/CameraRotate.h"
#include "game/session/Abilities.h"
#include "game/session/GameSession.h"
#include "game/session/cameras/Director.h"
#include "game/session/cameras/PhotoMode.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Random.h"
#include "platform/input/Input.h"
#include "platform/scene/Time.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIControls.h"
#include "platform/ui/UIInput.h"

static void Do(const InputEvent& event) { Input::Handle(event, UICamera::Handle(event)); }

/// In pixels from the window's upper left corner: of something that he can press, unless he finds nothing for a while.
static Vector2 SomePlace() {
    Vector2 place;
    for (int looks = 0; looks < 100; ++looks) {
        place = {Random::Between(0, UICamera::screenSize.x), Random::Between(0, UICamera::screenSize.y)};
        const Object* const thing = UICamera::ObjectAt({place.x, UICamera::screenSize.y - place.y});
        if (thing && (thing->Get<UIButton>() || thing->Get<UIInput>())) break;
    }
    return place;
}

void RestlessHands::Fidget() {
    constexpr float clicksPerSecond = 0.5f;
    if (pressed) return Do({.kind = InputEvent::Kind::PointerUp, .position = *std::exchange(pressed, {})});
    if (!Random::Chance(clicksPerSecond * Time::RealDelta())) return;
    pressed = SomePlace();
    Do({.kind = InputEvent::Kind::PointerMove, .position = *pressed});
    Do({.kind = InputEvent::Kind::PointerDown, .position = *pressed});
    const Object* const focus = UICamera::Selected();
    if (focus && focus->Get<UIInput>()) Do({.kind = InputEvent::Kind::Text, .text = "hello"});
}

void RestlessHands::LetGo() {
    if (pressed) Do({.kind = InputEvent::Kind::PointerUp, .position = *std::exchange(pressed, {})});
    for (int key = 1; key < int(Key::Count); ++key)
        if (Input::IsDown(Key(key))) Press(Key(key), false);
}

void RestlessHands::Press(Key key, bool down) {
    Do({.kind = down ? InputEvent::Kind::KeyDown : InputEvent::Kind::KeyUp, .key = key});
}

std::string RestlessHands::WhatHoldsHim() {
    if (const GuiElement* const screen = GuiManager::peek_gui()) return screen->name + " is open";
    if (GuiManager::IsOpen()) return "a window is open";
    if (HideGuiButton::IsHidden() || Director::IsVisible) return "the film camera is on";
    const GameSession* const session = GameSession::instance.Get();
    if (session && (session->IsReplay || session->isGameOver || !session->playerCar)) return "";
    if (session && session->gamePaused) return "it is paused";
    if (session && !session->gameStarted) return "it doesn't begin";
    if (Time::Scale() != 1 && !(session && session->abilities->isSlowMo)) return "time doesn't run as usual";
    const Object* const button = Object::FindAnywhere(session ? "Pause Button" : "SinglePlayer");
    return button && UICamera::Of(*button) ? "" : "there are no buttons";
}

/// Where nothing is open that would lead on, or away.
void RestlessHands::StepBack() {
    const GameSession* const session = GameSession::instance.Get();
    const bool isPaused = session && session->gamePaused;
    const bool isAlone = CameraRotate::instance && !CameraRotate::instance->inputEnabled; // with his car
    if (GuiManager::IsOpen() || HideGuiButton::IsHidden() || isPaused || isAlone) GuiManager::OnEscape();
}
