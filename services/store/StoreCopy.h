#pragma once

#include <string>

/// Nobody looks after the store of a player's own services. They keep a copy of it whenever they end, and go back to
/// that when the store is damaged.
class StoreCopy {
public:
    static void Keep(const std::string& store);
    static void UseIfDamaged(const std::string& store); // before anybody opens it
};
