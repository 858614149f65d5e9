#include "game/multiplayer/rooms/RoomJoiner.h"

#include "game/community/clubs/ClubManager.h"
#include "game/core/ConfigFile.h"
#include "game/core/scene/IsGarage.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/rooms/OpenRooms.h"
#include "game/session/GoToFirstScene.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/Shutter.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/scene/Scene.h"

static const Register<RoomJoiner> registerRoomJoiner;

void RoomJoiner::Describe(Description<RoomJoiner>& joiner) {
    joiner.Messages<&RoomJoiner::OnPasswordSubmit, &RoomJoiner::OnPasswordCancel>();
}

void RoomJoiner::OnCreate() {
    RizidClubManager::playsForEvent = false; // unless his club leads him there
    if (latest) latest->object.DestroyNow(); // later it would end what he asks for in this very frame
    latest = this;
    NetworkLobby::OnJoinRoomCallback.Listen(*this, &RoomJoiner::OnJoined);
    NetworkLobby::OnJoinRoomFailedCallback.Listen(*this, &RoomJoiner::OnRefused);
    NetworkLobby::OnShutOut.Listen(*this, &RoomJoiner::GiveUp);
}

void RoomJoiner::Join(const RoomListing& room) {
    if (room.name == Rooms::Client().RoomName()) return;
    RoomJoiner& joiner = Object::Create("RoomJoiner").Add<RoomJoiner>();
    joiner.room = room;
    joiner.StartRoutine(joiner.Begin());
}

void RoomJoiner::Join(const std::string& room) {
    if (room == Rooms::Client().RoomName()) return; // he is there
    RoomJoiner& joiner = Object::Create("RoomJoiner").Add<RoomJoiner>();
    joiner.StartRoutine(joiner.Find(room));
}

void RoomJoiner::Return(const RoomListing& room, const std::string& password) {
    RoomJoiner& joiner = Object::Create("RoomJoiner").Add<RoomJoiner>();
    joiner.room = room;
    joiner.isKnown = true;
    joiner.StartRoutine(joiner.Enter(password));
}

void RoomJoiner::Stop() {
    if (!latest) return;
    latest->GiveUp();
    latest->object.DestroyNow(); // as above
}

Routine RoomJoiner::GoToGarage() {
    if (IsGarage(Scene::Name())) co_return;
    object.KeepAcrossScenes();
    GoToFirstScene::Leave();
    co_await Until([] { return IsGarage(Scene::Name()) && !Object::FindFirst<ShutterClass>(); });
}

/// Nobody shall be taken into a room that he has long forgotten.
void RoomJoiner::GiveUpLater() {
    StopRoutine(givingUp);
    givingUp = CallLater(NetworkLobby::patience + 1, [this] {
        if (!Rooms::AreConnected()) GetNoAnswer();
    });
}

/// Whoever was there before can try again for as long as he likes.
void RoomJoiner::GetNoAnswer() {
    GiveUp();
    if (isKnown) NetworkLobby::Instance->AskBack();
}

void RoomJoiner::GiveUp() {
    if (RoomKeys::Services.IsIn(room.properties)) NetworkChecker::Instance->GoHome();
    object.Destroy();
}

/// The lobby tells of its rooms soon after one has come in, some at a time. Until then nobody knows whether one is gone.
Routine RoomJoiner::Find(std::string name) {
    co_await GoToGarage();
    Rooms::Client().LeaveRoom();
    GiveUpLater();
    co_await NetworkLobby::Instance->ReachLobby();
    if (NetworkLobby::UseWebRooms) StartRoutine(NetworkLobby::DoFetchingWebRooms()); // it may be in another region
    sign.emplace("JoiningRoom");
    for (int wait = 0; wait < 15 && !NetworkLobby::LobbyRooms.Find(name); wait += NetworkLobby::LobbyRooms.AreTold()) {
        if (!Rooms::AreConnected()) {
            GiveUpLater();
            co_await NetworkLobby::Instance->ReachLobby();
        }
        co_await RealSeconds(0.2f);
    }
    sign.reset();
    const OpenRooms all = NetworkLobby::AllRooms(); // also where neighbours have other services
    if (const RoomListing* const found = all.Find(name)) {
        room = *found;
        co_await Begin();
    } else {
        Dialogs::CannotFindRoom();
        object.Destroy();
    }
}

Routine RoomJoiner::Begin() {
    co_await GoToGarage();
    if (room.isLocked) Dialogs::ShowEnterPasswordMessage(&object);
    else Check("");
}

void RoomJoiner::OnPasswordSubmit(std::string typed) { Check(typed); }

void RoomJoiner::Check(const std::string& password) {
    const std::string obstacle = OpenRooms::ObstacleTo(room);
    if (obstacle.empty()) return void(StartRoutine(Enter(password)));
    Dialogs::ShowLabelMesasge(obstacle);
    object.Destroy();
}

Routine RoomJoiner::Enter(std::string password) {
    Rooms::Client().LeaveRoom();
    GiveUpLater();
    const std::string services = RoomKeys::Services.In(room.properties);
    if (!services.empty()) {
        sign.emplace("JoiningRoom");
        NetworkChecker::Instance->Visit(services);
        co_await Until([] { return !ConfigFile::UserToken().empty(); });
    }
    co_await NetworkLobby::Instance->ReachLobby(RoomKeys::Region.In(room.properties));
    if (!services.empty() && services != ConfigFile::localServices) // they fell silent, and the game went home
        co_return OnLost(RoomFarewell::Lost);
    NetworkLobby::FillPlayerProperties();
    sign.emplace("JoiningRoom");
    Rooms::Client().JoinRoom(room.name, password);
    NetworkLobby::OnDisconnectedCallback.Listen(*this, &RoomJoiner::OnLost);
}

void RoomJoiner::OnDestroy() {
    if (Rooms::Client().State() == RoomState::Joining) Rooms::Client().Disconnect(); // he no longer wants to
}

/// No answer comes any more.
void RoomJoiner::OnLost(RoomFarewell) {
    Dialogs::ShowFailedToJoinRoom();
    GetNoAnswer();
}

/// The lobby leads on to a match that has begun.
void RoomJoiner::OnJoined() {
    const bool hasBegun = PlayerKeys::GameStarted.In(Rooms::Client().Master()->properties);
    if (hasBegun) GuiManager::ClearGui();
    else {
        const bool comesFromFriend = InboxUIHandler::isVisible() || !GuiManager::peek_gui("single_player_gui");
        if (comesFromFriend) { // and not through the menus
            GuiManager::SetGui("single_player_gui");
            GuiManager::PushGui("online_multiplayer_menu", "single_player_gui");
        }
        GuiManager::PushGui("online_multiplayer_players", "single_player_gui");
    }
    object.Destroy();
}

void RoomJoiner::OnRefused(RoomRefusal why) {
    if (why == RoomRefusal::WrongPassword) Dialogs::ShowWrongPasswordMessage();
    else if (why == RoomRefusal::Full) Dialogs::ShowRoomIsFull();
    else if (why == RoomRefusal::NoSuchRoom) Dialogs::CannotFindRoom();
    else Dialogs::ShowFailedToJoinRoom();
    object.Destroy();
}
