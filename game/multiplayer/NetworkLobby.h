#pragma once

#include "game/multiplayer/RoomKeys.h"
#include "game/multiplayer/rooms/OpenRooms.h"
#include "platform/net/Rooms.h"
#include "platform/render/Texture.h"
#include "platform/scene/Only.h"
#include "platform/scene/Time.h"

struct OnlineGame;

/// The game's hub for playing with others, there from its start to its end. It finds the way to them, makes rooms, and
/// keeps what these tell about themselves up to date. What happens in a room is heard through Rooms, and through the
/// events here once the hub has done its part.
///
/// A menu's way into a room:
///
///     co_await NetworkLobby::Instance->ReachLobby();
///     lobby.FillPlayerProperties();
///     Rooms::Client().JoinRoom(name, password); // then OnJoinRoomCallback or OnJoinRoomFailedCallback
class NetworkLobby : public Component {
public:
    static inline Only<NetworkLobby> Instance;

    static bool IsMultiplayer() { return Rooms::AreConnected(); }

    // ---- What the servers say about playing together ----
    static inline double version = -1; // of what games say to each other; -1: no server has answered yet
    static inline bool UseWebRooms = false;
    static inline bool EnableSwitchMasterServer = true;
    static inline int FindMatchRangRetryCount = 4;
    static inline float Range1 = 100, Range2 = 1000, Range3 = 10000; // ranks that play together
    static std::string serviceVersion();                             // only players with the same one meet
    static constexpr const char* DevicePlatform = "ANDROID";

    // ---- What the menus choose ----
    static inline std::vector<std::string> IgnoreRooms; // a quick game doesn't lead there
    static const std::string& guiState() { return latestGuiState; }
    static void SetGuiState(const std::string& menu); // who wants a connection; empty again in the garage

    // ---- The way there ----
    static bool RequireConnection(); // somebody has to call Connect()
    static void Connect() { Connect(region()); }
    static void Connect(const std::string& region); // takes a while; the state is Rooms::Client().State()
    void Disconnect() { Rooms::Client().Disconnect(); }

    /// Connects if need be, until the player is in the lobby: that region's, or any. Who is in a room has to leave it
    /// first.
    Routine ReachLobby(std::string wantedRegion = "");
    static constexpr float patience = 10; // seconds; then the player is told that there is a problem

    /// Follows the rooms of all regions for as long as it runs (NetworkLobbyWeb.cpp).
    static Routine DoFetchingWebRooms();

    /// Keeps LobbyRooms true for a page that runs it, wherever the rooms are told of.
    static Routine WatchRooms();

    static inline OpenRooms LobbyRooms; // as long as he is in the lobby, or follows those of all regions
    static inline Event<> OnRoomListCallback;

    static inline Event<> OnJoinRoomCallback, OnLeftRoomCallback;
    static inline Event<RoomFarewell> OnDisconnectedCallback;
    static inline Event<RoomRefusal, std::string> OnCreateRoomFailedCallback, OnJoinRoomFailedCallback;
    static inline Event<std::string> OnCustomAuthenticationFailedCallback;
    static inline Event<> OnShutOut; // trying again wouldn't help; the player has been told why

    // ---- Regions (NetworkLobbyRegions.cpp) ----
    struct Region {
        std::string code, address;
        int ping = 0; // milliseconds
    };
    static inline std::vector<Region> regions; // the quickest first
    static inline bool FindingBestRegion = false;
    static std::string region() { return regions.empty() ? "eu" : regions.front().code; } // the best one
    static int GetSignalStrength(std::string_view regionCode); // 0: the quickest, or unknown; 4: slow
    Routine FindBestRegion();

    /// Who runs many servers may number them: "srv1", "srv2", … in the domain of the services that the game asks.
    static inline std::vector<Region> servers; // that were found, by number
    static std::string ServersDomain();        // as ".tolvane.example"; empty: the services have no such name
    static std::vector<Region> NumberedServers(const std::string& domain, bool (*isThere)(const std::string& host));
    Routine FindServers();                // then how far each of them is; 0: nobody answers there
    void UseServer(const Region& server); // for the rooms that the player opens, until the game ends

    // ---- Rooms (NetworkLobbyRooms.cpp) ----
    struct NewRoom {
        explicit NewRoom(std::string track) : track(std::move(track)) {}

        std::string track, password;
        std::string name;          // empty: one that nobody else has
        bool isPro = false;        // shows everybody the driver's view only
        bool cyclesMaps = false;   // plays each match somewhere else
        bool beginsAtOnce = false; // its match; whoever joins goes there, too
        int seconds = 0;           // that a match lasts; 0: the usual time
        RoomWish rather;           // see RoomClient::CreateRoom
    };
    /// With the mode and difficulty that GameManager has.
    Routine Create_Room(NewRoom wanted);

    /// The room as it is announced to others. Empty name: in none.
    struct Room {
        std::string Name;
        bool SessionIsBlocked = false, GameIsPlaying = false;
        int PlayersCount = 0, MaxPlayers = 0;
        double Version = 0;
        std::string RoomType, Password; // "*": it has one
        bool CycleMaps = false;
        double LastUpdate = 0; // when it was heard of, in real time

        static void Describe(Description<Room>& room);
    };
    Room MyRoom;
    void UpdateMyRoom();

    // ---- Neighbours: games on one local network tell each other of their rooms (NetworkLobbyNeighbours.cpp) ----
    static inline std::vector<Room> LanRooms;
    static bool isLocalRoom(std::string_view name);
    static void HearOf(std::string_view announcement, double now);
    static void ForgetSilentRoom(double now);
    bool DisableLanRooms = false;

    static void FillPlayerProperties(); // before a room is made or joined, so that the others know him at once
    static void calculateRoomProperties(RoomProperties& table); // what follows from who is in the room
    static void SetFootballTeam(RoomPlayer& player);            // the smaller one, unless he has one

    /// Who looked on because the room was full drives in the next match when somebody has left.
    void TakeFreeSeat();

    void SetPlayerInfo(const std::string& name, const std::string& state); // of this player, for the others
    void TellPing();                                                       // this player's, likewise
    static int GetPlayerPing(const RoomPlayer& player);
    static TexturePtr FaceOf(const RoomPlayer& player); // his picture, or else the flag of his country

    // ---- Who leads ----
    static std::vector<RoomPlayer*> GetRanking();  // the best score last
    static int GetPlace(const RoomPlayer& player); // 1: the best
    static std::vector<RoomPlayer*> GetPlayersSortedByServersTimes();

    // ---- Into a match and out (NetworkLobbyStart.cpp) ----
    /// Loads the track of the match that this room plays. What the others say meanwhile waits until the session is
    /// there. Who joins a room whose match goes on is led there by itself.
    Routine LoadLevel(std::string track);

    /// One press leads into a game that goes on, with drivers like him if there are any, else into a new one, where
    /// others find him (QuickPlay.cpp).
    void StartQuickPlay(const OnlineGame& game);
    void StopQuickPlay(); // leaves the player in the garage

    /// In a room whose match hasn't begun everybody says when he is ready, by the state "DoStartGame". From the
    /// master's word on it begins when all are, or at the end of a count.
    static bool IsReady(const RoomPlayer& player);
    static bool allPlayersAreReadyToStart();
    int serverCounter = -1; // seconds that are left; -1: nobody counts

    // ---- The clock that all machines share, in milliseconds (NetworkLobbyTime.cpp) ----
    static std::int64_t NowMillSecs(); // this machine's, since the year 1
    static std::int64_t ServerTime();  // since 1970; before the servers have answered, since the room began
    static std::int64_t ServerTimeSeconds() { return ServerTime() / 1000; }
    static void SetServerTime(std::string_view milliseconds);
    Routine getServerTime();
    Routine getMyCountry();

    // ---- What the hub is doing ----
    void NextState(const std::string& name);
    std::string state;
    bool serverStarted = false, isLoading = false; // a match's level
    float timeAtServerStart = -1;

    void OnLevelLoaded();

    // ---- Calls from the hubs of others ----
    void setPlayerInfo(RoomPlayer* player, std::string name, std::string newState);
    void setPlayerPing(RoomPlayer* player, std::string name, int ping);
    void playerIsReadyToStart(RoomPlayer* player, std::string name);
    void ServerCountToStart(int count);
    void LoadMatch();
    void changeSendRate(int perSecond);

    static void Describe(Description<NetworkLobby>& lobby);
    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;

private:
    Routine LookRound();
    void KeepLead();
    Routine BroadcastRoomName();
    Routine ConnectTo(std::string region);
    Routine RenewPass();
    static bool IsInMatch();
    Routine InitState();
    Routine EndState();
    Routine DoStartGame();

    Routine QuickPlay(const OnlineGame* game);
    Routine OpenRoom(const OnlineGame* game);
    Routine GoOnAlone(std::string scene, std::string reason);
    void OnSceneLoaded(const std::string& scene);
    void OnJoinedLobby();
    void OnRoomList(const std::vector<RoomListing>& changed);
    void OnJoinedRoom();
    void OnLeftRoom();
    void OnDisconnected(RoomFarewell why);
    void ShutOut(const std::string& reason);
    void OnRefused(RoomRefusal code, const std::string& text);
    void OnPlayerEntered(RoomPlayer& player);
    void OnPlayersChanged();
    void OnPlayerChanged(RoomPlayer& player, const RoomProperties& changed);
    void OnMasterChanged(RoomPlayer& master);

    static inline std::string latestGuiState;
    std::string pass, roomServer; // with which, and where, the rooms let him in
    std::string connectedRegion;  // latest
    double passRenewed = -1e9;    // real time
    double lastSaid = -1e9;       // real time, see KeepLead
    RoutineHandle connecting, stateRoutine;
};
