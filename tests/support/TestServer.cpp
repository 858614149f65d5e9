#include "tests/support/TestServer.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

TestServer::TestServer(Answer answer) : answer(std::move(answer)), socket(::socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(socket, reinterpret_cast<sockaddr*>(&address), size);
    listen(socket, 16);
    getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
    port = ntohs(address.sin_port);
    thread = std::thread([this] { Serve(); });
}

TestServer::~TestServer() {
    isEnding = true;
    thread.join();
    close(socket);
}

std::string TestServer::Page(const std::string& body, const std::string& status) {
    return "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) +
           "\r\nConnection: close\r\n\r\n" + body;
}

/// Whether all has come that the request's own length announces.
static bool IsWhole(const std::string& request) {
    const std::size_t end = request.find("\r\n\r\n");
    if (end == request.npos) return false;
    const std::size_t length = request.find("Content-Length: ");
    return length > end || request.size() >= end + 4 + std::stoul(request.substr(length + 16));
}

void TestServer::Serve() {
    while (!isEnding) {
        pollfd waiting{socket, POLLIN, 0};
        if (poll(&waiting, 1, 20) <= 0) continue;
        const int client = accept(socket, nullptr, nullptr);
        std::string request;
        char piece[4096];
        for (ssize_t count; !IsWhole(request) && (count = read(client, piece, sizeof piece)) > 0;)
            request.append(piece, static_cast<std::size_t>(count));
        const std::string reply = answer(request);
        if (!reply.empty() && send(client, reply.data(), reply.size(), MSG_NOSIGNAL) < 0) isEnding = true;
        close(client);
    }
}
