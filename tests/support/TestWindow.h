#pragma once

#include "platform/input/WindowEvents.h"

#include <SDL2/SDL.h>
#include <doctest/doctest.h>

/// A window that no screen shows.
struct TestWindow {
    TestWindow() {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1"); // nobody can give this window the focus
        REQUIRE(SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER) == 0);
        window = SDL_CreateWindow("", 0, 0, 640, 360, 0);
        Take();
    }
    ~TestWindow() {
        SDL_DestroyWindow(window);
        Take(); // lets go of controllers
        SDL_Quit();
    }
    std::vector<InputEvent> Take() { return TakeWindowEvents(window, {1280, 720}); }

    SDL_Window* window;
};
