#pragma once

#include "platform/scene/Only.h"

/// The window in which cars are given away.
class GiftingPage : public Component {
public:
    static inline Only<GiftingPage> Instance;
    static inline bool Visible = false;

    void Hide() {}
};
