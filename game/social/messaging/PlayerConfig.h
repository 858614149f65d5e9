#pragma once

#include <cstdint>
#include <string>

class Object;

/// What a moderator has forbidden the player. The servers refuse it, too; here pages learn to say so at once.
class PlayerConfig {
public:
    static inline bool isBanned = false; // from messages and all that needs them
    static inline bool reviewBan = false, avatarBan = false, giftBan = false;

    static inline std::string message; // why he is banned from messages
    static inline int banType = 0;     // 1: his account, 2: this machine

    static Object* TellWhy(); // in a dialog, with the time that is left

    static void SetTimeLeft(std::int64_t milliseconds);
    static std::string timeLeft(); // "3 day(s)"; empty when it is over
    static void EndIfOver();

    static void Reset(); // for another player
};
