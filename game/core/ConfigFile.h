#pragma once

#include <string>

/// Where the servers are, who plays, and what the rest of the game must know of both. The addresses stand in the table
/// "servers"; ask for them each time, because they change with the network.
class ConfigFile {
public:
    // Addresses that end with "/": a request's name follows.
    static std::string SERVER_URL();              // players, boards, rewards, records
    static std::string InformationServer();       // configuration, news, support, crashes
    static std::string InAppVerificationServer(); // sign-in, clubs, competitions
    static std::string StoreServer();             // gifts
    static std::string REVIEW_SERVER_URL();       // reviews, reports
    static std::string BoardServer();             // pictures for boards beside the roads
    // Hosts.
    static std::string SEARCH_DOMAIN();
    static std::string IM_DOMAIN(); // messages between players
    static std::string WEBROOMS_DOMAIN();
    /// One that begins with "/" is on our own servers.
    static std::string AddressOf(const std::string& address);
    // "http://host" and "ws://host", or "https://" and "wss://" when our services are encrypted.
    static std::string HttpTo(const std::string& host);
    static std::string SocketTo(const std::string& host);
    // Whole addresses.
    static std::string Ad_URL();
    static std::string InstallTracking_URL();
    static std::string Invitations(); // where friends come who follow one
    static std::string IP4Test();
    static std::string IP6Test();
    static std::string PublicPage();    // answers as long as there is an internet; none: any network will do
    static std::string GooglePlayUrl(); // where players get the newest game

    /// Where players reach those who make the game: a page, or a mail address; empty when there is none of that name.
    static std::string Contact(std::string_view name);

    /// "http://127.0.0.1:4242". Addresses in the table that name no server lead there.
    static inline std::string localServices;
    static inline std::string ownServices; // those that this game has started, if any
    static bool AreServicesOwn() { return SERVER_URL().starts_with(ownServices + '/'); }

    static std::string UserId(); // of the last one who signed in, else the machine's
    static void SetUserId(const std::string& id);

    // From the sign-in; empty without one.
    static std::string& UserName();
    static std::string& UserToken();
    static std::string& UserEmail();

    static constexpr const char* AppName = "Tolvane";
    static constexpr const char* defaultNumberPlate = "Tolvane";
    static constexpr const char* defaultFlag = "RX"; // of a player whose country isn't known

    // Switches that the servers set.
    static inline bool IOSUnderReview = false; // no sign-in is needed
    static inline bool underDebugging = false; // developers play apart from others
};

/// What this build is, as the table "GameConfig" says. Servers ask for it as "bundle" and "bundle_version".
class GameConfig {
public:
    static const std::string& bundleIdentifier();
    static const std::string& bundleVersion();
    static int androidBundleVersionCode(); // counts the builds
};
