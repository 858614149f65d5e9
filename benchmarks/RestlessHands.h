#pragma once

#include "platform/base/Math.h"
#include "platform/input/Key.h"

#include <optional>
#include <string>

/// The hands of somebody who clicks on whatever he sees, and writes where he can.
class RestlessHands {
public:
    void Fidget(); // each frame
    void LetGo();  // of all keys, too

    static void Press(Key key, bool down);

    /// Whatever he has opened: he closes it and drives on. What keeps him from that after half a minute; empty: nothing.
    template <class Run>
    static std::string ComeBack(const Run& run) {
        std::string held;
        for (int tries = 0; tries < 60 && !(held = WhatHoldsHim()).empty(); ++tries) {
            StepBack();
            run(0.5f);
        }
        return held;
    }

private:
    static std::string WhatHoldsHim();
    static void StepBack();

    std::optional<Vector2> pressed; // where, in the frame before
};
