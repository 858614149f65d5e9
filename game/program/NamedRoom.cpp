#include "game/program/NamedRoom.h"

#include "game/core/Playing.h"
#include "game/garage/GarageScenes.h"
#include "game/garage/looks/CarLooks.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Debug.h"
#include "platform/net/NetworkView.h"
#include "platform/scene/Scene.h"

void NamedRoom::OnCreate() {
    object.KeepAcrossScenes();
    NetworkLobby::OnJoinRoomCallback.Listen(*this, &NamedRoom::OnJoined);
    Rooms::refused.Listen(*this, &NamedRoom::OnRefused);
    Rooms::disconnected.Listen(*this, &NamedRoom::OnDisconnected);
    StartRoutine(Stay());
}

/// Whoever goes back to the garage has left for good.
Routine NamedRoom::Stay() {
    RoomClient& client = Rooms::Client();
    co_await Until([] { return bool(NetworkLobby::Instance); });
    for (bool wasInside = false; !wasInside || !IsGarage(Scene::Name());) {
        co_await NetworkLobby::Instance->ReachLobby();
        refusal.reset();
        NetworkLobby::FillPlayerProperties();
        client.JoinRoom(name);
        co_await Until([&client] { return client.State() != RoomState::Joining; });
        if (refusal == RoomRefusal::NoSuchRoom && TrackListData::GetDataOf(Track())) {
            NetworkLobby::NewRoom room(Track());
            room.name = name;
            room.beginsAtOnce = !match.empty();
            co_await NetworkLobby::Instance->Create_Room(room);
            co_await Until([&client] { return client.State() != RoomState::Joining; });
            if (!match.empty() && client.IsMaster()) co_await NetworkLobby::Instance->LoadLevel(match);
        }
        wasInside |= Rooms::AreWeInside();
        co_await Until([] { return !Rooms::AreWeInside() && !Playing::Now().IsReplay; });
        co_await RealSeconds(1);
    }
}

const std::string& NamedRoom::Track() const { return match.empty() ? Scene::Name() : match; }

void NamedRoom::OnRefused(RoomRefusal code, const std::string& text) {
    refusal = code;
    if (code == RoomRefusal::NoSuchRoom && TrackListData::GetDataOf(Track())) return; // it is made now
    if (code == RoomRefusal::NameTaken) return; // somebody was quicker, and is joined now
    if (std::exchange(latestRefusal, text) != text) Debug::LogWarning("--room ", name, ": ", text);
}

/// Two games of the same player would throw each other out for ever.
void NamedRoom::OnDisconnected(RoomFarewell why) {
    if (why != RoomFarewell::Replaced) return;
    Debug::LogWarning("--room ", name, ": another game has come in as this player; --player names another one");
    object.Destroy();
}

void NamedRoom::OnJoined() {
    const bool isMatch = PlayerKeys::GameStarted.In(Rooms::Client().Master()->properties);
    if (isMatch || RoomKeys::GameTrack.In(Rooms::Client().room.properties) == Scene::Name()) return;
    Rooms::Client().Pause(); // whoever is there has to wait for the level
    StartRoutine(GoToItsLevel());
}

Routine NamedRoom::GoToItsLevel() {
    const RoomProperties& room = Rooms::Client().room.properties;
    const std::string track = RoomKeys::GameTrack.In(room);
    if (!TrackListData::GetDataOf(track)) {
        Debug::LogError("--room ", name, ": there is no level ", track);
        Rooms::Client().LeaveRoom();
        co_return;
    }
    GameManager::choice.gameMode = RoomKeys::Mode.In(room);
    GameManager::choice.gameDifficulty = RoomKeys::Difficulty.In(room);
    GameManager::SetGameLogicType("free");
    co_await Scene::LoadInBackground(track);
    Rooms::Client().Resume();
}

void NamedRoom::OnFrame() {
    GameSession* const session = GameSession::instance.Get();
    if (!Rooms::AreWeInside() || !session || !session->rigidPlayer || session->IsReplay) return;
    if (session->gameMode == GameSession::MultiplayerMode) return; // the match shows him
    NetworkRigidbody& car = *session->rigidPlayer;
    if (car.object.Get<NetworkView>()->id != 0) return;
    // All levels begin at one place, so each player stands a car further to the right.
    const float aside = 3.5f * static_cast<float>((Rooms::Client().Me().number - 1) % 6);
    if (!wasSeen && aside > 0) car.Teleport(car.object.Position() + car.object.Right() * aside, car.object.Rotation());
    wasSeen = true;
    car.ShowToOthers(session->carModel, CarLooks::OfPlayer(car.CarName));
}
