#pragma once

#include "game/multiplayer/RoomKeys.h"
#include "game/multiplayer/ServerClock.h"
#include "game/multiplayer/rooms/OpenRooms.h"
#include "platform/net/Rooms.h"
#include "platform/scene/Only.h"
#include "platform/scene/Time.h"

struct OnlineGame;

/// The way to other players, from the game's start to its end: it connects the player, leads him into a room and on into
/// its match, and keeps true what he and his room tell about themselves. What else happens in a room is heard through
/// Rooms.
///
/// Three ways lead into a room:
///
///     hub.StartQuickPlay(game);                           // one press, into whatever room plays that game
///     co_await hub.Create_Room(NewRoom(track));           // one of his own
///
///     co_await hub.ReachLobby();                          // one that he picks among the LobbyRooms
///     NetworkLobby::FillPlayerProperties();
///     Rooms::Client().JoinRoom(name, password);           // then OnJoinRoomCallback or OnJoinRoomFailedCallback
///
/// The sections below come in the order in which a player meets them, and name their sources.
class NetworkLobby : public Component, public ServerClock {
public:
    static inline Only<NetworkLobby> Instance;

    /// There is a line to others. In a level that means: he is in their room, for who drives alone has none.
    static bool IsMultiplayer() { return Rooms::AreConnected(); }

    // ---- To the lobby, where rooms are told of (NetworkLobby.cpp) ----

    /// Connects if need be, until the player is there: in that region's lobby, or any. Who is in a room has to leave it
    /// first.
    Routine ReachLobby(std::string wantedRegion = "");
    static constexpr float patience = 10; // seconds; then the player is told that there is a problem
    void Disconnect();                    // or give up connecting
    void DriveAlone();                    // the same, and the search for the best region waits until he turns to others

    static inline Event<RoomFarewell> OnDisconnectedCallback;
    static inline Event<std::string> OnCustomAuthenticationFailedCallback;
    static inline Event<> OnShutOut; // trying again wouldn't help; the player has been told why

    /// Asks whoever has lost his room with the connection whether he wants back to the others. False: nobody is there.
    bool AskBack();

    // ---- Rooms that he can join ----

    /// Keeps LobbyRooms true for a page that runs it, wherever the rooms are told of.
    static Routine WatchRooms();
    static Routine DoFetchingWebRooms(); // the same for the rooms of all regions (NetworkLobbyWeb.cpp)
    static inline OpenRooms LobbyRooms;  // as long as one of these runs, or he is in the lobby
    static inline Event<> OnRoomListCallback;

    /// A room as games on one local network announce it to each other (NetworkLobbyNeighbours.cpp).
    struct Room {
        std::string Name; // empty: none
        bool SessionIsBlocked = false, GameIsPlaying = false;
        int PlayersCount = 0, MaxPlayers = 0;
        double Version = 0;
        std::string RoomType, Password; // "*": it has one
        bool CycleMaps = false, ProMode = false;
        std::string PlayerName = {}, Country = {}, GameTrack = {}; // its master, and where it drives
        std::string ServerName = {};                               // what he calls it
        std::string Services = {}; // where it is; empty: here, or where nobody else gets in
        double LastUpdate = 0;     // when it was heard of, in real time

        static void Describe(Description<Room>& room);
    };
    static inline std::vector<Room> LanRooms;
    static bool isLocalRoom(std::string_view name);
    static std::vector<RoomListing> RoomsElsewhere(); // of neighbours with other services, who let him in
    static OpenRooms AllRooms();                      // with those of the lobby
    bool DisableLanRooms = false;

    // ---- Into a room (NetworkLobbyRooms.cpp, QuickPlay.cpp) ----

    /// One press leads into a game that goes on, with drivers like him if there are any, else into a new one, where
    /// others find him.
    void StartQuickPlay(const OnlineGame& game);
    void StopQuickPlay();                               // leaves the player in the garage
    static inline std::vector<std::string> IgnoreRooms; // it doesn't lead there

    struct NewRoom {
        explicit NewRoom(std::string track) : track(std::move(track)) {}

        std::string track, password;
        std::string name;          // empty: one that nobody else has
        std::string title;         // for people to read
        bool isPro = false;        // shows everybody the driver's view only
        bool cyclesMaps = false;   // plays each match somewhere else
        bool beginsAtOnce = false; // its match; whoever joins goes there, too
        int seconds = 0;           // that a match lasts; 0: the usual time
        RoomWish rather;           // see RoomClient::CreateRoom
    };
    /// Of the room type that GameManager has.
    Routine Create_Room(NewRoom wanted);

    static void FillPlayerProperties();                 // before he joins one, so that the others know him at once
    static void SetGuiState(const std::string& origin); // the menu that leads there, for the log; none in the garage

    static inline Event<> OnJoinRoomCallback, OnLeftRoomCallback;
    static inline Event<RoomRefusal, std::string> OnCreateRoomFailedCallback, OnJoinRoomFailedCallback;

    // ---- Who is there (NetworkLobbyRooms.cpp) ----
    static int GetPlayerPing(const RoomPlayer& player);
    static int CountDrivers();                     // the others look on
    static std::vector<RoomPlayer*> GetRanking();  // the best score last
    static int GetPlace(const RoomPlayer& player); // 1: the best
    static std::vector<RoomPlayer*> GetPlayersSortedByServersTimes();

    // What this player tells the others.
    void OnSendRateChanged(int perSecond); // for all, by the master: how often cars say where they are, 1 to 100
    void SetPlayerInfo(const std::string& name, const std::string& state);
    void TellPing();
    Routine TellName();  // he has another one now
    void TellSigns();    // the same for his picture and badge
    void TakeFreeSeat(); // who looked on because the room was full drives in the next match when somebody has left

    // ---- Into the match (NetworkLobbyStart.cpp) ----

    /// In a room whose match hasn't begun everybody says when he is ready, by the state "DoStartGame". From the
    /// master's word on it begins when all are, or at the end of a count.
    void NextState(const std::string& name);
    static bool IsReady(const RoomPlayer& player);
    void TakeBackReady();
    int serverCounter = -1; // seconds that are left; -1: nobody counts

    /// Loads the track of the match that this room plays. What the others say meanwhile waits until the session is
    /// there. Who joins a room whose match goes on is led there by itself.
    Routine LoadLevel(std::string track);
    bool isLoading = false;
    void OnLevelLoaded(); // tells the others that he is there

    // ---- Regions and servers (NetworkLobbyRegions.cpp) ----
    struct Region {
        std::string code, address;
        int ping = 0; // milliseconds
    };
    static inline std::vector<Region> regions; // the quickest first
    static inline bool FindingBestRegion = false;
    static std::string region() { return regions.empty() ? "eu" : regions.front().code; } // the best one
    static int GetSignalStrength(std::string_view regionCode); // 0: the quickest, or unknown; 4: slow

    /// Who runs many servers may number them: "srv1", "srv2", … in the domain of the services that the game asks.
    static inline std::vector<Region> servers; // that were found, by number
    static std::string ServersDomain();        // as ".tolvane.example"; empty: the services have no such name
    Routine FindServers();                     // then how far each of them is; 0: nobody answers there
    void UseServer(const Region& server);      // for the rooms that the player opens, until the game ends
    bool IsInUse(const Region& server) const;

    void ForgetServers(); // since the game uses other services from now on

    // ---- What the servers say about playing together ----
    static inline double version = -1; // of what games say to each other; -1: no server has answered yet
    static inline bool UseWebRooms = false;
    static inline bool EnableSwitchMasterServer = true;
    static inline int FindMatchRangRetryCount = 4;
    static inline float Range1 = 100, Range2 = 1000, Range3 = 10000; // ranks that play together
    static std::int32_t GroupOf(float rank, float range);            // the number of its group, by such a range
    static std::string serviceVersion();                             // only players with the same one meet
    static constexpr const char* DevicePlatform = "ANDROID";

    // ---- Steps that can be tried by themselves ----
    static void KeepRegions(std::vector<Region> measured);         // with the server that the player has chosen
    static void HearOf(std::string_view announcement, double now); // of a neighbour's room
    static void ForgetSilentRoom(double now);
    static std::vector<Region> NumberedServers(const std::string& domain, bool (*isThere)(const std::string& host));
    static void calculateRoomProperties(RoomProperties& table); // what follows from who is in the room
    static void SetFootballTeam(RoomPlayer& player);            // the smaller one, unless he has one
    static void EvenFootballTeams();                            // before a new match: players may have left

    static void Describe(Description<NetworkLobby>& lobby);
    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;

private:
    Routine LookRound();     // as soon as there is a network: the next four
    Routine getServerTime(); // (NetworkLobbyTime.cpp)
    Routine getMyCountry();
    Routine FindBestRegion();
    Routine BroadcastRoomName();

    static bool RequireConnection(); // somebody has to call Connect()

    void Connect(const std::string& region); // takes a while; the state is Rooms::Client().State()
    Routine ConnectTo(std::string region);
    Routine RenewPass();
    void ShutOut(const std::string& reason);
    static void LeaveChosenServer();

    Routine QuickPlay(const OnlineGame* game);
    Routine OpenRoom(const OnlineGame* game);
    Routine GoOnAlone(std::string scene, std::string reason);
    void LeaveLostMatch();
    void NoteLoss(RoomFarewell why);
    void ReturnToMatch();
    static bool IsInMatch();
    static bool allPlayersAreReadyToStart();
    void UpdateMyRoom();
    void KeepLead();

    Routine InitState();
    Routine EndState();
    Routine DoStartGame();

    // What Rooms tells.
    void OnSceneLoaded(const std::string& scene);
    void OnJoinedLobby();
    void OnRoomList(const std::vector<RoomListing>& changed);
    void OnJoinedRoom();
    void OnLeftRoom();
    void OnDisconnected(RoomFarewell why);
    void OnRefused(RoomRefusal code, const std::string& text);
    void OnPlayerEntered(RoomPlayer& player);
    void OnPlayersChanged();
    void OnPlayerChanged(RoomPlayer& player, const RoomProperties& changed);
    void OnMasterChanged(RoomPlayer& master);

    // Calls from the hubs of others.
    void setPlayerInfo(RoomPlayer* player, std::string name, std::string newState);
    void setPlayerPing(RoomPlayer* player, std::string name, int ping);
    void playerIsReadyToStart(RoomPlayer* player, std::string name);
    void playerIsNotReady();
    void ServerCountToStart(int count);
    void LoadMatch();
    void changeSendRate(int perSecond);
    void TellSendRate();

    Room MyRoom;                            // as the neighbours hear of it
    bool hasCompany = false;                // in the room
    RoomListing lostRoom;                   // where others still are since the connection was lost; no name: nowhere
    std::string lostPassword;               // by which he came in
    bool wasForEvent = false;               // of his club, what he played there
    RoomFarewell farewell = {};             // why the latest connection has ended
    static inline std::string chosenServer; // its code; empty: the player leaves that to the game
    std::string pass, roomServer;           // with which, and where, the rooms let him in
    std::string passName;                   // as whom
    std::string connectedRegion;            // latest
    bool isSearchDue = false;               // for the best region, since the player drove off before it was found
    std::int64_t passRenewed = 0;           // by SinceStart(), as passes age while this machine sleeps; 0: it has to be
    double lastSaid = -1e9;                 // real time, see KeepLead
    std::string state;                      // latest
    RoutineHandle connecting, stateRoutine, quickPlay;
};
