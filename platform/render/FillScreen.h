#pragma once

struct SDL_Window;

/// For a window that has been told to fill the screen: desktops see to that, but where no window manager runs it would
/// stay small, and show only a corner of the picture.
void FillScreen(SDL_Window* window);
