#pragma once

#include "platform/scene/Only.h"

#include <string>

/// The signs beside a player's name.
class BadgesSystem : public Component {
public:
    static inline Only<BadgesSystem> Instance;
    static inline bool isAdmin = false;

    std::string pinnedBadge; // which others see beside his name

    void LoadBadges() {}
};

class BadgeItem : public Component {
public:
    std::string id;

    void Setup(bool /*owned*/) {}
};
