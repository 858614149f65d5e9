/*
 * Checks how players find, enter, share and leave rooms, from plain calculations on a hand-filled
 * player list up to whole games that talk to servers started by the test. SomePlayers writes
 * straight into the client's player table, AnnsGarage starts a signed-in game against local
 * services, and LedRoom makes the player master of a room in which a second client sits. Much of
 * the state is static, such as the client behind Rooms::Client(), the lobby's regions and room
 * lists and the last dialog, so cases clear or put back what they changed. What goes over the
 * network arrives while frames run, so a case acts, runs frames until a condition holds, and then
 * checks.
 */
#include "game/community/profile/Badges.h"
#include "game/core/ConfigFile.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/QuickPlay.h"
#include "game/multiplayer/rooms/CreateRoomPage.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/multiplayer/rooms/RoomsPage.h"
#include "game/multiplayer/rooms/WaitingRoom.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/chat/ChatViewer.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/social/messaging/PlayerConfig.h"
#include "game/social/players/AvatarManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/menus/PlayMenus.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Message.h"
#include "platform/base/Colors.h"
#include "platform/base/Content.h"
#include "platform/device/Network.h"
#include "platform/net/Broadcast.h"
#include "platform/net/NetworkView.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UILabel.h"
#include "tests/support/ClickOn.h"
#include "tests/support/Folders.h"
#include "tests/support/GameWithAnn.h"
#include "tests/support/HappensSoon.h"
#include "tests/support/Meanwhile.h"
#include "tests/support/RunningServices.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TestGame.h"
#include "tests/support/TestServer.h"

#include <doctest/doctest.h>
#include <unistd.h>

namespace {

/// A player who is on his own, but whose list of players a test may fill.
struct SomePlayers {
    // The index becomes both the key in the table and the player's number. Entry 0 lands on the
    // player himself, which the football cases rely on when they fill the list and then read Me().
    explicit SomePlayers(const std::vector<RoomProperties>& all) {
        RoomClient& client = Rooms::Client();
        for (std::size_t i = 0; i < all.size(); ++i) client.players[int(i)] = {int(i), "", "", all[i]};
    }
    // The table belongs to the one shared client and is filled by index, so without this a shorter
    // list would leave players of a longer one behind. In the first case below a row with three
    // players is followed by one with a single player, whose count must be 1.
    ~SomePlayers() { Rooms::End(); }
};

} // namespace

// Rank1 is the lowest rank in the room in whole hundreds: of 9900, 730 and none it is 730, which
// gives 7, and 250 gives 2. If nobody has a rank it is the greatest int. A watcher isn't counted,
// so three players of whom one looks on make a count of 2, which fills two seats.
TEST_CASE("what a room tells follows from who is in it") {
    const auto rank = [](float value) { return PlayerKeys::Rank.Is(value); };
    const struct {
        const char* what;
        std::vector<RoomProperties> players;
        int seats;
        int rank1, count;
        bool isFull, hasClub;
    } cases[] = {
        {"a rank", {{rank(250)}}, 4, 2, 1, false, false},
        {"the lowest counts", {{rank(9900)}, {rank(730)}, {}}, 4, 7, 3, false, false},
        {"nobody has one", {{}}, 1, 2147483647, 1, true, false},
        {"who looks on takes no seat", {{}, {PlayerKeys::Watcher.Is(true)}, {}}, 2, 2147483647, 2, true, false},
        {"a club", {{}, {PlayerKeys::ClubID.Is("Falcons")}}, 4, 2147483647, 2, false, true},
    };
    for (const auto& [what, players, seats, rank1, count, isFull, hasClub] : cases) {
        CAPTURE(what);
        const SomePlayers some(players);
        // The number of seats is read from the client's current room, while the results go into a
        // fresh set of properties. Nothing that an earlier row calculated can therefore pass for a
        // result of this one.
        RoomKeys::MaxPlayers.Set(Rooms::Client().room.properties, seats);
        RoomProperties room;
        NetworkLobby::calculateRoomProperties(room);
        CHECK(RoomKeys::Rank1.In(room) == rank1);
        CHECK(RoomKeys::PlayersCount.In(room) == count);
        CHECK(RoomKeys::Full.In(room) == isFull);
        CHECK(RoomKeys::HasClub.In(room) == hasClub);
    }
}

TEST_CASE("players rank by their score, and join the smaller football team") {
    const auto score = [](int value) { return RoomProperties{PlayerKeys::Score.Is(value)}; };
    {
        // A place is one more than the number of players with a higher score, so equal scores
        // share a place and the next one is skipped. For 30, 10, none, 20 and 30 that gives 1, 4,
        // 5, 3 and 1: the 20 has two players above it and is third, and whoever has no score comes
        // last.
        const SomePlayers some({score(30), score(10), {}, score(20), score(30)});
        std::vector<int> places;
        for (const auto& [number, player] : Rooms::Client().players) places.push_back(NetworkLobby::GetPlace(player));
        CHECK(places == std::vector{1, 4, 5, 3, 1});
    }
    const struct {
        std::vector<int> others;
        int team;
    } cases[] = {{{}, 1}, {{1}, 2}, {{1, 2}, 1}, {{1, 2, 1, 2, 1}, 2}, {{2, 2}, 1}};
    // The newcomer goes to the team with fewer players, and to team 1 when both are equal. With
    // others in 1, 2, 1, 2, 1 it stands three to two, so he gets 2; with 1 and 2 it is even, so he
    // gets 1.
    for (const auto& [others, team] : cases) {
        // The first entry is the player himself, still without a team, so he doesn't weigh on the
        // count that decides where he goes.
        std::vector<RoomProperties> players{{}};
        for (const int other : others) players.push_back({PlayerKeys::FootballTeam.Is(other)});
        const SomePlayers some(players);
        RoomPlayer& me = Rooms::Client().Me();
        NetworkLobby::SetFootballTeam(me);
        CHECK(PlayerKeys::FootballTeam.In(me.properties) == team);
    }
}

// The player changes over if his team has at least two more than the other: three against one
// moves him from 1 to 2, while two against one leaves him where he is. In the smaller team he
// stays as well. Whoever has no team, which reads as 0, isn't given one here, even if the others
// are two against none.
TEST_CASE("when players of one football team have left, another one changes over before the next match") {
    const struct {
        std::vector<int> all; // the first is the player
        int team;
    } cases[] = {{{1, 1, 1, 2}, 2}, {{2, 2}, 1}, {{1, 1, 2}, 1}, {{1, 2, 2, 2}, 1}, {{0, 0, 0}, 0}, {{0, 1, 1}, 0}};
    for (const auto& [all, team] : cases) {
        std::vector<RoomProperties> players;
        for (const int plays : all) players.push_back({PlayerKeys::FootballTeam.Is(plays)});
        const SomePlayers some(players);
        NetworkLobby::EvenFootballTeams();
        CHECK(PlayerKeys::FootballTeam.In(Rooms::Client().Me().properties) == team);
    }
}

TEST_CASE("others see the badge that a player has chosen") {
    TestGame game;
    Content::Open(CONTENT);
    BadgesSystem& badges = Object::Create("badges").Add<BadgesSystem>();
    // Each badge has a key of its own that is either true or false. The same properties are filled
    // again in each round, so the check over all keys also shows that the badge of the round
    // before was taken back, and that an empty choice leaves none that has a name.
    for (const std::string chosen : {"BEAST_badge32X32", "VIP_badge32X32", "admin", ""}) {
        CAPTURE(chosen);
        badges.pinnedBadge = chosen;
        NetworkLobby::FillPlayerProperties();
        for (const auto& [key, badge] : PlayerKeys::Badges)
            CHECK(key.In(Rooms::Client().Me().properties) == (badge == chosen));
    }
    Rooms::End();
}

TEST_CASE("others see neither a picture that moderators forbid nor a club that the player has left") {
    TestGame game;
    Content::Open(CONTENT);
    RoomProperties& mine = Rooms::Client().Me().properties;
    PlayerKeys::ClubID.Set(mine, "Falcons"); // from an earlier room
    AvatarManager::myAvatar = std::make_shared<Texture>(Image(2, 2));
    // The order matters: the first round publishes the picture, and the second must take away what
    // is already in the properties, not merely refrain from adding it. The club that was set above
    // must be gone after the first round, as the player has none now.
    for (const bool isForbidden : {false, true}) {
        PlayerConfig::avatarBan = isForbidden;
        NetworkLobby::FillPlayerProperties();
        CHECK(PlayerKeys::Image.In(mine).empty() == isForbidden);
        CHECK(PlayerKeys::ClubID.In(mine) == "");
    }
    // The ban and the picture are static and would otherwise show up in the properties that later
    // cases fill.
    PlayerConfig::Reset();
    AvatarManager::myAvatar = nullptr;
    Rooms::End();
}

TEST_CASE("near regions have a strong signal") {
    // The made-up list takes the place of the real one, which is put back by hand at the end. A
    // failed CHECK doesn't leave the case, so that line is reached even then.
    const auto before = std::exchange(NetworkLobby::regions, {{"eu", "", 20},
                                                              {"none", "", 25},
                                                              {"us", "", 90},
                                                              {"asia", "", 150},
                                                              {"jp", "", 190},
                                                              {"au", "", 250},
                                                              {"sa", "", 260}});
    // A smaller number is a stronger signal: 20 gives 0, 90 gives 1, and 250 and 260 both give 4.
    // The code is compared without regard to case, as "US" finds "us", and an unknown one falls
    // back to 0.
    const std::pair<const char*, int> cases[] = {{"eu", 0}, {"US", 1}, {"au", 4}, {"sa", 4}, {"moon", 0}};
    for (const auto& [code, strength] : cases) CHECK(NetworkLobby::GetSignalStrength(code) == strength);
    // The current region is the one with the smallest ping when the player hasn't chosen a server.
    CHECK(NetworkLobby::region() == "eu");
    NetworkLobby::regions = before;
}

TEST_CASE("who finds no room of that name isn't told that none is open") {
    TestGame game;
    Content::Open(CONTENT);
    Object::Create("lobby").Add<NetworkLobby>();
    NetworkLobby::LobbyRooms.Update({{.name = "house"}});
    RoomsPage& page = *Object::Spawn("online_rooms")->Get<RoomsPage>();
    // The lobby has a single room, "house". Typing "hou" finds it by a part of its name and hides
    // the label, while "horse" finds nothing and shows it.
    for (const auto& [text, isFound] : {std::pair("hou", true), {"horse", false}}) {
        game.Run();
        page.filter->SetText(text);
        // The handler is called by hand, so the check doesn't depend on when the input field
        // itself reports the change.
        page.OnInputChanged(text);
        CHECK(page.empty->object.IsActive() == !isFound);
    }
    // The last text typed was "horse", so the label is now the one for a search without a result.
    // It must differ from what an empty lobby says, since there is a room, just none of that name.
    CHECK(page.empty->text == "There is no such room");
    NetworkLobby::LobbyRooms.Clear();
    for (const char* const error : {"get_time", "get_country"}) game.Logged(error); // there may be no server to ask
}

TEST_CASE("that no room is open reads only who has been told of them") {
    TestGame game;
    Content::Open(CONTENT);
    const Meanwhile network(Network::setting, Network::Setting::Off);
    NetworkLobby::UseWebRooms = true;
    Object::Create("lobby").Add<NetworkLobby>().DisableLanRooms = true; // another test's game may have one
    // A room of the local network would also fill the page, and both the list and the setting
    // below are static. The list is therefore emptied here, and the setting and the lobby's rooms
    // are put back at the end.
    NetworkLobby::LanRooms.clear();
    RoomsPage& page = *Object::Spawn("online_rooms")->Get<RoomsPage>();
    game.Run();
    CHECK(page.empty->text == "Connecting");
    // An empty update is an answer too. Before it the page can't know whether there are rooms and
    // says that it is connecting; after it the same empty list means that none is open.
    NetworkLobby::LobbyRooms.Update({});
    page.OnInputChanged("");
    CHECK(page.empty->text == "No room is open now. Start a game and others will find you.");
    NetworkLobby::LobbyRooms.Clear();
    NetworkLobby::UseWebRooms = false;
}

TEST_CASE("Return joins the first room of the list, unless keys have led to another one") {
    TestGame game;
    Content::Open(CONTENT);
    Object::Create("lobby").Add<NetworkLobby>();
    RoomsPage& page = *Object::Spawn("online_rooms")->Get<RoomsPage>();
    game.Run();
    UICamera::Handle({.kind = InputEvent::Kind::PointerDown}); // whatever was pressed before
    UICamera::Handle({.kind = InputEvent::Kind::PointerUp});
    // Adds a room, has the page draw its list again and tells which row is selected. Each call
    // passes a later session time than the one before, so the new room comes to stand at the top.
    // It needs a selected row, since the result is used without a test.
    const auto open = [&page](const char* name, double time) {
        NetworkLobby::LobbyRooms.Update({{.name = name, .properties = {RoomKeys::SessionTime.Is(time)}}});
        page.OnInputChanged("");
        return UICamera::Selected()->Get<RoomRow>()->room.name;
    };
    CHECK(open("early", 1) == "early");
    CHECK(open("later", 2) == "later");
    // The row is already selected, but now it counts as chosen by keys. From here on the selection
    // stays with "later", although "latest" comes to stand above it.
    UICamera::SelectByKey(*UICamera::Selected());
    CHECK(open("latest", 3) == "later");
    NetworkLobby::LobbyRooms.Clear();
    for (const char* const error : {"get_time", "get_country"}) game.Logged(error); // there may be no server to ask
}

TEST_CASE("the server that the player has chosen stays his, however near others are") {
    const TestGame game;
    Content::Open(CONTENT);
    const auto before = NetworkLobby::regions;
    NetworkLobby& lobby = Object::Create("lobby").Add<NetworkLobby>();
    const NetworkLobby::Region far{"srv2", "srv2.drift.test:5055", 90};
    lobby.UseServer(far);
    // The search finds "us" and "eu" and never names the chosen server, which has to be kept
    // beside them. The second round shows that it is neither dropped nor added twice, as there are
    // three regions each time. Its ping of 90 doesn't matter against 20, because a choice goes
    // before nearness.
    for (int search = 0; search < 2; ++search) {
        NetworkLobby::KeepRegions({{"us", "", 60}, {"eu", "", 20}});
        CHECK(NetworkLobby::region() == "srv2");
        CHECK(NetworkLobby::regions.size() == 3);
    }
    CHECK(lobby.IsInUse(far));
    // A server that refuses the player's proof of who he is loses its place as his choice. The
    // region then follows the ping again, which is 20 for "eu".
    Rooms::disconnected.Raise(RoomFarewell::NotProven); // it doesn't know him
    CHECK(NetworkLobby::region() == "eu");
    lobby.UseServer(far);
    // Taking back the choice by hand has the same result. The search that follows has to yield its
    // nearest region, without the earlier server coming back.
    lobby.ForgetServers();
    NetworkLobby::KeepRegions({{"us", "", 60}, {"eu", "", 20}});
    CHECK(NetworkLobby::region() == "eu");
    NetworkLobby::regions = before;
}

namespace {

/// She has signed in and looks at her car.
struct AnnsGarage {
    AnnsGarage() {
        ann.SignIn();
        Scene::Load("MainmenuGarage");
        ann.game.Run(2);
    }

    // Members are built in this order and taken down in reverse. The game is given the address of
    // the services when it starts, so they have to be there before it and to outlive it, and the
    // constructor's body can already sign in.
    const NewMachine machine;
    const RunningServices services;
    StartedGame ann{"ann", services.Address()};
};

} // namespace

TEST_CASE("who has chosen a server gets to the others when it has died, not when another one has") {
    AnnsGarage house;
    StartedGame& ann = house.ann;
    const Meanwhile network(Network::setting, Network::Setting::Off); // it looks round later
    NetworkLobby& lobby = Object::Create("lobby").Add<NetworkLobby>();
    // Nobody answers at this server. As doctest runs the whole case anew for each subcase, both
    // begin with a fresh house and with this server as the choice.
    lobby.UseServer({"srv2", "127.0.0.1:9", 90});
    SUBCASE("his own") {
        lobby.StartRoutine(lobby.ReachLobby());
        // The lobby mustn't give up at once: after 450 frames the chosen server still stands, and
        // within the next 100 it has made way for the nearest region. Both checks together pin the
        // moment between those two counts.
        ann.game.Run(450); // nine seconds
        CHECK(NetworkLobby::region() == "srv2");
        ann.game.Run(100);
        CHECK(NetworkLobby::region() == "eu");
    }
    SUBCASE("that of a room which he wanted to join") {
        // Only the attempt goes to this server, the choice stays with the other one. After the
        // same 550 frames its silence mustn't have cost the player the server that he had chosen.
        NetworkLobby::regions.push_back({"srv3", "127.0.0.1:9", 90});
        lobby.StartRoutine(lobby.ReachLobby("srv3"));
        ann.game.Run(550);
        CHECK(NetworkLobby::region() == "srv2");
    }
    lobby.ForgetServers();
    ann.ExpectErrors();
}

TEST_CASE("nobody looks for the best region while the player drives alone, until he turns to others again") {
    AnnsGarage house;
    StartedGame& ann = house.ann;
    NetworkLobby& lobby = Object::Create("lobby").Add<NetworkLobby>();
    const auto isSearching = [] { return NetworkLobby::FindingBestRegion; };
    // The search has to begin by itself first. Without this the check that it has stopped would
    // also pass in a game that never searched.
    REQUIRE(ann.RunUntil(isSearching));
    Object::FindFirst<SinglePlayerButton>()->OnClick();
    ann.game.Run(2);
    CHECK_FALSE(isSearching());
    // Reaching for the lobby is what wakes the search again after the drive alone had ended it,
    // and two frames are enough for both changes.
    lobby.StartRoutine(lobby.ReachLobby());
    ann.game.Run(2);
    CHECK(isSearching());
    ann.ExpectErrors();
}

TEST_CASE("numbered servers are found, also behind some that are away") {
    std::string found;
    // This stands in for asking the network whether a host exists. The gap from 3 to 5 is there to
    // show that the search goes past missing numbers instead of stopping at the first one.
    const auto isThere = [](const std::string& host) {
        return host == "srv1.drift.test" || host == "srv2.drift.test" || host == "srv6.drift.test";
    };
    for (const auto& server : NetworkLobby::NumberedServers(".drift.test", isThere))
        found += server.code + ' ' + server.address + '\n';
    CHECK(found == "srv1 srv1.drift.test\nsrv2 srv2.drift.test\nsrv6 srv6.drift.test\n");
    // If every host seems to exist, the search still ends, with 99 servers.
    CHECK(NetworkLobby::NumberedServers(".any.test", [](const std::string&) { return true; }).size() == 99);
}

namespace {

/// The player leads a room, in which ann is.
struct LedRoom : GameWithAnn {
    LedRoom() {
        Object& hub = Object::Create("lobby");
        hub.Add<NetworkView>().id = 1;
        NetworkLobby& lobby = hub.Add<NetworkLobby>();
        game.Run();
        // The frame before this lets the lobby begin its routines, and they are stopped before
        // they can end the connection on which the fixture depends. Neither line can move: without
        // the frame there is nothing to stop yet, and more frames would let the routines go on.
        lobby.StopAllRoutines(); // it begins by ending a connection
        const int me = Rooms::Client().Me().number;
        // The mastery is handed over by ann's client, which needs its own entry for the player, so
        // it must have heard of him first. The result comes back through the server, hence the
        // second wait.
        REQUIRE(Until([&] { return ann.client.Player(me); }));
        ann.client.MakeMaster(*ann.client.Player(me));
        REQUIRE(Until([] { return Rooms::Client().IsMaster(); }));
    }

    // As a member this is set before the constructor's body adds the lobby, and the former setting
    // comes back when the fixture ends. Cases that need the network switch it on themselves, after
    // building the house.
    const Meanwhile<Network::Setting> network{Network::setting, Network::Setting::Off};
};

} // namespace

TEST_CASE("who waits in his room for a match stays its master") {
    LedRoom house;
    // Lets the house run until the clock of the connection has passed the end. The result of Until
    // is of no interest, since the condition comes true by itself.
    const auto wait = [&](double seconds) {
        const double end = RoomWire::Now() + seconds;
        house.Until([end] { return RoomWire::Now() > end; });
    };
    wait(3.5); // somebody whose game hangs would be replaced now
    // Ann asks for the mastery after a wait that is long enough for a silent master to be
    // replaced. The player's game has gone on running all the while, so her request must come to
    // nothing, and the short wait after it gives a change of master time to arrive.
    house.ann.client.MakeMaster(house.ann.client.Me());
    wait(0.3);
    CHECK(Rooms::Client().IsMaster());
}

TEST_CASE("who chooses another picture or badge in a room is seen with it there") {
    LedRoom house;
    BadgesSystem& badges = Object::Create("badges").Add<BadgesSystem>();
    // This is ann's copy of the player and not his own, so a change in it proves that it has gone
    // through the server.
    const RoomProperties& seen = house.ann.client.Player(Rooms::Client().Me().number)->properties;
    const auto& [vip, name] = PlayerKeys::Badges[0];
    AvatarManager::myAvatar = std::make_shared<Texture>(Image(2, 2));
    // Setting the picture alone tells nobody. The event makes the lobby publish it, and the same
    // goes for the badge below.
    AvatarManager::OnAvatarChanged.Raise();
    CHECK(house.Until([&] { return !PlayerKeys::Image.In(seen).empty(); }));
    badges.pinnedBadge = name;
    BadgesUIHandler::OnBadgePinned.Raise();
    CHECK(house.Until([&] { return vip.In(seen); }));
    AvatarManager::myAvatar = nullptr;
}

TEST_CASE("who is ready can take it back, and isn't thrown into a match alone") {
    LedRoom house;
    NetworkLobby& lobby = *NetworkLobby::Instance;
    RoomClient& client = Rooms::Client();
    // The counter is above zero while the countdown to the match runs, and -1 when there is none.
    const auto counts = [&lobby] { return lobby.serverCounter > 0; };
    lobby.NextState("DoStartGame");
    CHECK(house.Until(counts));
    CHECK(NetworkLobby::IsReady(client.Me()));
    const UILabel& count = *GuiManager::createGui("online_multiplayer_players")->Get<WaitingRoom>()->count;
    // The label changes its colour between six and five. The counter is set by hand and followed
    // by one frame, so the case needn't wait for the seconds to pass.
    for (const auto& [left, color] : {std::pair(6, "lagoon"), std::pair(5, "brake")}) {
        lobby.serverCounter = left;
        house.game.Run();
        CHECK(count.text == std::to_string(left));
        CHECK(count.color == ColorNamed(color));
    }
    lobby.TakeBackReady();
    CHECK_FALSE(NetworkLobby::IsReady(client.Me()));
    CHECK(lobby.serverCounter == -1);

    // With ann as master the player is ready without leading the countdown. When she leaves he is
    // alone and becomes master, and the countdown has to start in his game, without taking him
    // straight into loading a match.
    client.MakeMaster(*client.Player(house.ann.client.Me().number));
    REQUIRE(house.Until([&client] { return !client.IsMaster(); }));
    lobby.NextState("DoStartGame");
    house.ann.client.LeaveRoom();
    CHECK(house.Until(counts));
    CHECK(client.players.size() == 1);
    CHECK_FALSE(lobby.isLoading);
    CHECK(house.game.Logged("already in DoStartGame"));
}

TEST_CASE("a double click on Ready doesn't take it back") {
    LedRoom house;
    Object& page = *GuiManager::createGui("online_multiplayer_players");
    house.Until([] { return true; }); // a frame
    const auto isReady = [] { return NetworkLobby::IsReady(Rooms::Client().Me()); };
    // Both clicks fall before the next frame, so the second counts as part of a double click and
    // he stays ready. The click after thirty more frames is one of its own and takes it back.
    for (int click = 0; click < 2; ++click) ClickOn(*page.FindChild("Go"));
    CHECK(isReady());
    house.game.Run(30); // half a second
    ClickOn(*page.FindChild("Go"));
    CHECK_FALSE(isReady());
}

TEST_CASE("who waits for a match by keys gets to what he can press, not to each player's name") {
    LedRoom house;
    GuiManager::createGui("online_multiplayer_players");
    house.game.Run(2);
    bool canSendAway = false;
    // Twelve steps go round the page. Each has to land on something, and never on a player's row,
    // but the button "Kick" must turn up at least once, which it can because the fixture makes the
    // player master with ann in the list.
    for (int step = 0; step < 12; ++step) {
        UICamera::Handle({.kind = InputEvent::Kind::KeyDown, .key = Key::Tab});
        house.game.Run();
        REQUIRE(UICamera::Selected());
        CHECK_FALSE(UICamera::Selected()->Get<PlayerRow>());
        canSendAway |= UICamera::Selected()->name == "Kick";
    }
    CHECK(canSendAway);
}

TEST_CASE("a question stays readable while the game connects again by itself") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    Scene::Load("MainmenuGarage");
    ann.game.Run(2);
    NetworkLobby& lobby = Object::Create("lobby").Add<NetworkLobby>();
    Dialogs::Show("BackToMatch", &lobby.object);
    lobby.StartRoutine(lobby.ReachLobby());
    // While the question stands, the attempt goes on without its sign, which would cover the
    // question. Once the question is gone the sign appears within fifty frames, and it goes away
    // later although the attempt continues.
    ann.game.Run(50);
    CHECK(!Dialogs::lastProgress);
    Dialogs::DestroyLastMessage();
    ann.game.Run(50);
    CHECK(Dialogs::lastProgress);
    ann.game.Run(600);             // ten seconds
    CHECK(!Dialogs::lastProgress); // it goes on trying, and he knows
    ann.ExpectErrors();            // there are no servers
}

TEST_CASE("who waits for a silent server reads it, also when the game was already trying to reach it") {
    const NewMachine machine;
    SilentServer silent;
    StartedGame ann("ann", silent.server.Address(""));
    ann.SignIn();
    Scene::Load("MainmenuGarage");
    ann.game.Run(2);
    const Meanwhile network(Network::setting, Network::Setting::Off); // it looks round later
    NetworkLobby& lobby = Object::Create("lobby").Add<NetworkLobby>();
    const auto search = "the list of rooms, during the search for the best region";
    // The text names the round and in the first one also sets the flag that a search is under way.
    // The routine is started again on the same lobby each time, so the later rounds meet attempts
    // that are still waiting. In each round the sign has to appear and to go away again.
    for (const std::string who : {search, "the list of rooms", "the player, who opens one"}) {
        CAPTURE(who);
        NetworkLobby::FindingBestRegion = who == search;
        lobby.StartRoutine(lobby.ReachLobby());
        ann.game.Run(50);
        CHECK(Dialogs::lastProgress);
        ann.game.Run(600); // ten seconds
        CHECK(!Dialogs::lastProgress);
    }
    silent.isOver = true;
    ann.ExpectErrors();
}

TEST_CASE("who takes back a new name of which the services didn't hear still gets to the others") {
    const NewMachine machine;
    const RunningRooms rooms;
    // The answers are given on another thread than the one that runs the frames, so the switch
    // between them has to be atomic.
    std::atomic<bool> isSilent = false;
    const TestServer server([&](const std::string&) {
        if (isSilent) return std::string();
        return TestServer::Page(R"({"pass":")" + PassOf("ann") + R"(","rooms":")" + rooms.server.Address() + R"("})");
    });
    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    Scene::Load("MainmenuGarage");
    playerName = "Ann";
    NetworkLobby& lobby = Object::Create("lobby").Add<NetworkLobby>();
    // The first connection has to be through before the server falls silent. Otherwise the case
    // would test a failed start and not a change of name.
    REQUIRE(ann.RunUntil([] { return !NetworkLobby::regions.empty(); }));
    isSilent = true;
    // Under the new name the lobby needs an answer that doesn't come. The old name is back before
    // the attempt has succeeded, and the game must then get into the lobby as before instead of
    // waiting on for the name that was given up.
    playerName = "Anna";
    lobby.StartRoutine(lobby.ReachLobby());
    ann.game.Run(60);
    isSilent = false;
    playerName = "Ann";
    CHECK(ann.RunUntil([] { return Rooms::Client().State() == RoomState::InLobby; }));
    ann.ExpectErrors();
}

TEST_CASE("who drives off alone while his game still reaches for the rooms isn't connected with them there") {
    const NewMachine machine;
    const RunningRooms rooms;
    std::atomic<bool> isAwake = false;
    // Each request is held back until the test lets go, so the game is surely still waiting for
    // its answer when the player drives off. Were the switch never set, the handler would wait for
    // ever.
    const TestServer slow([&](const std::string&) {
        while (!isAwake) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return TestServer::Page(R"({"pass":")" + PassOf("ann") + R"(","rooms":")" + rooms.server.Address() + R"("})");
    });
    StartedGame ann("ann", slow.Address(""));
    ann.SignIn();
    Scene::Load("MainmenuGarage");
    const Meanwhile network(Network::setting, Network::Setting::Off); // it looks round later
    Object::Create("lobby").Add<NetworkLobby>();
    ann.game.Run(60); // it begins by ending a connection
    struct Page : Component {};
    // The routine belongs to a component of this page, as it would on a page that shows the rooms.
    // The component does nothing but own it.
    Object::Create("page").Add<Page>().StartRoutine(NetworkLobby::WatchRooms());
    ann.game.Run(2);
    ProgressLoadingLevel::loadLevel("Dialogs");
    // The answer is let through after the loading has begun, so it reaches a game that has already
    // turned away from the rooms.
    isAwake = true;
    REQUIRE(ann.RunUntil([] { return Scene::Name() == "Dialogs"; }));
    // A connection that started in spite of the change would take some time to show. Frames
    // therefore run for another second on the connection's clock before the check.
    for (const double end = RoomWire::Now() + 1; RoomWire::Now() < end;) ann.game.Run();
    CHECK_FALSE(NetworkLobby::IsMultiplayer());
    ann.ExpectErrors();
}

TEST_CASE("who turns away from a page while it connects isn't followed by that sign") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    Scene::Load("MainmenuGarage");
    ann.game.Run(2);
    Object::Create("lobby").Add<NetworkLobby>();
    for (const bool isKept : {true, false}) { // as the club's page is, behind the others of its window
        CAPTURE(isKept);
        Object& rooms = *GuiManager::createGui("online_rooms");
        ann.game.Run(50);
        // The sign has to be there first, or its absence below would prove nothing.
        REQUIRE(Dialogs::lastProgress);
        // A page can be left in two ways: it is hidden and lives on, or it is destroyed. Either
        // has to end the sign within two frames, so it can't depend on the page's destruction
        // alone.
        if (isKept) rooms.SetActive(false);
        else rooms.DestroyNow();
        ann.game.Run(2);
        CHECK(!Dialogs::lastProgress);
    }
    ann.ExpectErrors(); // there are no servers
}

TEST_CASE("who is sent out of a waiting room reads it, but not who goes on to a friend") {
    for (const bool goesOn : {false, true}) {
        CAPTURE(goesOn);
        LedRoom house;
        // The last label is static, so one from an earlier round would pass for the message that
        // is expected here.
        Dialogs::lastLabel = nullptr;
        GuiManager::createGui("online_multiplayer_players");
        // A joiner means that the player is on his way to another room. Leaving this one is then
        // part of the way, and he isn't told of it.
        if (goesOn) Object::Create("joiner").Add<RoomJoiner>();
        house.Until([] { return true; }); // a frame
        Rooms::Client().LeaveRoom();
        CHECK(house.Until([] { return Rooms::Client().RoomName().empty(); }));
        CHECK(bool(Dialogs::lastLabel) != goesOn);
    }
}

TEST_CASE("who follows an invitation that he has read over his own room can open his inbox in the new one") {
    LedRoom house;
    GuiManager::SetGui("single_player_gui");
    // The inbox lies over the page of his own room. When the new room is there, the waiting page
    // has to come to the front and the inbox has to be closed, not just covered: were it still
    // counted as visible, he couldn't open it again.
    Object::Spawn("inbox/Inbox");
    Object::Create("joiner").Add<RoomJoiner>();
    REQUIRE(InboxUIHandler::isVisible());
    NetworkLobby::OnJoinRoomCallback.Raise();
    CHECK(GuiManager::peek_gui()->name == "online_multiplayer_players");
    CHECK(!InboxUIHandler::isVisible());
    CHECK(Rooms::AreWeInside());
}

TEST_CASE("the master sends away whom he meant, also when somebody else leaves while he is asked") {
    // Bob doesn't tell his version, and such a player counts as having 0.1. With the same version
    // here he isn't sent away at once for playing another one. It stands before the house, so it
    // holds until the house is gone.
    const Meanwhile version(NetworkLobby::version, 0.1); // as who says none
    LedRoom house;
    const RoomGuest& bob = house.company.Add("bob", house.rooms.server.Address());
    NetworkLobby::Instance->object.Add<NetworkView>();
    Object& page = *GuiManager::createGui("online_multiplayer_players");
    // The third row is bob's, after the player and ann, and the wait below makes sure of that
    // before it is used.
    Object& last = *page.FindChild("Players")->Children()[2];
    REQUIRE(house.Until([&] { return last.FindChild("Label")->Get<UILabel>()->text == "bob"; }));
    UICamera::Select(last.FindChild("Kick"));
    last.Send("Kick");
    // Ann leaves while the question is open, so bob moves up and the third row is empty. The
    // answer has to go to the player who was meant, not to the number of the row that was pressed.
    house.ann.client.LeaveRoom();
    REQUIRE(house.Until([&] { return !last.IsActive(); }));
    // Until the master has answered nobody is sent away, and ann's going mustn't be taken for
    // bob's.
    CHECK_FALSE(bob.Heard("left"));
    Dialogs::lastMsg->Get<Message>()->Press(0);
    CHECK(house.Until([&] { return bob.Heard("left"); }));
    CHECK(UICamera::Selected() == page.FindChild("Go")); // and not the button that sends away whoever comes next
}

TEST_CASE("who closes the page while his room is being made isn't in it") {
    LedRoom house;
    RoomClient& client = Rooms::Client();
    client.LeaveRoom();
    REQUIRE(house.Until([] { return Rooms::Client().RoomName().empty(); }));
    Object& page = *GuiManager::createGui("online_CreateGame");
    house.Until([] { return true; }); // a frame
    // The request goes out and the page is closed before any frame can bring the answer. Closing
    // the page has to call the request off, or the player would find himself in a room without a
    // page.
    client.CreateRoom("mine", {});
    page.DestroyNow();
    REQUIRE(house.Until([&client] { return client.State() != RoomState::Joining; }));
    // Leaving may take a while after the joining has ended. The result isn't checked, since the
    // state may as well have passed already.
    house.Until([&client] { return client.State() != RoomState::Disconnecting; });
    CHECK_FALSE(Rooms::AreWeInside());
}

/// Closes a page as soon as its player is in a room.
struct Impatient : Component {
    // It turns empty when the page is destroyed, which the case below waits for.
    Ref<Object> page;

    void OnFrame() override {
        // This looks in every frame and so hits the first one in which the room is there. It is
        // the narrowest moment for stepping back: the request has succeeded, but the page hasn't
        // had time to lead on.
        if (page && Rooms::AreWeInside()) page->DestroyNow();
    }
    static void Describe(Description<Impatient>&) {}
};

TEST_CASE("who steps back in the frame in which his room is there isn't in it") {
    LedRoom house;
    RoomClient& client = Rooms::Client();
    client.LeaveRoom();
    REQUIRE(house.Until([] { return Rooms::Client().RoomName().empty(); }));
    const Meanwhile version(NetworkLobby::version, 2);
    // The watcher is in place before the page asks for its room, so it can't miss that frame. The
    // reference leads into the component, which stays alive for the whole case.
    Ref<Object>& page = Object::Create("player").Add<Impatient>().page;
    page = GuiManager::createGui("online_CreateGame");
    house.Until([] { return true; }); // a frame
    page->Send("OnApply");
    REQUIRE(house.Until([&page] { return !page; }));
    CHECK(house.Until([] { return !Rooms::AreWeInside(); }));
}

TEST_CASE("others read what a player has called his room, but not the name that everybody begins with") {
    const Meanwhile version(NetworkLobby::version, 2);
    // The name that a game begins with is published as empty, but just when nothing was added to
    // it: "server_14 Friday" stays whole. Spaces at both ends are cut off, so " Friday " is read
    // as "Friday".
    const std::pair<const char*, const char*> rooms[] = {
        {"server_14", ""}, {"server_14 Friday", "server_14 Friday"}, {" Friday ", "Friday"}};
    for (const auto& [written, read] : rooms) {
        CAPTURE(std::string(written));
        LedRoom house;
        Rooms::Client().LeaveRoom();
        REQUIRE(house.Until([] { return Rooms::Client().RoomName().empty(); }));
        GuiManager::SetGui("single_player_gui");
        CreateRoomPage& page = *GuiManager::createGui("online_CreateGame")->Get<CreateRoomPage>();
        house.Until([] { return true; }); // a frame
        page.serverName->SetText(written);
        page.OnApply();
        REQUIRE(house.Until([] { return Rooms::AreWeInside(); }));
        CHECK(RoomKeys::ServerName.In(Rooms::Client().room.properties) == read);
    }
}

TEST_CASE("a private room's password has three letters or digits, also in Arabic") {
    LedRoom house;
    CreateRoomPage& page = *GuiManager::createGui("online_CreateGame")->Get<CreateRoomPage>();
    house.Until([] { return true; }); // a frame
    page.privateGame->isChecked = true;
    // Length is counted in characters after the spaces at the ends are cut off, so " 12 " has two.
    // It isn't counted in bytes: two Arabic digits take four bytes in UTF-8 and are still too
    // short, while three of them are enough.
    const std::pair<const char*, bool> passwords[] = {{"", false},   {" 12 ", false}, {"١٢", false},
                                                      {"شم", false}, {"123", true},   {"١٢٣", true}};
    for (const auto& [password, isLongEnough] : passwords) {
        CAPTURE(std::string(password));
        // A message of the round before would still be the last one and would make a good password
        // look refused.
        if (Dialogs::lastMsg) Dialogs::lastMsg->DestroyNow();
        page.password->SetText(password);
        page.OnApply();
        // A message means that the password was refused, so there must be none just when it is
        // long enough.
        CHECK(!Dialogs::lastMsg == isLongEnough);
    }
}

TEST_CASE("who changes his new room while there is no server, and presses again, gets it as he wants it now") {
    LedRoom house;
    const Meanwhile version(NetworkLobby::version, 2);
    RoomClient& client = Rooms::Client();
    client.Disconnect();
    // The client has to be really disconnected, so that both presses of the button have to wait
    // for a server.
    REQUIRE(house.Until([&client] { return client.State() == RoomState::Disconnected; }));
    GuiManager::SetGui("single_player_gui");
    CreateRoomPage& page = *GuiManager::createGui("online_CreateGame")->Get<CreateRoomPage>();
    // The first press leaves a request for "Friday" waiting. The second has to replace it, as
    // otherwise the first room would be made once the server is back, and the player would sit in
    // "Friday".
    for (const char* const name : {"Friday", "Sunday"}) {
        house.Until([] { return true; }); // a frame
        page.serverName->SetText(name);
        page.OnApply();
    }
    client.Connect(house.rooms.server.Address(), {"game", "3.0", PassOf("game")});
    REQUIRE(house.Until([] { return Rooms::AreWeInside(); }));
    CHECK(RoomKeys::ServerName.In(client.room.properties) == "Sunday");
}

TEST_CASE("who turns to another room while he joins one, or steps back, isn't taken into the first") {
    for (const bool stepsBack : {false, true}) {
        CAPTURE(stepsBack);
        LedRoom house;
        RoomClient& client = Rooms::Client();
        client.LeaveRoom();
        REQUIRE(house.Until([] { return Rooms::Client().RoomName().empty(); }));
        RoomJoiner& joiner = Object::Create("joiner").Add<RoomJoiner>();
        client.JoinRoom("house");
        // Stepping back goes through the window manager, turning to something else destroys the
        // joiner. Both must end the connection, since the request is already with the server and
        // its answer would otherwise still take him in.
        if (stepsBack) GuiManager::OnEscape();
        else joiner.object.DestroyNow();
        CHECK(house.Until([&client] { return client.State() == RoomState::Disconnected; }));
    }
}

TEST_CASE(
    "who turns to another game while he still waits for a friend's room isn't taken there, but where he wants to") {
    // Each row holds a way to turn elsewhere and whether the player stays connected afterwards:
    // driving alone ends the connection, the three others need it. Lambdas without captures become
    // plain function pointers, which lets the table be constexpr.
    constexpr std::pair<void (*)(), bool> games[] = {
        {[] { ClickOn(Object::FindFirst<SinglePlayerButton>()->object); }, false},
        {[] { NetworkLobby::Instance->StartQuickPlay(*OnlineGames::GetDataAt(0)); }, true},
        {[] {
             NetworkLobby::Instance->StartRoutine(NetworkLobby::Instance->Create_Room(NetworkLobby::NewRoom("Yard")));
         },
         true},
        {[] { RoomJoiner::Return({.name = "house"}, ""); }, true},
    };
    const Meanwhile version(NetworkLobby::version, 2);
    for (const auto& game : games) {
        // The distance between the pointers is the number of the row, as the functions have no
        // name that could be shown.
        CAPTURE(&game - games);
        LedRoom house;
        Scene::Load("MainmenuGarage");
        house.game.Run(100);
        RoomClient& client = Rooms::Client();
        client.Disconnect();
        REQUIRE(house.Until([&client] { return client.State() == RoomState::Disconnected; }));
        // There is no connection yet, so the joiner has to wait, and the reference below turns
        // empty when it gives up.
        RoomJoiner::Join("den");
        const Ref<RoomJoiner> joiner = Object::FindFirst<RoomJoiner>();
        REQUIRE(house.Until([] { return Dialogs::lastProgress; }));
        Network::setting = Network::Setting::On;
        client.Connect(house.rooms.server.Address(), {"game", "3.0", PassOf("game")});
        // The turn comes just when the lobby is reached, where the joiner would go on to the
        // friend's room. Within two frames it has to be gone.
        REQUIRE(house.Until([&client] { return client.State() == RoomState::InLobby; }));
        const auto& [turn, isAmongOthers] = game;
        turn();
        house.game.Run(2);
        CHECK(!joiner);
        CHECK(client.IsConnected() == isAmongOthers);
    }
}

TEST_CASE("who goes back to a neighbour's room finds it, also when his game uses its own services again") {
    LedRoom house;
    Scene::Load("MainmenuGarage");
    house.game.Run(2);
    NetworkLobby::Room heard;
    heard.Name = "den";
    // The question for the password serves as proof that the room was found, without a neighbour
    // who would have to answer.
    heard.Password = "*"; // which he is asked for
    heard.Services = "http://192.168.1.7:12008";
    // This lies far ahead, so the room isn't forgotten as a silent one while the case runs.
    heard.LastUpdate = 1e9;
    NetworkLobby::LanRooms = {heard};
    RoomJoiner::Join("den");
    const auto isAsked = [] { return Dialogs::lastMsg && Dialogs::lastMsg->name.ends_with("EnterPassword"); };
    CHECK(house.Until(isAsked));
    NetworkLobby::LanRooms.clear();
}

TEST_CASE("who loses his line is asked back to the others until he is there, past password and last minute") {
    LedRoom house;
    RoomClient &client = Rooms::Client(), &ann = house.ann.client;
    Scene::Load("MainmenuGarage");
    ann.LeaveRoom();
    REQUIRE(house.Until([&ann] { return ann.State() == RoomState::ConnectedToMaster; }));
    // A room in its last minutes is closed to newcomers, and this one has a password too. Someone
    // who has already been in it has to get past both without being asked.
    const RoomProperties lastMinute{RoomKeys::SessionIsBlocked.Is(true)};
    ann.CreateRoom("den", {.password = "abcd", .properties = lastMinute, .listed = RoomKeys::Listed});
    client.LeaveRoom();
    REQUIRE(house.Until([&] { return ann.State() == RoomState::InRoom && client.RoomName().empty(); }));
    client.JoinRoom("den", "abcd");
    REQUIRE(house.Until([] { return Rooms::AreWeInside(); }));

    GuiManager::createGui("online_multiplayer_players");
    house.game.Run(2);
    Rooms::disconnected.Raise(RoomFarewell::Lost);
    client.Disconnect();
    REQUIRE(house.Until([&client] { return client.State() == RoomState::Disconnected; })); // which asks once more
    // The first time he agrees while the server is still away, so the attempt fails and he must be
    // asked again. The second time the server is back and he gets into "den".
    for (const bool isServerThere : {false, true}) {
        CAPTURE(isServerThere);
        const auto isAsked = [] { return Dialogs::lastMsg && Dialogs::lastMsg->name.ends_with("BackToMatch"); };
        REQUIRE(house.Until(isAsked));
        house.game.Run(120); // he reads it
        const Ref<Object> question = Dialogs::lastMsg;
        question->Get<Message>()->Press(0);
        // The question has to close with the press itself. If it stayed, the next wait could take
        // it for a new one.
        CHECK_FALSE(question); // the next one may come at once
        if (isServerThere) client.Connect(house.rooms.server.Address(), {"game", "3.0", PassOf("game")});
    }
    CHECK(house.Until([&client] { return client.RoomName() == "den"; }));
}

TEST_CASE("who goes back to a neighbour and finds only his own services is asked again, as that room isn't theirs") {
    LedRoom house;
    RoomClient& client = Rooms::Client();
    Scene::Load("MainmenuGarage");
    client.LeaveRoom();
    REQUIRE(house.Until([] { return Rooms::Client().RoomName().empty(); }));
    client.JoinRoom("house");
    REQUIRE(house.Until([] { return Rooms::AreWeInside(); }));
    NetworkChecker& checker = Object::Create("checker").Add<NetworkChecker>();
    // The checker would act by itself at a time of its own, so it is switched off and told below
    // when to go home.
    checker.SetEnabled(false);
    Rooms::disconnected.Raise(RoomFarewell::Lost);
    ConfigFile::UserToken() = "secret";
    // A room named "house" is open on his own services as well, with ann in it. The address that
    // goes with this one tells them apart: by name alone he would be taken into the wrong room as
    // soon as the client connects.
    RoomJoiner::Return({.name = "house", .properties = {RoomKeys::Services.Is("http://127.0.0.1:1")}}, "");
    REQUIRE(house.Until([&client] { return client.State() == RoomState::Disconnected; }));
    checker.GoHome(); // as nobody answers there
    client.Connect(house.rooms.server.Address(), {"game", "3.0", PassOf("game")});
    CHECK(house.Until([] { return Dialogs::lastMsg && Dialogs::lastMsg->name.ends_with("BackToMatch"); }));
    // Being asked again mustn't cost him the connection that he has just got.
    CHECK(client.IsConnected());
    ConfigFile::UserToken().clear();
    house.game.errors.clear(); // of services that aren't there
}

TEST_CASE("nobody reads that a room is gone before the lobby has told of its rooms") {
    LedRoom house;
    Scene::Load("MainmenuGarage");
    house.game.Run(2);
    RoomJoiner::Join("den");
    REQUIRE(house.Until([] { return Rooms::Client().State() == RoomState::InLobby; }));
    for (int frame = 0; frame < 300; ++frame) { // five seconds
        // The list is emptied before each frame, which keeps it as if the lobby had told nothing
        // yet. The joiner has to go on waiting all that time, as an empty list isn't a sign that
        // the room is gone.
        NetworkLobby::LobbyRooms.Clear();
        house.game.Run();
    }
    CHECK(RoomJoiner::IsOnTheWay());
    // Now the lobby has told of its rooms and "den" isn't among them. With this answer the joiner
    // may give up and say why.
    NetworkLobby::LobbyRooms.Update({});
    CHECK(house.Until([] { return !RoomJoiner::IsOnTheWay(); }));
    REQUIRE(Dialogs::lastLabel);
    CHECK(Dialogs::lastLabel->GetInChildren<UILabel>()->text == "This room is gone");
}

TEST_CASE("a quick game leads on from a room whose last seat was taken meanwhile") {
    LedRoom house;
    const auto players = [&house] { return house.ann.client.players.size(); };
    const Meanwhile version(NetworkLobby::version, 2);
    const OnlineGame& game = *OnlineGames::GetDataAt(0);
    // The room is made to look like one that the quick game wishes for, but gets a single seat.
    // Ann takes it as she stays behind, so whoever comes after has to go on.
    RoomProperties told = game.Wish(OnlineGame::AnyRank, 0).properties; // as if it had a seat
    RoomKeys::MaxPlayers.Set(told, 1);
    Rooms::Client().Publish(told);
    Rooms::Client().LeaveRoom();
    REQUIRE(house.Until([&] { return players() == 1 && !Rooms::AreWeInside(); }));
    Network::setting = Network::Setting::On;
    NetworkLobby::Room heard;
    heard.Name = "house";
    heard.GameIsPlaying = true;
    heard.MaxPlayers = 1; // and nobody in it yet
    heard.Version = 2;
    NetworkLobby::IgnoreRooms.clear();
    // Ann's log tells that someone has left her room. As she is alone when each round begins, and
    // her log is emptied, such a line proves that the player had come in and gone on.
    const auto isGone = [](const std::string& line) { return line.ends_with(" left"); }; // after he had come
    const int tries = NetworkLobby::FindMatchRangRetryCount;
    // In the first round the room is heard of nearby. In the second nothing is heard and no tries
    // are left, so he would open a room of his own and comes upon this one on that way.
    for (const bool isNear : {true, false}) { // or found when he would open one of his own
        CAPTURE(isNear);
        NetworkLobby::LanRooms = isNear ? std::vector{heard} : std::vector<NetworkLobby::Room>();
        NetworkLobby::FindMatchRangRetryCount = isNear ? tries : 0;
        house.ann.heard.clear();
        NetworkLobby::Instance->StartQuickPlay(game);
        CHECK(house.Until([&] { return std::ranges::any_of(house.ann.heard, isGone); }));
        NetworkLobby::Instance->StopQuickPlay();
        // He has to be out again before the next round begins, since the stop can meet him on his
        // way into the room.
        house.Until([&] { return players() == 1 && !Rooms::AreWeInside(); });
    }
    NetworkLobby::FindMatchRangRetryCount = tries;
    NetworkLobby::LanRooms.clear();
}

TEST_CASE("who signs in elsewhere just as his match begins can start the next one") {
    LedRoom house;
    Scene::Load("MainmenuGarage");
    house.game.Run(2);
    NetworkLobby& lobby = *NetworkLobby::Instance;
    lobby.StartRoutine(lobby.LoadLevel("SandDuneDrift"));
    // The flag is set as soon as loading begins. If it stayed set after the farewell, the next
    // match would take it for a loading that is still under way, and he couldn't start one.
    CHECK(lobby.isLoading);
    Rooms::disconnected.Raise(RoomFarewell::Replaced);
    house.game.Run(60); // a second
    CHECK_FALSE(lobby.isLoading);
    CHECK(Scene::Name() == "MainmenuGarage");
}

TEST_CASE("who signs in elsewhere between two matches is led home and reads why") {
    LedRoom house;
    NetworkLobby& lobby = *NetworkLobby::Instance;
    const auto load = [&lobby](const char* track) { lobby.StartRoutine(lobby.LoadLevel(track)); };
    load("SandDuneDrift");
    REQUIRE(house.Until([&lobby] { return !lobby.isLoading; }));
    load("SandDuneDriftNight");
    house.game.Run(2); // the shutter closes
    // The second sign-in is a real one with the same name, so the farewell comes from the server
    // and not from the test. It falls into the second loading, when the player has already been
    // through one match.
    RoomGuest again("game", house.rooms.server.Address());
    REQUIRE(PlayUntil({&again}, [&again] { return again.Heard("connected"); }));
    const std::string reason = Translations::Get("PlaysElsewhere");
    CHECK(house.Until(
        [&reason] { return Dialogs::lastLabel && Dialogs::lastLabel->GetInChildren<UILabel>()->text == reason; }));
    CHECK(Scene::Name() == "MainmenuGarage");
}

TEST_CASE("a footballer changes his team while he waits, and the others see it") {
    LedRoom house;
    const int me = Rooms::Client().Me().number;
    const auto team = [&] { return PlayerKeys::FootballTeam.In(house.ann.client.Player(me)->properties); };
    Rooms::Client().Publish({RoomKeys::RoomType.Is("Soccer")});
    // Ann has no team, so it stands none against none and the player gets team 1. That is where
    // the change has to start from.
    NetworkLobby::SetFootballTeam(Rooms::Client().Me());
    NetworkLobby::Instance->object.Add<NetworkView>();
    Object& page = *GuiManager::createGui("online_multiplayer_players");
    CHECK(house.Until([&] { return team() == 1; }));
    page.Send("ChooseTeam");
    // The second button stands for team 2. The change is then read from ann's copy, so it must
    // have been published.
    Dialogs::lastMsg->Get<Message>()->Press(1);
    CHECK(house.Until([&] { return team() == 2; }));
}

TEST_CASE("a line that is written in a waiting room covers nothing that its master can change there") {
    LedRoom house;
    Object::Create("Always").Add<ChatManager>();
    const Object& page = *GuiManager::createGui("online_multiplayer_players");
    house.game.Run(); // it begins at its button
    page.GetInChildren<ChatViewer>()->Open();
    // A wide, a narrower and an upright screen, because the page arranges itself by the size. Two
    // frames let it follow before anything is measured.
    for (const Vector2& size : {Vector2(960, 720), Vector2(1280, 720), Vector2(720, 1280)}) {
        CAPTURE(size.x);
        UICamera::screenSize = size;
        house.game.Run(2);
        const Rect line = UIBoundsOf(*page.FindChild("Chat/Writing")).value();
        for (const char* const name : {"Pro", "Updates"}) {
            const Rect button = UIBoundsOf(*page.FindChild(name)).value();
            // The button has to lie wholly to the left of the line or wholly above it, with y
            // growing upwards. The extra brackets are needed because doctest can't take a
            // condition with || apart.
            CHECK((button.high.x < line.low.x || button.low.y > line.high.y));
        }
    }
    UICamera::screenSize = {1280, 720};
}

TEST_CASE("who finds all seats of a waiting room taken reads that he will look on, until somebody leaves") {
    LedRoom house;
    RoomClient& client = Rooms::Client();
    client.Publish({RoomKeys::MaxPlayers.Is(1)});
    // The room has one seat and ann has it, so the player is marked as one who looks on. When she
    // leaves, the sentence has to go and the mark with it, as otherwise he would keep watching
    // beside a free seat.
    client.Publish(client.Me(), {PlayerKeys::Watcher.Is(true)});
    Object& page = *GuiManager::createGui("online_multiplayer_players");
    const auto isTold = [&] {
        return page.Get<WaitingRoom>()->about->text.find("You're watching") != std::string::npos;
    };
    CHECK(house.Until(isTold));
    house.ann.client.LeaveRoom();
    CHECK(house.Until([&] { return !isTold(); }));
    CHECK_FALSE(PlayerKeys::Watcher.In(client.Me().properties));
}

TEST_CASE("the master sends away whose game has another version") {
    const Meanwhile version(NetworkLobby::version, 2);
    LedRoom house;

    const RoomGuest& bob =
        house.company.Add("bob", house.rooms.server.Address()); // says no version, which is an old one
    CHECK(house.Until([&] { return bob.Heard("left"); }));
    CHECK(house.game.Logged("different version of player 0.1"));
    // Now the player's own version is the one that silence stands for, so cat, who tells none
    // either, may stay. Three players are he, ann and cat, which also shows that bob is no longer
    // counted. The former version comes back at the end of the case.
    NetworkLobby::version = 0.1;
    RoomGuest& cat = house.company.Add("cat", house.rooms.server.Address());
    CHECK(house.Until([&] { return RoomKeys::PlayersCount.In(cat.client.room.properties) == 3; }));
}

TEST_CASE("the servers' clock goes on from their answer, and nonsense changes nothing") {
    const auto isAbout = [](std::int64_t time) { return std::abs(NetworkLobby::ServerTime() - time) < 60000; };
    // The answer is a time in milliseconds with spaces and a line end around it, which have to be
    // passed over. One minute of tolerance covers the time that goes by during the case.
    NetworkLobby::SetServerTime(" 1700000000000\r\n");
    CHECK(isAbout(1700000000000));
    // A text is refused as a whole if any of it isn't a number: "17e9" mustn't be read as 17. The
    // clock keeps the last good answer.
    for (const char* nonsense : {"", "  ", "soon", "17e9", "<p>We'll be back soon</p>"})
        NetworkLobby::SetServerTime(nonsense);
    CHECK(isAbout(1700000000000));
    // The clock mustn't be tied to local time. In POSIX notation "UTC-5" lies five hours east, a
    // shift of 18,000,000 milliseconds, which is far beyond the tolerance.
    for (const char* const zone : {"UTC0", "UTC-5"}) { // as if somebody set this machine's clock
        setenv("TZ", zone, 1);
        tzset();
        CHECK(isAbout(1700000000000));
    }
    unsetenv("TZ");
    tzset();
}

TEST_CASE("whose servers were away when his game started learns their time once they are back") {
    const NewMachine machine;
    constexpr std::int64_t time = 1'600'000'000'000;
    std::atomic<int> asked = 0;
    // The first question for the time gets an empty answer and the later ones get the time, so the
    // clock can be right only if the lobby asks again. Other requests are answered with an empty
    // object.
    const TestServer server([&asked](const std::string& request) {
        if (request.find("get_time") == request.npos) return TestServer::Page("{}");
        return ++asked == 1 ? "" : TestServer::Page(std::to_string(time));
    });
    StartedGame ann("ann", server.Address(""));
    Object::Create("lobby").Add<NetworkLobby>();
    CHECK(ann.RunUntil([] { return std::abs(NetworkLobby::ServerTime() - time) < 60000; }));
    ann.ExpectErrors();
}

TEST_CASE("the list of rooms follows the lobby, leaves out other kinds of games, and says who can't join") {
    Content::Open(CONTENT);
    const Meanwhile spoken(NetworkLobby::version, 2);
    const auto room = [](const char* name, double version, double time, const std::string& bundle) {
        return RoomListing{
            .name = name,
            .players = 1,
            .seats = 6,
            .properties = {RoomKeys::Version.Is(version), RoomKeys::SessionTime.Is(time), RoomKeys::Bundle.Is(bundle)}};
    };
    const std::string own = GameConfig::bundleIdentifier();
    // A newer version stands before an older one, whatever the session times: "old" has 90 and
    // still comes after "early" with 10. Within one version the later time goes first, as 20
    // before 10. A room without readable numbers comes last and counts as old, and rooms of
    // another bundle are left out.
    OpenRooms list;
    list.Update({room("nonsense", NAN, NAN, own), room("old", 1, 90, own), room("early", 2, 10, own),
                 room("late", 2, 20, "another"), room("new", 3, 5, own), room("foreign", 3, 5, "another"),
                 room("gone", 2, 30, own)});
    RoomListing gone{.name = "gone", .isGone = true}, full = room("early", 2, 10, own),
                                                      blocked = room("late", 2, 20, own);
    full.players = 6;
    RoomKeys::SessionIsBlocked.Set(blocked.properties, true);
    // An update changes just the rooms that it names: "gone" is removed, "early" is now full, and
    // "late" appears because it has the game's own bundle this time. The three others stay as they
    // were.
    list.Update({gone, full, blocked});
    std::vector<std::pair<std::string, std::string>> seen;
    for (const RoomListing& one : list.Sorted()) seen.emplace_back(one.name, OpenRooms::ObstacleTo(one));
    CHECK(seen == decltype(seen){{"new", "UpdateToJoin"},
                                 {"late", "LessThanTwoMinutesLeft"},
                                 {"early", "RoomIsFull"},
                                 {"old", "GameIsOldVersion"},
                                 {"nonsense", "GameIsOldVersion"}});
    CHECK(OpenRooms::ObstacleTo(room("free", 2, 0, own)).empty());
}

TEST_CASE("rooms of the local network are heard of, stand in front, and are forgotten one after the other") {
    Content::Open(CONTENT);
    NetworkLobby::LanRooms.clear(); // other games on this machine may have rooms
    const auto announce = [&](const std::string& name, double now) {
        NetworkLobby::Room room;
        room.Name = name;
        NetworkLobby::HearOf(ToJson(room), now);
    };
    // The name tells rooms apart, so hearing of "l1" twice gives one entry. Texts that aren't
    // JSON, or are an object without a name, add nothing.
    for (const char* name : {"l1", "l2", "l1"}) announce(name, 10);
    for (const char* nonsense : {"", "hello", "[]", "{\"Name\":", "{\"PlayersCount\":3}"})
        NetworkLobby::HearOf(nonsense, 10);
    CHECK(NetworkLobby::LanRooms.size() == 2);
    // A room is offered as one elsewhere only if it names services that can be reached over HTTP.
    // The name stays the same, so each round replaces what was heard before, and the bool compares
    // as a count of one or none.
    for (const auto& [services, isFound] :
         {std::pair("http://192.168.1.7:12008", true), {"", false}, {"file:/", false}}) {
        CAPTURE(services);
        NetworkLobby::Room room;
        room.Name = "l2";
        room.PlayerName = "Ann";
        room.Services = services;
        NetworkLobby::HearOf(ToJson(room), 10);
        const std::vector<RoomListing> elsewhere = NetworkLobby::RoomsElsewhere();
        REQUIRE(elsewhere.size() == isFound);
        if (isFound) CHECK(RoomKeys::PlayerName.In(elsewhere[0].properties) == "Ann");
    }

    OpenRooms list;
    const std::pair<const char*, double> rooms[] = {{"a", 5}, {"b", 4}, {"l1", 3}, {"c", 2}, {"l2", 1}};
    // The lobby tells of all five rooms, of which "l1" and "l2" were also heard nearby. Those two
    // stand in front, although their times are 3 and 1 and "a" has 5.
    for (const auto& [name, time] : rooms)
        list.Update({{.name = name,
                      .properties = {RoomKeys::SessionTime.Is(time), RoomKeys::Version.Is(NetworkLobby::version),
                                     RoomKeys::PlayerName.Is(std::string("Host of ") + name),
                                     RoomKeys::ServerName.Is(std::string("Race ") + name)}}});
    // The filter looks into the room's own name, its host's name and the name that the host gave
    // it, without regard to case: "HOST OF L" finds both rooms nearby, "race c" finds "c".
    const auto names = [&](const std::string& filter) {
        std::string all;
        for (const RoomListing& room : list.Sorted(filter)) all += room.name + ' ';
        return all;
    };
    CHECK(names("") == "l1 l2 a c b ");
    CHECK(names("HOST OF L") == "l1 l2 ");
    CHECK(names("l2") == "l2 ");
    CHECK(names("race c") == "c ");
    CHECK(names("nobody").empty());

    // Both rooms were last heard of at 10. An age of exactly five is still kept, 15.1 is too old.
    // Each call drops at most one room, so it takes two calls to empty the list, and a third on
    // the empty list does no harm.
    NetworkLobby::ForgetSilentRoom(15);
    CHECK(NetworkLobby::LanRooms.size() == 2);
    for (const std::size_t left : {1, 0, 0}) {
        NetworkLobby::ForgetSilentRoom(15.1);
        CHECK(NetworkLobby::LanRooms.size() == left);
    }

    // Anybody on the network can announce rooms, so the list stops at a hundred, however many
    // names are heard.
    for (int i = 0; i < 1000; ++i) announce(Text("liar's ", i), 20);
    CHECK(NetworkLobby::LanRooms.size() == 100);
    NetworkLobby::LanRooms.clear();
}

TEST_CASE("who finds a neighbour's match full can look on, as in a room at home, and knows what awaits him there") {
    const Meanwhile version(NetworkLobby::version, 2);
    // Both matches have every driver's seat taken. With four there is still a place for someone
    // who looks on, so nothing stands in his way; with six there is none left. The number of
    // drivers is told unchanged in either case.
    for (const auto& [drivers, obstacle] : {std::pair(4, ""), {6, "RoomIsFull"}}) {
        CAPTURE(drivers);
        NetworkLobby::Room match;
        match.Name = "den";
        match.PlayersCount = match.MaxPlayers = drivers;
        match.Version = NetworkLobby::version;
        match.ServerName = "Friday";
        match.ProMode = true;
        match.Services = "http://192.168.1.7:12008";
        // The match goes through JSON as it would from a neighbour, so name, seats and mode have
        // to survive that way to be found in the listing.
        NetworkLobby::HearOf(ToJson(match), 10);
        const RoomListing listing = NetworkLobby::RoomsElsewhere().at(0);
        CHECK(OpenRooms::ObstacleTo(listing) == obstacle);
        CHECK(RoomKeys::MaxPlayers.In(listing.properties) == drivers);
        CHECK(RoomKeys::ServerName.In(listing.properties) == "Friday");
        CHECK(RoomKeys::ProMode.In(listing.properties));
        NetworkLobby::LanRooms.clear();
    }
}

TEST_CASE("games on one machine hear what is broadcast") {
    CHECK(Broadcast::AddressFor("192.168.1.23") == "192.168.1.255");
    if (Network::Address().starts_with("127.")) return; // nobody to hear
    // Both listen on one port, as two games on the same machine do. Each must hear the word, also
    // the one that says it.
    const Broadcast ann(15152), bob(15152);
    // The number of the process sets the word apart from that of another run on the same network.
    const std::string word = "hello from " + std::to_string(getpid());
    ann.Say(word);
    const auto hears = [&word](const Broadcast& game) {
        bool isHeard = false;
        // What was heard once is remembered, since a message is gone after it has been read and
        // others may come in between.
        return HappensSoon([&] { return isHeard = isHeard || game.Hear() == word; });
    };
    CHECK(hears(ann));
    CHECK(hears(bob));
}

TEST_CASE(
    "the rooms of all regions are followed over HTTP, also to other services; what can't be read changes nothing") {
    std::atomic<int> asked = 0;
    const TestServer server([&](const std::string& request) {
        const bool isRight = request.starts_with("POST /TolvaneRooms/rooms/get_game_list.jsp");
        // The first and third answers hold a room and the second holds an error, as does the
        // answer to a request for anything else. The error must be logged and must leave the room
        // of the first answer in the list.
        return TestServer::Page(++asked == 2 || !isRight ? "{\"error\":\"soon\"}"
                                                         : R"([{"ActorNr":2,"GameId":"yard","Region":"us",
            "CreateOptions":{"MaxPlayers":6,"CustomProperties":{"version":3,"room_password":"yes","Full":false}}}])");
    });
    const Meanwhile services(ConfigFile::localServices, server.Address(""));
    {
        TestGame game;
        Content::Open(CONTENT);
        const Meanwhile version(NetworkLobby::version, 3);
        // The label is there just as a component that can own the routine.
        Object::Create("page").Add<UILabel>().StartRoutine(NetworkLobby::DoFetchingWebRooms());
        // Each look first runs a frame and then tests the count, because the routine goes on only
        // while frames run.
        CHECK(HappensSoon([&] { return game.Run(), asked == 3; }));
        CHECK(game.Logged("Failed to deserialize rooms"));
        const std::vector<RoomListing> rooms = NetworkLobby::LobbyRooms.Sorted();
        REQUIRE(rooms.size() == 1);
        CHECK(rooms[0].name == "yard");
        // ActorNr becomes the number of players and MaxPlayers the seats, and a room that says
        // "yes" to having a password counts as locked. Its version 3 is the one set above, so
        // nothing keeps the player out.
        CHECK((rooms[0].players == 2 && rooms[0].seats == 6 && rooms[0].isLocked));
        CHECK(RoomKeys::Region.In(rooms[0].properties) == "us");
        CHECK(OpenRooms::ObstacleTo(rooms[0]).empty());

        std::atomic<bool> isFound = false;
        const TestServer next([&](const std::string&) { return isFound = true, TestServer::Page("[]"); });
        // The routine is still running and isn't started again. It must look up the address for
        // each request, as one that it had kept would never lead it to the new server.
        ConfigFile::localServices = next.Address("");
        CHECK(HappensSoon([&] { return game.Run(), isFound.load(); }));
    }
}
