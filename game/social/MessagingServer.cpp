#include "game/social/MessagingServer.h"

#include "game/core/ConfigFile.h"
#include "platform/base/Debug.h"

std::string MessagingServer::Address(std::string_view path) const {
    constexpr const char* Ports[] = {"80", "12008", "22008"};
    const std::string server = ConfigFile::SocketTo(ConfigFile::IM_DOMAIN());
    const bool hasPort = server.rfind(':') > server.find(':') || server.starts_with("wss:");
    return hasPort ? Text(server, path) : Text(server, ':', Ports[port % std::size(Ports)], path);
}

void MessagingServer::TakePlayer() {
    user = ConfigFile::UserId();
    services = ConfigFile::localServices;
}

bool MessagingServer::IsForPlayer() const {
    return user == ConfigFile::UserId() && services == ConfigFile::localServices;
}

void MessagingServer::OnEnd(std::string_view goodbye) {
    isElsewhere = goodbye.starts_with("the player has connected");
    if (!isElsewhere && !goodbye.empty()) ++port; // nobody was there, or the line broke
}
