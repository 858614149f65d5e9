#pragma once

#include <string>
#include <string_view>

/// Where a connection for messages leads, and for whom. A server whose address names no port is looked for on the usual
/// ones in turn, until one of them answers.
class MessagingServer {
public:
    std::string Address(std::string_view path) const; // to try now

    /// The next connection is for who plays now, on the services that he uses now.
    void TakePlayer();
    bool IsForPlayer() const; // both are still the same

    /// To be told what the server said when a connection ended; nothing when that was wanted here.
    void OnEnd(std::string_view goodbye);
    bool isElsewhere = false; // the player uses another game now, and that one has the connection

    /// Whether a server refused the player because it knows somebody else by his id.
    static bool IsTaken(std::string_view goodbye) { return goodbye == "this is another player's id"; }

private:
    std::size_t port = 0;
    std::string user, services;
};
