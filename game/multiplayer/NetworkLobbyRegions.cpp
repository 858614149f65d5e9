#include "game/core/ConfigFile.h"
#include "game/multiplayer/NetworkLobby.h"
#include "platform/base/Debug.h"
#include "platform/device/Network.h"
#include "platform/scene/InBackground.h"
#include "platform/scene/WallClock.h"

/// Asks a server for its regions, and how far it is, beside whatever else the game does with others.
struct RegionProbe : RoomListener {
    explicit RegionProbe(const std::string& server) { client.ConnectToDirectory(server); }

    bool IsDone() {
        client.Dispatch();
        client.Flush();
        const bool isLate = RoomWire::Now() > began + 5;
        return client.RoundTrip() > 0 || client.State() == RoomState::Disconnected || isLate;
    }
    int Ping() const { return client.RoundTrip() > 0 ? client.RoundTrip() : 9999; }
    void OnRegions(const std::vector<RoomRegion>& regions) override { found = regions; }

    std::vector<RoomRegion> found;
    RoomClient client{*this};
    const double began = RoomWire::Now();
    const WallClock wallClock; // its answer takes as long as it takes
};

/// One search at a time, which always ends; until then whoever wants a connection waits.
Routine NetworkLobby::FindBestRegion() {
    co_await Until([] { return !ConfigFile::UserToken().empty(); }); // only who has signed in is told where rooms are
    if (FindingBestRegion) co_return;
    FindingBestRegion = true;
    co_await RealSeconds(1);
    co_await RenewPass(); // which says where the rooms are
    if (roomServer.empty()) {
        FindingBestRegion = false;
        co_return;
    }
    RegionProbe directory(roomServer);
    co_await Until([&directory] { return directory.IsDone(); });

    std::vector<Region> measured;
    for (const RoomRegion& region : directory.found) {
        measured.push_back({region.code, region.address, directory.Ping()});
        if (region.address.empty()) continue;
        RegionProbe probe(region.address);
        co_await Until([&probe] { return probe.IsDone(); });
        measured.back().ping = probe.Ping();
    }
    KeepRegions(measured);
    Debug::Log("Best region is ", region(), " ping : ", regions.empty() ? 0 : regions.front().ping);
    FindingBestRegion = false;
}

void NetworkLobby::KeepRegions(std::vector<Region> measured) {
    if (measured.empty()) return;
    std::ranges::stable_sort(measured, {}, &Region::ping);
    const auto chosen = std::ranges::find(regions, chosenServer, &Region::code);
    if (chosen != regions.end()) measured.insert(measured.begin(), *chosen);
    regions = std::move(measured);
}

int NetworkLobby::GetSignalStrength(std::string_view regionCode) {
    int place = 0;
    for (const Region& region : regions) {
        const bool isIt = std::ranges::equal(region.code, regionCode,
                                             [](unsigned char a, unsigned char b) { return a == std::tolower(b); });
        if (isIt) return std::min(place, 4);
        place += region.code != "none";
    }
    return 0;
}

// ---- Numbered servers ----

/// Until five numbers in all have led nowhere: one of them may be away for a day.
std::vector<NetworkLobby::Region> NetworkLobby::NumberedServers(const std::string& domain,
                                                                bool (*isThere)(const std::string& host)) {
    constexpr int most = 99; // in some domains every name leads somewhere
    std::vector<Region> found;
    for (int number = 1, missing = 0; missing < 5 && number <= most; ++number) {
        const std::string name = Text("srv", number);
        if (isThere(name + domain)) found.push_back({name, name + domain});
        else ++missing;
    }
    return found;
}

Routine NetworkLobby::FindServers() {
    co_await RenewPass(); // which says at which port the rooms are
    const std::string port = roomServer.substr(std::min(roomServer.rfind(':'), roomServer.size()));
    const auto search = [domain = ServersDomain()] { return NumberedServers(domain, Network::Knows); };
    servers = co_await OnItsOwnThread(search);
    for (Region& server : servers) server.address += port;
    for (std::size_t i = 0; i < servers.size(); ++i) {
        RegionProbe probe(servers[i].address);
        co_await Until([&probe] { return probe.IsDone(); });
        if (servers.empty()) co_return; // the game uses other services by now
        servers[i].ping = probe.client.RoundTrip();
    }
}

void NetworkLobby::ForgetServers() {
    Disconnect();
    pass.clear();
    roomServer.clear();
    passRenewed = 0;
    regions.clear();
    servers.clear();
    chosenServer.clear();
    LobbyRooms.Clear();
    RestartRoutine(getServerTime());
}

void NetworkLobby::UseServer(const Region& server) {
    std::erase_if(regions, [&server](const Region& known) { return known.code == server.code; });
    regions.insert(regions.begin(), server);
    chosenServer = server.code;
    Disconnect();
}

void NetworkLobby::LeaveChosenServer() {
    std::erase_if(regions, [](const Region& known) { return known.code == chosenServer; });
    chosenServer.clear();
}

bool NetworkLobby::IsInUse(const Region& server) const {
    return chosenServer.empty() ? server.address == roomServer : server.code == chosenServer;
}
