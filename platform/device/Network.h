#pragma once

#include <string>

/// Whether this machine is connected to anything. Nothing is sent to find out.
class Network {
public:
    enum class State { None, Carrier, Local }; // Carrier: through a mobile phone company

    static State Current();
    static std::string Address();                  // of this machine, IPv4; the loopback's only when there is no other
    static bool IsAtHome(const std::string& host); // such as any local network may have: "192.168.1.5", "anns-pc"
    static bool Knows(const std::string& host);    // takes a while, so ask in the background

    /// What the settings say: a machine without a network can still have services of its own to ask.
    enum class Setting { Auto, On, Off };
    static inline Setting setting = Setting::Auto;
};
