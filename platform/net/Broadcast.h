#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// Short messages to every program on the local network that listens to the same port, this one included. Nothing here
/// waits. Whoever sends them may be anybody.
class Broadcast {
public:
    static constexpr std::size_t LongestMessage = 4048; // bytes; the rest is cut off

    explicit Broadcast(std::uint16_t port); // throws std::system_error when another program keeps it for itself
    ~Broadcast();
    Broadcast(const Broadcast&) = delete;

    void Say(std::string_view message) const;
    std::optional<std::string> Hear() const; // none: nothing has come

    static std::string AddressFor(const std::string& ownAddress); // "10.0.3.255" for "10.0.3.7"

private:
    const std::uint16_t port;
    const int line;
};
