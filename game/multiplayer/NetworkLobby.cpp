#include "game/multiplayer/NetworkLobby.h"

#include "game/backend/Ask.h"
#include "game/backend/messages/StartUp.h"
#include "game/community/profile/Badges.h"
#include "game/core/ConfigFile.h"
#include "game/core/scene/IsGarage.h"
#include "game/core/storage/SharedValues.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/social/players/AvatarManager.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Debug.h"
#include "platform/device/Network.h"
#include "platform/net/NetworkView.h"
#include "platform/scene/Scene.h"

static const Register<NetworkLobby> registerLobby;

void NetworkLobby::Describe(Description<NetworkLobby>& lobby) {
    using L = NetworkLobby;
    lobby.Fields<&L::DisableLanRooms>();
    lobby.Calls<&L::setPlayerInfo, &L::setPlayerPing, &L::changeSendRate, &L::playerIsReadyToStart,
                &L::playerIsNotReady>();
    lobby.Messages<&L::ReturnToMatch>();
    lobby.MasterCalls<&L::ServerCountToStart, &L::LoadMatch>();
}

void NetworkLobby::OnCreate() {
    if (Instance && Instance.Get() != this) return object.Destroy(); // garages may bring one of their own
    Instance = this;
    Scene::loaded.Listen(*this, &NetworkLobby::OnSceneLoaded);
    Rooms::joinedLobby.Listen(*this, &NetworkLobby::OnJoinedLobby);
    Rooms::roomsChanged.Listen(*this, &NetworkLobby::OnRoomList);
    Rooms::joinedRoom.Listen(*this, &NetworkLobby::OnJoinedRoom);
    Rooms::leftRoom.Listen(*this, &NetworkLobby::OnLeftRoom);
    Rooms::disconnected.Listen(*this, &NetworkLobby::OnDisconnected);
    Rooms::refused.Listen(*this, &NetworkLobby::OnRefused);
    Rooms::playerEntered.Listen(*this, &NetworkLobby::OnPlayerEntered);
    Rooms::playerLeft.Listen(*this, &NetworkLobby::OnPlayersChanged);
    Rooms::playerChanged.Listen(*this, &NetworkLobby::OnPlayerChanged);
    Rooms::masterChanged.Listen(*this, &NetworkLobby::OnMasterChanged);
    AvatarManager::OnAvatarChanged.Listen(*this, &NetworkLobby::TellSigns);
    BadgesUIHandler::OnBadgePinned.Listen(*this, &NetworkLobby::TellSigns);
}

void NetworkLobby::OnStart() {
    if (Instance.Get() != this) return;
    object.KeepAcrossScenes();
    NextState("InitState");
    StartRoutine(LookRound());
}

void NetworkLobby::OnFrame() {
    ForgetSilentRoom(Time::RealNow());
    KeepLead();
}

/// Others may take the lead from a master of whom they hear nothing. While he waits for a match he has nothing to say,
/// but is there.
void NetworkLobby::KeepLead() {
    RoomClient& client = Rooms::Client();
    if (isLoading || !Rooms::AreWeInside() || !client.IsMaster() || Time::RealNow() < lastSaid + 1) return;
    lastSaid = Time::RealNow();
    client.Publish(client.Me(), {});
}

/// As soon as there is a network: it may come later than the game.
Routine NetworkLobby::LookRound() {
    while (!Network::IsThere()) co_await RealSeconds(1);
    StartRoutine(getServerTime());
    StartRoutine(getMyCountry());
    StartRoutine(FindBestRegion());
    if (!DisableLanRooms) StartRoutine(BroadcastRoomName());
}

std::string NetworkLobby::serviceVersion() { return ConfigFile::underDebugging ? "4.0" : "3.0"; }

void NetworkLobby::SetGuiState(const std::string& origin) { Debug::Log("====================== _guiState ", origin); }

void NetworkLobby::OnSceneLoaded(const std::string& scene) {
    if (!IsGarage(scene)) {
        if (!Rooms::AreWeInside()) Disconnect(); // a page may have led there until now, and alone he can stop the time
        return OnLevelLoaded();
    }
    SetGuiState("");
    StopRoutines("QuickPlay");
    Rooms::Client().Resume(); // a match that was being loaded won't come
    if (UseWebRooms) StartRoutine(FindBestRegion());
}

void NetworkLobby::OnLevelLoaded() {
    RoomClient& client = Rooms::Client();
    if (IsMultiplayer()) client.Publish(client.Me(), {PlayerKeys::AnyLevelIsLoaded.Is(true)});
}

// ---- The way there ----

bool NetworkLobby::RequireConnection() {
    const RoomState now = Rooms::Client().State();
    return now <= RoomState::InDirectory || now == RoomState::Disconnected;
}

void NetworkLobby::Connect(const std::string& region) {
    if (!connecting.IsRunning()) connecting = StartRoutine(ConnectTo(region));
}

void NetworkLobby::Disconnect() {
    StopRoutine(connecting);
    Rooms::Client().Disconnect();
}

void NetworkLobby::DriveAlone() {
    RoomJoiner::Stop();
    StopRoutines("FindBestRegion");
    FindingBestRegion = false;
    isSearchDue = regions.empty();
    Disconnect();
}

Routine NetworkLobby::ConnectTo(std::string region) {
    RoomClient& client = Rooms::Client();
    co_await Until([&client] { return client.State() != RoomState::Disconnecting; });
    co_await RenewPass();
    if (pass.empty() || !RequireConnection()) co_return;
    connectedRegion = region;
    const auto known = std::ranges::find(regions, region, &Region::code);
    const bool isElsewhere = known != regions.end() && !known->address.empty();
    client.Connect(isElsewhere ? known->address : roomServer, {GameConfig::bundleIdentifier(), serviceVersion(), pass});
}

std::string NetworkLobby::ServersDomain() {
    const std::string host = Network::HostOf(ConfigFile::SERVER_URL());
    const bool isNumber = host.find_first_not_of("0123456789.") == host.npos;
    if (isNumber || host.find('.') == host.npos) return "";
    return host.starts_with("srv") ? host.substr(host.find('.')) : '.' + host;
}

/// It lasts ten minutes, and another server's room asks for it again. It also says what the player is called.
Routine NetworkLobby::RenewPass() {
    if (passRenewed > 0 && SinceStart() < passRenewed + 300'000 && playerName.Get() == passName) co_return;
    pass.clear();
    passRenewed = 0;
    if (ConfigFile::UserToken().empty()) co_return; // nobody has signed in yet
    const std::string name = playerName;
    const Questions::GetPass question{
        .userID = ConfigFile::UserId(), .accessToken = ConfigFile::UserToken(), .name = name};
    const auto reply = co_await Ask(question);
    if (!reply) {
        Debug::LogWarning("get_pass: ", reply.failure);
        if (reply.wasHeard) OnCustomAuthenticationFailedCallback.Raise(reply.failure);
        if (reply.wasHeard && !FindingBestRegion) // the player is waiting for it
            CallLater(0, [this] { ShutOut("NotAdmitted"); });
        co_await RealSeconds(2); // whoever wants to go on asks again then
        co_return;
    }
    pass = reply.pass;
    passName = name;
    roomServer = reply.rooms.starts_with(':') ? Network::HostOf(ConfigFile::SERVER_URL()) + reply.rooms : reply.rooms;
    passRenewed = SinceStart();
    Rooms::Client().Renew(pass);
}

Routine NetworkLobby::ReachLobby(std::string wantedRegion) {
    const double complaint = Time::RealNow() + patience;
    bool isTold = false;
    if (std::exchange(isSearchDue, false)) {
        StartRoutine(FindBestRegion());
        co_await NextFrame(); // in which it begins
    }
    RoomClient& client = Rooms::Client();
    if (!pass.empty() && playerName.Get() != passName) client.Disconnect(); // he is called something else by now
    if (!RequireConnection()) co_await RenewPass();
    if (!wantedRegion.empty() && wantedRegion != connectedRegion) client.Disconnect();
    std::optional<WaitingSign> sign;
    while (client.State() != RoomState::InLobby) {
        if (RequireConnection()) {
            const bool isBusy = Dialogs::lastMsg || Dialogs::lastProgress; // is asked something, or reads it already
            const auto left = static_cast<float>(complaint - Time::RealNow());
            if (IsGarage(Scene::Name()) && !isBusy && left > 0) sign.emplace(Dialogs::ShowConnecting(left));
            if (!FindingBestRegion) Connect(wantedRegion.empty() ? region() : wantedRegion);
        } else client.JoinLobby(); // once there is a server
        co_await RealSeconds(0.2f);
        if (isTold || Time::RealNow() < complaint || !IsGarage(Scene::Name())) continue;
        isTold = true;
        if (!pass.empty() && connectedRegion == chosenServer) LeaveChosenServer(); // the others are there
        Dialogs::ShowProblemInConnectingServer();
    }
}

/// Connections get lost, and who was refused by a room is in no lobby.
Routine NetworkLobby::WatchRooms() {
    if (UseWebRooms) co_await DoFetchingWebRooms();
    while (true) {
        co_await Instance->ReachLobby();
        OnRoomListCallback.Raise();
        co_await Until([] { return Rooms::Client().State() != RoomState::InLobby; });
    }
}

void NetworkLobby::OnJoinedLobby() {
    LobbyRooms.Clear(); // it tells of all of them now
    OnRoomListCallback.Raise();
}

void NetworkLobby::OnRoomList(const std::vector<RoomListing>& changed) {
    LobbyRooms.Update(changed);
    OnRoomListCallback.Raise();
}

/// Whoever tries to reach the others gives up. The reason is a dialog's name.
void NetworkLobby::ShutOut(const std::string& reason) {
    if (!IsGarage(Scene::Name())) return;
    StopQuickPlay();
    Dialogs::ShowLabelMesasge(reason);
    OnShutOut.Raise();
}

void NetworkLobby::OnDisconnected(RoomFarewell why) {
    if (!MyRoom.Name.empty()) NoteLoss(why); // else he is on his way
    MyRoom = {};
    farewell = why;
    passRenewed = 0; // the next server may have another address
    Rooms::Client().Me().properties.clear();
    if (why != RoomFarewell::Left && IsInMatch()) LeaveLostMatch();
    OnDisconnectedCallback.Raise(why);
    if (why == RoomFarewell::NotProven) {
        LeaveChosenServer(); // or he would be sent away wherever he could choose another one
        ShutOut("NotAdmitted");
    }
    if (why == RoomFarewell::OldGame) ShutOut("UpdateToJoin");
    if (why == RoomFarewell::OldServer) ShutOut("GameIsOldVersion");
    if (why == RoomFarewell::Replaced) ShutOut("PlaysElsewhere");
}

// ---- What the hub is doing ----

void NetworkLobby::NextState(const std::string& name) {
    static const std::map<std::string, Routine (NetworkLobby::*)(), std::less<>> routines = {
        {"InitState", &NetworkLobby::InitState},
        {"EndState", &NetworkLobby::EndState},
        {"DoStartGame", &NetworkLobby::DoStartGame}};
    if (name == state) Debug::LogWarning("Object ", object.name, " is already in ", state, " state ");
    StopRoutine(stateRoutine);
    state = name;
    const auto routine = routines.find(name);
    if (routine != routines.end()) stateRoutine = StartRoutine((this->*routine->second)());
    else Debug::LogWarning("state ", name, " for object ", object.name, " is not found ");
}

Routine NetworkLobby::InitState() {
    isLoading = false;
    co_await Seconds(0.5f);
    if (!Rooms::AreWeInside()) Disconnect(); // who begins in a room may be there already
}

Routine NetworkLobby::EndState() {
    co_await Seconds(0.1f);
    Disconnect();
}

void NetworkLobby::changeSendRate(int perSecond) {
    if (perSecond < 1 || perSecond > 100) return;
    Rooms::sendRate = static_cast<float>(perSecond);
    Debug::Log("send rate changed to : ", perSecond);
}
