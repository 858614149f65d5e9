#include "game/multiplayer/rooms/RoomJoiner.h"

#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/rooms/OpenRooms.h"
#include "game/ui/screens/GuiManager.h"

static const Register<RoomJoiner> registerRoomJoiner;

void RoomJoiner::Describe(Description<RoomJoiner>& joiner) {
    joiner.Messages<&RoomJoiner::OnPasswordSubmit, &RoomJoiner::OnPasswordCancel>();
}

void RoomJoiner::OnCreate() {
    if (latest) latest->object.Destroy();
    latest = this;
    NetworkLobby::OnJoinRoomCallback.Listen(*this, &RoomJoiner::OnJoined);
    NetworkLobby::OnJoinRoomFailedCallback.Listen(*this, &RoomJoiner::OnRefused);
}

void RoomJoiner::Join(const RoomListing& room) {
    RoomJoiner& joiner = Object::Create("RoomJoiner").Add<RoomJoiner>();
    joiner.room = room;
    if (room.isLocked) Dialogs::ShowEnterPasswordMessage(&joiner.object);
    else joiner.Check("");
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
    co_await NetworkLobby::Instance->ReachLobby(RoomKeys::Region.In(room.properties));
    Dialogs::DestroyLastProgress();
    NetworkLobby::FillPlayerProperties();
    Rooms::Client().JoinRoom(room.name, password);
}

/// The lobby leads on to a match that has begun.
void RoomJoiner::OnJoined() {
    const bool hasBegun = PlayerKeys::GameStarted.In(Rooms::Client().Master()->properties);
    if (hasBegun) GuiManager::ClearGui();
    else GuiManager::PushGui("online_multiplayer_players", "single_player_gui");
    object.Destroy();
}

void RoomJoiner::OnRefused(RoomRefusal why) {
    if (why == RoomRefusal::WrongPassword) Dialogs::ShowWrongPasswordMessage();
    else if (why == RoomRefusal::Full) Dialogs::ShowRoomIsFull();
    else if (why == RoomRefusal::NoSuchRoom) Dialogs::CannotFindRoom();
    else Dialogs::ShowFailedToJoinRoom();
    object.Destroy();
}
