#pragma once

#include <string>
#include <string_view>

/// Where a connection for messages leads. A server whose address names no port is looked for on the usual ones in turn,
/// until one of them answers.
class MessagingServer {
public:
    std::string Address(std::string_view path) const; // to try now
    void TryNextPort() { ++port; }                    // nobody was there, or the line broke

    /// Whether a server ended the connection because the player uses another game now, which has it instead.
    static bool IsElsewhere(std::string_view goodbye) { return goodbye.starts_with("the player has connected"); }

    /// Whether a server refused the player because it knows somebody else by his id.
    static bool IsTaken(std::string_view goodbye) { return goodbye == "this is another player's id"; }

private:
    std::size_t port = 0;
};
