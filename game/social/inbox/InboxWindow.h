#pragma once

#include "game/ui/screens/InFront.h"
#include "platform/scene/Only.h"

/// The window with messages and friends.
class InboxUIHandler : public InFront {
public:
    static inline Only<InboxUIHandler> instance;

    void OnClose() { object.SetActive(false); }
    void OnClearGui() override { OnClose(); }
};
