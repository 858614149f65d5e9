#include "game/program/NamedRoom.h"

#include "game/core/Playing.h"
#include "game/session/GameManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/LevelLoader.h"
#include "platform/base/Debug.h"
#include "platform/device/Account.h"
#include "platform/net/rooms/RoomWire.h"
#include "platform/scene/WallClock.h"

void NamedRoom::OnStart() {
    object.KeepAcrossScenes();
    Rooms::joinedRoom.Listen(*this, &NamedRoom::OnJoined);
    Rooms::leftRoom.Listen(*this, &NamedRoom::OnLeft);
    Rooms::refused.Listen(*this, &NamedRoom::OnRefused);
    Rooms::disconnected.Listen(*this, &NamedRoom::OnDisconnected);
    StartRoutine(Stay());
    if (!track.empty()) StartRoutine(DriveAloneMeanwhile());
}

/// The lobby leads him on to what is played there.
Routine NamedRoom::Stay() {
    RoomClient& client = Rooms::Client();
    co_await Until([] { return bool(NetworkLobby::Instance); });
    co_await NextFrame();
    if (!Account::IsSignedIn()) NetworkChecker::RequireSignIn(); // he signed out the last time
    while (!hasLeft) {
        co_await NetworkLobby::Instance->ReachLobby();
        refusal.reset();
        NetworkLobby::FillPlayerProperties();
        client.JoinRoom(name);
        co_await Until([&client] { return client.State() != RoomState::Joining; });
        if (refusal == RoomRefusal::NoSuchRoom && !track.empty()) co_await Open();
        co_await Until([] { return !Rooms::AreWeInside(); });
        co_await RealSeconds(1);
        co_await Until([] { return !Playing::Now().IsReplay && !ProgressLoadingLevel::IsOnItsWay(); });
    }
    object.Destroy();
}

/// The services may be away when the game begins.
Routine NamedRoom::DriveAloneMeanwhile() {
    constexpr double patience = 15; // seconds
    const WallClock wallClock;
    const double end = RoomWire::Now() + patience;
    co_await Until([this, end] { return isInside || RoomWire::Now() > end; });
    if (isInside) co_return;
    GameManager::SetGameLogicType("free");
    ProgressLoadingLevel::loadLevel(track);
}

Routine NamedRoom::Open() {
    GameManager::choice.roomType = isForCones ? "" : "Free";
    NetworkLobby::NewRoom room(track);
    room.name = name;
    room.beginsAtOnce = true;
    co_await NetworkLobby::Instance->Create_Room(room);
    if (Rooms::Client().IsMaster()) co_await NetworkLobby::Instance->LoadLevel(track);
}

void NamedRoom::OnRefused(RoomRefusal code, const std::string& text) {
    refusal = code;
    if (code == RoomRefusal::NoSuchRoom && !track.empty()) return; // it is made now
    if (code == RoomRefusal::NameTaken) return;                    // somebody was quicker, and is joined now
    if (std::exchange(latestRefusal, text) != text) Debug::LogWarning("--room ", name, ": ", text);
}

/// Two games of the same player would throw each other out for ever.
void NamedRoom::OnDisconnected(RoomFarewell why) {
    const bool wasInside = std::exchange(isInside, false);
    hasLeft |= wasInside && why == RoomFarewell::Left && !GameManager::IsFullReplay; // after which he comes back
    if (why != RoomFarewell::Replaced) return;
    Debug::LogWarning("--room ", name, ": another game has come in as this player; --player names another one");
    object.Destroy();
}
