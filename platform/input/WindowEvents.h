#pragma once

#include "platform/input/InputEvent.h"

#include <vector>

struct SDL_Window;

/// What the player did since the last call, in a window of so many pixels. Gamepads and other controllers are opened
/// when they come; all that was pressed on one is released when it goes.
std::vector<InputEvent> TakeWindowEvents(SDL_Window* window, const Vector2& size);
