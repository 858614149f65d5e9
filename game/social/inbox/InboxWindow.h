#pragma once

#include "platform/scene/Only.h"

/// The window with messages and friends.
class InboxUIHandler : public Component {
public:
    static inline Only<InboxUIHandler> instance;
    static inline bool isVisible = false;

    void OnBack() {}
    void OnClose() {}
};
