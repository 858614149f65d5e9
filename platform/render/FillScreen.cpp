#include "platform/render/FillScreen.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h> // brings X11's own Window and Display, so this is no part of ours

void FillScreen(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (SDL_GetWindowWMInfo(window, &info) == SDL_FALSE || info.subsystem != SDL_SYSWM_X11) return;
    SDL_Rect screen;
    if (SDL_GetDisplayBounds(SDL_GetWindowDisplayIndex(window), &screen) != 0) return;
    XMoveResizeWindow(info.info.x11.display, info.info.x11.window, screen.x, screen.y, unsigned(screen.w),
                      unsigned(screen.h));
}
