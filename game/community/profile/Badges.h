#pragma once

#include "platform/scene/Only.h"

#include <string>
#include <vector>

/// The signs that players win, and show beside their names. That of a moderator makes one.
class BadgesSystem final : public Component {
public:
    static inline Only<BadgesSystem> Instance;
    static inline bool isAdmin = false;

    std::vector<std::string> ownedBadges;
    std::string pinnedBadge; // which others see beside his name

    void LoadBadges(); // as soon as the servers know who plays

    static void Describe(Description<BadgesSystem>&) {}
    void OnCreate() override { Instance = this; }

private:
    Routine Load();
};

class BadgeItem : public Component {
public:
    std::string id;

    void Setup(bool /*owned*/) {}
};
