#pragma once

#include "platform/input/InputEvent.h"

#include <string_view>
#include <vector>

/// What the player does in this frame, apart from what the interface used for itself: a press on a button or a letter
/// in a text field never steers the car.
class Input {
public:
    static bool IsDown(Key key);   // at least for a frame, so that a short tap counts on slow machines, too
    static bool WentDown(Key key); // in this frame
    static bool WentUp(Key key);
    static bool HasAnyChanged(); // whether any key went down or up, before somebody works out which one he wants
    static bool IsUsed();        // by any key or finger, also on the interface: somebody is here
    static bool Take(Key key); // went down in this frame, and nobody who asks later hears of it: one press, one action
    static bool TakeAny(std::initializer_list<Key> keys);

    /// A named axis from -1 to 1, made from keys and devices as content/tables/axes.json says. A name without an entry
    /// reads 0.
    static float Axis(std::string_view name);

    struct Touch {
        enum class Phase { Began, Moved, Still, Ended };

        int finger; // 0 to 9; the mouse with its button down is finger 0
        Phase phase;
        Vector2 position; // pixels from the lower left corner
        Vector2 move;     // since the frame before
        int taps;         // 2 on the second of a double tap
    };
    static const std::vector<Touch>& Touches();

    static Vector2 Pointer();     // pixels from the lower left corner
    static Vector2 PointerMove(); // since the frame before
    static float Scroll();        // notches of the wheel in this frame

    // ---- For the program ----
    static void BeginFrame(); // forgets what was only true for one frame

    /// Of what the interface used, only the ends of presses count here: their beginnings may have been the game's.
    static void Handle(const InputEvent& event, bool isUsed = false);

    static void Reset(); // as if nothing had ever been pressed
    static inline float windowHeight = 720;
};
