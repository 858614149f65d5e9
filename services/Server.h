#pragma once

#include "services/Store.h"

#include <memory>
#include <string>

/// Answers over HTTP. Every request has a few seconds and a few megabytes; what is larger, slower or damaged gets an error
/// and costs nothing.
class Server {
public:
    /// Port 0 takes a free one.
    Server(Store& store, const std::string& address, unsigned short port);
    ~Server();

    unsigned short Port() const;
    void Run();  // until Stop()
    void Stop(); // from any thread

private:
    struct Network;
    std::unique_ptr<Network> network;
};
