#pragma once

#include "game/ui/screens/InFront.h"
#include "platform/scene/Only.h"

/// The window in which cars are given away.
class GiftingPage : public InFront {
public:
    static inline Only<GiftingPage> Instance;

    void Hide() { object.SetActive(false); }
    void OnClearGui() override { Hide(); }
};
