#include "game/multiplayer/rooms/CreateRoomPage.h"

#include "game/community/clubs/ClubManager.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/QuickPlay.h"
#include "game/session/GameManager.h"
#include "game/ui/screens/GuiManager.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Unicode.h"
#include "platform/base/Words.h"
#include "platform/ui/UICamera.h"

static const Register<CreateRoomPage> registerCreateRoomPage;

void CreateRoomPage::Describe(Description<CreateRoomPage>& page) {
    using P = CreateRoomPage;
    page.Fields<&P::kinds, &P::steps, &P::minutes, &P::world, &P::place, &P::privateGame, &P::cycleMaps, &P::proMode,
                &P::password, &P::serverName>();
    page.Messages<&P::NextPlace, &P::EarlierPlace, &P::OnPrivateGame, &P::OnApply>();
}

void CreateRoomPage::OnCreate() {
    kinds->StartIndex = kind;
    kinds->onIndexChanged.Listen(*this, &CreateRoomPage::Show);
    NetworkLobby::OnShutOut.Listen(*this, &CreateRoomPage::GiveUp);
}

void CreateRoomPage::OnStart() { UICamera::Select(kinds->object.Children()[std::size_t(kind)]); }

/// Who leaves while his room is being made would be in it without knowing, and others would wait for him there.
void CreateRoomPage::OnDestroy() {
    if (Rooms::Client().State() == RoomState::Joining) Rooms::Client().Disconnect();
    else if (isMaking) Rooms::Client().LeaveRoom(); // the answer has come in this very frame
}

void CreateRoomPage::Show(int newKind) {
    kind = newKind;
    const TrackData* const before = places.empty() ? TrackListData::GetDataOf(chosenTrack.Get()) : places[chosen];
    const std::string& roomType = OnlineGames::GetDataAt(kind)->roomType;
    const bool isFootball = roomType == "Soccer";
    places.clear();
    for (const TrackData& track : TrackListData::All())
        if ((track.name == TrackListData::FootballArena) == isFootball) places.push_back(&track);
    const auto same = std::ranges::find(places, before);
    chosen = same == places.end() ? 0 : std::size_t(same - places.begin());
    steps->SetActive(places.size() > 1);
    const bool ends = roomType != "Free";
    cycleMaps->object.Parent()->SetActive(places.size() > 1 && ends);
    minutes->object.SetActive(ends);
    minutes->Use(isFootball ? footballTime : matchTime);
    proMode->object.Parent()->SetActive(!isFootball);
    Step(0);
}

void CreateRoomPage::Step(int by) {
    chosen = (chosen + places.size() + std::size_t(by)) % places.size();
    world->picture = places[chosen]->icon;
    place->text = Translations::Get(places[chosen]->readableName);
}

void CreateRoomPage::OnPrivateGame(bool isPrivate) {
    password->object.SetActive(isPrivate);
    if (isPrivate) UICamera::Select(&password->object);
}

/// Every player begins with a name like "server_14", which tells others nothing.
static bool IsChosen(std::string_view roomName) {
    constexpr std::string_view usual = "server_";
    return !roomName.starts_with(usual) || roomName.find_first_not_of("0123456789", usual.size()) != roomName.npos;
}

void CreateRoomPage::OnApply() {
    if (creating.IsRunning() && NetworkLobby::IsMultiplayer()) return; // he has pressed twice
    constexpr std::size_t shortest = 3;
    const bool isPrivate = privateGame->isChecked;
    if (isPrivate && ToUtf16(Trimmed(password->text)).size() < shortest) {
        UICamera::Select(&password->object); // gets the keyboard back after the dialog
        return void(Dialogs::ShowWrongPasswordLength());
    }
    chosenTrack = places[chosen]->name;
    NetworkLobby::NewRoom room(places[chosen]->name);
    if (isPrivate) room.password = password->text;
    if (IsChosen(serverName->text)) room.title = Trimmed(serverName->text);
    room.cyclesMaps = cycleMaps->isChecked && cycleMaps->object.IsActive();
    room.isPro = proMode->isChecked && proMode->object.IsActive();
    if (minutes->object.IsActive()) room.seconds = minutes->Seconds();
    creating = RestartRoutine(Create(room)); // he may have changed it while there was no server
}

Routine CreateRoomPage::Create(NetworkLobby::NewRoom room) {
    const OnlineGame& game = *OnlineGames::GetDataAt(kind);
    RizidClubManager::playsForEvent = false;
    NetworkLobby::SetGuiState(game.name);
    GameManager::choice.roomType = game.roomType == "Free" ? "Free" : "";
    isMaking = true;
    co_await NetworkLobby::Instance->Create_Room(room);
    isMaking = false;
    if (!Rooms::AreWeInside()) co_return;
    Dialogs::ShowServerStarted();
    GuiManager::PushGui("online_multiplayer_players", "single_player_gui");
}
