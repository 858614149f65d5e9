#include "game/core/ConfigFile.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/startup/NetworkChecker.h"
#include "platform/net/Web.h"

void NetworkChecker::Visit(const std::string& services) {
    if (services == ConfigFile::localServices) return;
    if (!home) home = ConfigFile::localServices;
    UseServices(services);
    StopRoutine(visit);
    visit = StartRoutine(ReturnWhenSilent());
}

void NetworkChecker::GoHome() {
    StopRoutine(visit);
    if (!home) return;
    const std::string before = *std::exchange(home, std::nullopt);
    UseServices(ConfigFile::ownServices.empty() ? before : ConfigFile::ownServices); // which may have moved meanwhile
}

/// All that has to do with others begins anew there: it is asked what holds today, then the player signs in.
void NetworkChecker::UseServices(const std::string& address) {
    Debug::Log("the services are ", address);
    ConfigFile::localServices = address;
    ForgetRemoteVariables();
    variablesFetched = false;
    SignInCallBack.Raise();
    if (NetworkLobby::Instance) NetworkLobby::Instance->ForgetServers();
    RestartRoutine(GetConfigVariables());
}

Routine NetworkChecker::ReturnWhenSilent() {
    for (int silent = 0; silent < 3;) {
        co_await RealSeconds(5);
        const WebReply reply = co_await WebRequest(ConfigFile::SERVER_URL() + "get_time.jsp", 5);
        silent = reply.error.empty() ? 0 : silent + 1;
    }
    CallLater(0, [this] { GoHome(); });
}
