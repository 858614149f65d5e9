#include "game/multiplayer/rooms/RoomsPage.h"

#include "game/backend/LocalServices.h"
#include "game/core/ConfigFile.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/QuickPlay.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/social/chat/ChatMessages.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/GuiManager.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Content.h"
#include "platform/base/Unicode.h"
#include "platform/device/Network.h"

static const Register<RoomsPage> registerRoomsPage;
static const Register<RoomRow> registerRoomRow;

// ---- The page ----

void RoomsPage::Describe(Description<RoomsPage>& page) {
    using P = RoomsPage;
    page.Fields<&P::list, &P::empty, &P::title, &P::servers, &P::filter, &P::welcome, &P::address>();
    page.Messages<&P::UpdateItems, &P::OnInputChanged, &P::OnWelcome>();
}

void RoomsPage::OnStart() {
    servers->SetActive(!NetworkLobby::ServersDomain().empty());
    NetworkLobby::OnRoomListCallback.Listen(*this, &RoomsPage::Refresh);
    NetworkLobby::OnDisconnectedCallback.Listen(*this, &RoomsPage::OnDisconnected);
    NetworkLobby::OnShutOut.Listen(*this, &RoomsPage::Close);
    welcome->isChecked = LocalServices::areFriendsWelcome;
    welcome->object.Parent()->SetActive(!ConfigFile::ownServices.empty());
    Refresh();
    CallEvery(1, [this] { Refresh(); }); // neighbours come and go
    StartRoutine(NetworkLobby::WatchRooms());
}

void RoomsPage::Close() { GuiManager::Pop(); }

/// Why there are no rooms.
static const char* Reason() {
    const bool isThere = NetworkLobby::UseWebRooms || Rooms::Client().State() == RoomState::InLobby;
    if (!isThere || !NetworkLobby::LobbyRooms.AreTold()) return "Connecting";
    const auto isElsewhere = [](const NetworkLobby::Room& room) { return !NetworkLobby::LobbyRooms.Find(room.Name); };
    return std::ranges::any_of(NetworkLobby::LanRooms, isElsewhere) ? "Neighbours elsewhere" : "No open rooms";
}

void RoomsPage::OnWelcome(bool isOn) {
    LocalServices::areFriendsWelcome = isOn;
    if (isOn) NetworkChecker::Instance->GoHome(); // where they come to
}

void RoomsPage::ShowWhoComesIn() {
    const bool isVisiting = NetworkChecker::IsVisiting();
    const std::string place = isVisiting ? ConfigFile::localServices : LocalServices::AddressForFriends();
    const char* const text = isVisiting ? "You visit" : "Friends come in";
    address->text = place.empty() ? "" : WithName(text, Network::HostOf(place));
}

void RoomsPage::Refresh() {
    ShowWhoComesIn();
    const OpenRooms open = NetworkLobby::AllRooms();
    rooms = open.Sorted(filter->text);
    empty->object.SetActive(rooms.empty());
    empty->text = Translations::Get(open.Sorted("").empty() ? Reason() : "There is no such room");
    if (ConfigFile::underDebugging) empty->text += Text(" [", GameConfig::androidBundleVersionCode() * 5, ']');
    title->text = Translations::Get("Rooms") + (rooms.empty() ? "" : Text("  ·  ", rooms.size()));
    list->DoFilling(int(rooms.size()));
    list->SelectFirst();
}

void RoomsPage::UpdateItems(int) {
    list->FillRows([this](Object& row, int entry) { row.Get<RoomRow>()->Show(rooms[std::size_t(entry)]); },
                   [this](int entry) { return rooms[std::size_t(entry)].name; });
}

// ---- A room ----

void RoomRow::Describe(Description<RoomRow>& row) {
    using R = RoomRow;
    row.Fields<&R::host, &R::about, &R::players, &R::place, &R::flag, &R::join, &R::lock, &R::club, &R::pro, &R::signal,
               &R::joinButton>();
    row.Messages<&R::OnPress, &R::OnClick>();
}

void RoomRow::Show(const RoomListing& newRoom) {
    room = newRoom;
    const RoomProperties& told = room.properties;
    const std::string obstacle = OpenRooms::ObstacleTo(room);
    const auto inShort = [&told](const auto& key) { return Shortened(OneLine(key.In(told)), 25); };
    const std::string title = inShort(RoomKeys::ServerName);
    host->text = inShort(RoomKeys::PlayerName) + (title.empty() ? "" : "  ·  " + title);
    const char* const progress = RoomKeys::GameIsPlaying.In(told) ? "Started" : "Waiting";
    about->text = obstacle.empty() ? OnlineGame::About(told) + "  ·  " + Translations::Get(progress)
                                   : Translations::Get(obstacle);

    // Only in matches for cones some seats are for those who look on.
    const bool isForCones = RoomKeys::RoomType.In(told).empty();
    const int count = isForCones ? RoomKeys::PlayersCount.In(told, room.players) : room.players;
    const int seats = isForCones ? RoomKeys::MaxPlayers.In(told, room.seats) : room.seats;
    players->text = Text(count, "/", seats);

    const TrackData* const track = TrackListData::GetDataOf(RoomKeys::GameTrack.In(told));
    place->object.SetActive(track);
    if (track) place->picture = track->icon;
    const std::string country = "flags/flag_" + RoomKeys::Country.In(told);
    flag->object.SetActive(Content::Has(Content::Kind::Picture, country));
    if (flag->object.IsActiveItself()) flag->picture = country;
    const std::string region = RoomKeys::Region.In(told);
    signal->object.SetActive(!region.empty());
    signal->value = 1 - 0.2f * float(NetworkLobby::GetSignalStrength(region));
    lock->SetActive(room.isLocked);
    club->SetActive(RoomKeys::HasClub.In(told));
    pro->SetActive(RoomKeys::ProMode.In(told));
    joinButton->SetActive(obstacle.empty());
    join->picture = count < seats ? "icons/play" : "icons/eye"; // who finds no seat looks on
}

void RoomRow::OnPress(bool down) {
    if (down) pressed = room;
}

void RoomRow::OnClick() { RoomJoiner::Join(pressed); }
