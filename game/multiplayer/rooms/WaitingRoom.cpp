#include "game/multiplayer/rooms/WaitingRoom.h"

#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/QuickPlay.h"
#include "game/multiplayer/match/Match.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/social/chat/ChatMessages.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/ui/screens/GuiManager.h"
#include "game/world/football/FootballGame.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Colors.h"
#include "platform/ui/UICamera.h"

static const Register<WaitingRoom> registerWaitingRoom;
static const Register<PlayerRow> registerPlayerRow;

// ---- The page ----

void WaitingRoom::Describe(Description<WaitingRoom>& page) {
    using W = WaitingRoom;
    page.Fields<&W::players, &W::go, &W::goLabel, &W::about, &W::counter, &W::count, &W::world, &W::proMode,
                &W::updatesASecond, &W::team>();
    page.Messages<&W::GetReady, &W::OnProMode, &W::NextSendRate>();
    page.Messages<&W::ChooseTeam, &W::OnFootballRed, &W::OnFootballBlue, &W::DoKick>();
}

void WaitingRoom::OnStart() {
    NetworkLobby::OnLeftRoomCallback.Listen(*this, &WaitingRoom::OnLeft);
    NetworkLobby::OnDisconnectedCallback.Listen(*this, &WaitingRoom::OnDisconnected);
    const RoomProperties& room = Rooms::Client().room.properties;
    if (const TrackData* const track = TrackListData::GetDataOf(RoomKeys::GameTrack.In(room)))
        world->picture = track->icon;
    UICamera::Select(go.Get());
    CallEvery(1, [] { NetworkLobby::Instance->TellPing(); });
}

void WaitingRoom::OnFrame() {
    RoomClient& client = Rooms::Client();
    if (client.Master()) master = client.Master()->nickname;
    auto player = client.players.begin();
    for (Object* row : players->Children()) {
        row->SetActive(player != client.players.end());
        if (player != client.players.end()) row->Get<PlayerRow>()->Show((player++)->second);
    }
    const bool isReady = NetworkLobby::IsReady(Rooms::Client().Me());
    goLabel->text = Translations::Get(isReady ? "Not yet" : client.IsMaster() ? "Start" : "Ready");
    go->SetActive(!NetworkLobby::Instance->isLoading);

    const RoomProperties& room = client.room.properties;
    const FootballTeam own = Match::MyTeam();
    const bool isFootball = RoomKeys::RoomType.In(room) == "Soccer";
    team->object.Parent()->SetActive(isFootball && !isReady && own != FootballTeam::None);
    team->look = own == FootballTeam::Red ? "danger" : "blue";
    team->label->text = Translations::Get(own == FootballTeam::Red ? "Red team" : "Blue team");
    proMode->object.Parent()->SetActive(client.IsMaster() && !isReady && !isFootball);
    proMode->isChecked = RoomKeys::ProMode.In(room);
    updatesASecond->object.Parent()->SetActive(client.IsMaster() && !isReady);
    updatesASecond->text = Text(int(Rooms::sendRate));
    const std::string does = InboxUIHandler::isVisible() ? "Messages" : "Waiting";
    if (std::exchange(told, does) != does) NetworkLobby::Instance->SetPlayerInfo(client.Me().nickname, does);
    about->text = OnlineGame::About(room);
    if (proMode->isChecked) about->text += "  ·  " + Translations::Get("Only the driver's view");
    NetworkLobby::Instance->TakeFreeSeat();
    if (PlayerKeys::Watcher.In(client.Me().properties)) about->text += "  ·  " + Translations::Get("You look on");
    ShowCounter();
}

void WaitingRoom::ShowCounter() {
    const int left = NetworkLobby::Instance->serverCounter;
    constexpr int last = 5; // seconds, in which one has to hurry
    counter->object.SetActive(left >= 0);
    count->text = Text(left);
    count->color = ColorNamed(left <= last ? "brake" : "lagoon");
    if (std::exchange(counted, left) != left && left >= 0) counter->ResumeTimer(counter->duration - left);
}

void LoadRoomLevelCommand::Load() { NetworkLobby::Instance->NextState("DoStartGame"); }

void WaitingRoom::GetReady() {
    if (NetworkLobby::IsReady(Rooms::Client().Me())) NetworkLobby::Instance->TakeBackReady();
    else LoadRoomLevelCommand::Load();
}

void WaitingRoom::OnProMode(bool isOn) { Rooms::Client().Publish({RoomKeys::ProMode.Is(isOn)}); }

/// More is smoother, and asks more of everybody's line.
void WaitingRoom::NextSendRate() {
    const int now = int(Rooms::sendRate);
    NetworkLobby::Instance->OnSendRateChanged(now < 30 ? 30 : now < 60 ? 60 : 15);
}

void WaitingRoom::ChooseTeam() { Dialogs::SelectYourFootballTeam(&object); }

static void Join(FootballTeam team) {
    RoomClient& client = Rooms::Client();
    client.Publish(client.Me(), {PlayerKeys::FootballTeam.Is(int(team))});
}

void WaitingRoom::OnFootballRed() { Join(FootballTeam::Red); }
void WaitingRoom::OnFootballBlue() { Join(FootballTeam::Blue); }

/// The rows move up when somebody leaves, and the last one goes. So the answer comes here.
void WaitingRoom::AskToKick(int player, const std::string& name) {
    asked = player;
    UICamera::Select(go.Get()); // gets the keyboard back after the dialog, as the row may have somebody else by then
    Dialogs::Show("KickPlayer", &object, {.name = name});
}

void WaitingRoom::DoKick() {
    if (const RoomPlayer* const player = Rooms::Client().Player(asked)) Rooms::Client().Close(*player);
}

void WaitingRoom::OnLeft() {
    if (!RoomJoiner::IsOnTheWay())
        Dialogs::ShowCustomLabelMessage(WithName("{name} has sent you out of the room.", master), ColorNamed("signal"),
                                        5);
    GuiManager::Pop();
}

void WaitingRoom::OnDisconnected(RoomFarewell) {
    GuiManager::Pop();
    if (!RoomJoiner::IsOnTheWay() && !NetworkLobby::Instance->AskBack()) Dialogs::ShowLabelMesasge("LeftTheRoom");
}

void WaitingRoom::OnDestroy() {
    if (NetworkLobby::Instance && !NetworkLobby::Instance->isLoading) Rooms::Client().LeaveRoom();
}

// ---- A player ----

void PlayerRow::Describe(Description<PlayerRow>& row) {
    using R = PlayerRow;
    row.Fields<&R::master, &R::kick, &R::name, &R::state, &R::ping, &R::ground, &R::team>();
    row.Messages<&R::Kick>();
}

void PlayerRow::Show(const RoomPlayer& player) {
    RoomClient& client = Rooms::Client();
    const bool isMe = &player == &client.Me(), isReady = NetworkLobby::IsReady(player);
    number = player.number;
    master->SetActive(&player == client.Master());
    kick->SetActive(client.IsMaster() && !isMe);
    name->text = player.nickname;
    const bool isReading = PlayerKeys::State.In(player.properties) == "Messages";
    state->text = Translations::Get(isReady ? "Ready" : isReading ? "Messages" : "Waiting");
    ping->text = Translations::Get(Text("_s", NetworkLobby::GetPlayerPing(player), "s_ _tmst_"));
    const FootballTeam plays = Match::TeamOf(player);
    team->object.SetActive(plays != FootballTeam::None);
    team->color = ColorNamed(plays == FootballTeam::Red ? "brake" : "sky");
    ground->color = ColorNamed(isMe ? "plate" : "night");
    name->color = ping->color = ColorNamed(isMe ? "ink" : "plate");
    state->color = ColorNamed(isReady ? "lagoon" : isMe ? "kerb" : "haze");
}

void PlayerRow::Kick() { object.GetInParents<WaitingRoom>()->AskToKick(number, name->text); }
