#include "game/multiplayer/rooms/JoinWatchButton.h"

#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/RoomKeys.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/social/chat/ChatManager.h"

static const Register<JoinWatchButton> registerButton;

const RoomListing* RoomOf(const std::string& player) {
    if (!ChatManager::Instance) return nullptr;
    const RoomListing* const room =
        NetworkLobby::LobbyRooms.Find(ChatManager::Instance->GetMemberStatus(player).Room());
    return room && RoomKeys::GameIsPlaying.In(room->properties) ? room : nullptr;
}

void JoinWatchButton::Describe(Description<JoinWatchButton>& button) {
    button.Fields<&JoinWatchButton::label>();
    button.Messages<&JoinWatchButton::OnPress, &JoinWatchButton::OnClick>();
}

void JoinWatchButton::SetRoom(const RoomListing* listing) {
    const bool isHangout = listing && RoomKeys::RoomType.In(listing->properties) == "Free";
    const bool isOpen = listing && !isHangout && OpenRooms::ObstacleTo(*listing).empty();
    object.SetActive(isOpen);
    if (!isOpen) return;
    room = *listing;
    label->text = Translations::Get(RoomKeys::Full.In(room.properties) ? "Watch" : "Join");
}

void JoinWatchButton::OnPress(bool down) {
    if (down) pressed = room;
}

void JoinWatchButton::OnClick() { RoomJoiner::Join(pressed); }
