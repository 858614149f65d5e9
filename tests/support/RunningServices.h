#pragma once

#include "services/Server.h"

#include <thread>

/// The game's own services, answering on this machine for as long as a test needs them.
class RunningServices {
public:
    explicit RunningServices(const std::filesystem::path& folder)
        : store(folder / "services.sqlite"), server(store, "127.0.0.1", 0), thread([this] { server.Run(); }) {}
    ~RunningServices() {
        server.Stop();
        thread.join();
    }

    unsigned short Port() const { return server.Port(); }
    std::string Address() const { return "http://127.0.0.1:" + std::to_string(Port()); }

    Store store; // what they remember

private:
    Server server;
    std::thread thread; // last: it uses the others
};
