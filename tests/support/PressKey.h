#pragma once

#include "platform/input/Input.h"
#include "platform/ui/UICamera.h"
#include "tests/support/TestGame.h"

/// It is down for a frame, and up in the next one. As in the game, the interface hears it first.
inline void PressKey(TestGame& game, Key key) {
    for (const auto kind : {InputEvent::Kind::KeyDown, InputEvent::Kind::KeyUp}) {
        const InputEvent event{.kind = kind, .key = key};
        Input::BeginFrame();
        Input::Handle(event, UICamera::Handle(event));
        game.Run();
    }
    Input::BeginFrame();
}
