#pragma once

#include "platform/scene/Only.h"

/// Talks to the message server: friends, private messages, news.
class InboxManager : public Component {
public:
    static inline Only<InboxManager> instance;

    void OnLogout() {}
};

/// What the player may do there.
class PlayerConfig {
public:
    static inline bool reviewBan = false;
};
