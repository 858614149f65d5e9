#pragma once

#include <string>

class Network {
public:
    static bool IsThere();                         // this machine is connected to anything; nothing is sent to find out
    static std::string Address();                  // of this machine, IPv4; the loopback's only when there is no other
    static std::string HostOf(const std::string& address); // "192.168.1.5" in "http://192.168.1.5:12008/"
    static bool IsAtHome(const std::string& host); // such as any local network may have: "192.168.1.5", "anns-pc"
    static bool Knows(const std::string& host);    // takes a while, so ask in the background

    /// What the settings say: a machine without a network can still have services of its own to ask.
    enum class Setting { Auto, On, Off };
    static inline Setting setting = Setting::Auto;
};
