#pragma once

#include <cstdio>

/// The game's own services, for when the table "servers" names no others. They run beside the game and end with it;
/// without them it goes on as without a network.
class LocalServices {
public:
    void Start();
    void WaitUntilReady(); // before anybody asks them

private:
    std::FILE* output = nullptr; // whose first line says where they answer
};
