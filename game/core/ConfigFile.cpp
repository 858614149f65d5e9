#include "game/core/ConfigFile.h"

#include "game/core/Reachability.h"
#include "game/core/storage/CheckedPreferences.h"
#include "platform/base/Table.h"
#include "platform/device/Device.h"

namespace {

struct Servers {
    std::string game, information, verification, store, review, boards;
    std::string searchHost, messagesHost, roomsHost;
    std::string advert, ip4Test, ip6Test, publicPage, gamePage, installs, invitations;

    static void Describe(Description<Servers>& servers) {
        using S = Servers;
        servers.Fields<&S::game, &S::information, &S::verification, &S::store, &S::review, &S::boards, &S::searchHost,
                       &S::messagesHost, &S::roomsHost, &S::advert, &S::ip4Test, &S::ip6Test, &S::publicPage,
                       &S::gamePage, &S::installs, &S::invitations>();
    }
};

struct Called {
    std::string name, address;

    static void Describe(Description<Called>& called) { called.Fields<&Called::name, &Called::address>(); }
};

struct ServersTable {
    Servers usual, ip6;
    std::vector<Called> contacts;

    static void Describe(Description<ServersTable>& table) {
        table.Fields<&ServersTable::usual, &ServersTable::ip6, &ServersTable::contacts>();
    }
};
const RegisterTable<ServersTable> registerServers("servers");

struct Build {
    std::string bundleIdentifier, bundleVersion;
    int androidBundleVersionCode = 0;

    static void Describe(Description<Build>& build) {
        build.Fields<&Build::bundleIdentifier, &Build::bundleVersion, &Build::androidBundleVersionCode>();
    }
};
const RegisterTable<Build> registerBuild("GameConfig");

/// Servers that IPv6 reaches under the same name have one entry only.
std::string Address(std::string Servers::*server) {
    const auto& table = Table<ServersTable>("servers");
    const std::string& ip6 = table.ip6.*server;
    const std::string& address = IPv6Checker::IsIP6Only && !ip6.empty() ? ip6 : table.usual.*server;
    return ConfigFile::AddressOf(address);
}

/// Without a name it is this machine, too.
std::string Host(std::string Servers::*server) {
    std::string host = Address(server);
    const std::size_t scheme = ConfigFile::localServices.find("//");
    return host.empty() && scheme != host.npos ? ConfigFile::localServices.substr(scheme + 2) : host;
}

} // namespace

std::string ConfigFile::SERVER_URL() { return Address(&Servers::game); }
std::string ConfigFile::InformationServer() { return Address(&Servers::information); }
std::string ConfigFile::InAppVerificationServer() { return Address(&Servers::verification); }
std::string ConfigFile::StoreServer() { return Address(&Servers::store); }
std::string ConfigFile::REVIEW_SERVER_URL() { return Address(&Servers::review); }
std::string ConfigFile::BoardServer() { return Address(&Servers::boards); }
std::string ConfigFile::SEARCH_DOMAIN() { return Host(&Servers::searchHost); }
std::string ConfigFile::IM_DOMAIN() { return Host(&Servers::messagesHost); }
std::string ConfigFile::WEBROOMS_DOMAIN() { return Host(&Servers::roomsHost); }
std::string ConfigFile::AddressOf(const std::string& address) {
    return address.starts_with('/') ? localServices + address : address;
}
static bool IsEncrypted(const std::string& host) { return ConfigFile::localServices == "https://" + host; }
std::string ConfigFile::HttpTo(const std::string& host) { return (IsEncrypted(host) ? "https://" : "http://") + host; }
std::string ConfigFile::SocketTo(const std::string& host) { return (IsEncrypted(host) ? "wss://" : "ws://") + host; }
std::string ConfigFile::Ad_URL() { return Address(&Servers::advert); }
std::string ConfigFile::InstallTracking_URL() { return Address(&Servers::installs); }
std::string ConfigFile::Invitations() { return Address(&Servers::invitations); }
std::string ConfigFile::IP4Test() { return Address(&Servers::ip4Test); }
std::string ConfigFile::IP6Test() { return Address(&Servers::ip6Test); }
std::string ConfigFile::GooglePlayUrl() { return Address(&Servers::gamePage); }
std::string ConfigFile::PublicPage() { return Address(&Servers::publicPage); }

std::string ConfigFile::Contact(std::string_view name) {
    const auto& contacts = Table<ServersTable>("servers").contacts;
    const auto found = std::ranges::find(contacts, name, &Called::name);
    return found == contacts.end() ? "" : found->address;
}

std::string ConfigFile::UserId() { return EncryptedPlayerPrefs::GetString("currentProfile", Device::Id()); }
void ConfigFile::SetUserId(const std::string& id) { EncryptedPlayerPrefs::SetString("currentProfile", id); }

static std::string userName, userToken, userEmail;
std::string& ConfigFile::UserName() { return userName; }
std::string& ConfigFile::UserToken() { return userToken; }
std::string& ConfigFile::UserEmail() { return userEmail; }

const std::string& GameConfig::bundleIdentifier() { return Table<Build>("GameConfig").bundleIdentifier; }
const std::string& GameConfig::bundleVersion() { return Table<Build>("GameConfig").bundleVersion; }
int GameConfig::androidBundleVersionCode() { return Table<Build>("GameConfig").androidBundleVersionCode; }
