#include "platform/net/Broadcast.h"

#include "platform/device/Network.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <system_error>
#include <unistd.h>

static sockaddr_in AddressOf(const std::string& host, std::uint16_t port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    address.sin_addr.s_addr = host.empty() ? INADDR_ANY : inet_addr(host.c_str());
    return address;
}

Broadcast::Broadcast(std::uint16_t port)
    : port(port), line(socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
    const int yes = 1;
    setsockopt(line, SOL_SOCKET, SO_BROADCAST, &yes, sizeof yes);
    setsockopt(line, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes); // several games on one machine
    const sockaddr_in address = AddressOf("", port);
    if (bind(line, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) return;
    const std::system_error error(errno, std::generic_category(), "port " + std::to_string(port));
    close(line);
    throw error;
}

Broadcast::~Broadcast() { close(line); }

std::string Broadcast::AddressFor(const std::string& ownAddress) {
    return ownAddress.substr(0, ownAddress.rfind('.')) + ".255";
}

void Broadcast::Say(std::string_view message) const {
    const sockaddr_in address = AddressOf(AddressFor(Network::Address()), port);
    sendto(line, message.data(), message.size(), 0, reinterpret_cast<const sockaddr*>(&address), sizeof address);
}

std::optional<std::string> Broadcast::Hear() const {
    std::string message(LongestMessage, '\0');
    const ssize_t length = recv(line, message.data(), message.size(), 0);
    if (length < 0) return {};
    message.resize(static_cast<std::size_t>(length));
    return message;
}
