/*
 * Plays scenes from the social side of the game: the chat page, the chat over the road, the inbox,
 * clubs, groups and invitations. Nearly all cases start from AnnAndBob, which signs ann in, adds
 * the managers and waits until she is in the channel Global. Bob then acts through a Talker or
 * through requests to the services, and ann's game has to run before she notices, hence RunUntil
 * and Run between a deed and its check. The checks read what a player would see, such as labels,
 * buttons and dialogs, or what bob hears in return. Language, ban and the list of rooms are
 * static, so cases that change them and go on to others put them back themselves.
 */
#include "game/social/chat/ChatRoom.h"

#include "game/cars/input/XInput.h"
#include "game/community/boards/Leaderboard.h"
#include "game/community/clubs/ClubManager.h"
#include "game/core/text/Dates.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/chat/ChatViewer.h"
#include "game/social/chat/Requests.h"
#include "game/social/inbox/Conversation.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/social/messaging/InboxManager.h"
#include "game/social/messaging/PlayerConfig.h"
#include "game/ui/menus/GarageTutorial.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Message.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"
#include "services/answers/Players.h"
#include "tests/support/Meanwhile.h"
#include "tests/support/RoomGuests.h"
#include "tests/support/RunningServices.h"
#include "tests/support/StartedGame.h"
#include "tests/support/Talker.h"

namespace {

// Bob is logged in to the chat under this long id, while the cases ask for his status, his
// friendship or his silence as plain bob. So they also check that both ids count as the same
// player.
constexpr const char* bobsId = "bob_#$_another.edition";

/// Ann's game, and bob, who says what another one would.
struct AnnAndBob {
    AnnAndBob() {
        ann.SignIn();
        ConfigFile::IOSUnderReview = true; // nobody has to sign in
        Object& always = Object::Create("Always");
        always.Add<InboxManager>();
        always.Add<RizidClubManager>();
        always.Add<Players>();
        always.Add<GroupsManager>();
        always.Add<PlayerRequests>();
        chat = &always.Add<ChatManager>();
        // Lines are stamped with ServerTime(), and milliseconds since 1970 passed this number in
        // 2001. A smaller value means that the servers' time hasn't come yet, and the ages of the
        // lines would be wrong.
        const auto knowsTheTime = [] {
            return NetworkLobby::ServerTime() > 1'000'000'000'000;
        }; // as the servers tell it
        REQUIRE(ann.RunUntil([&] { return chat->IsIn("Global") && knowsTheTime(); }));
        services.store.Change<StoredPlayer>("bob", [](StoredPlayer& player) { player.name = "Bob"; });
        bob.Hear<ChatWelcome>();
        bob.Say(ChatSubscribe{{"Global"}, -1});
        bob.Hear<ChatSubscribed>();
    }

    void Say(ChatMessage line) {
        // Sender, name and time are filled in here, so whatever a case gives for these three is
        // overwritten.
        line.SenderId = bobsId;
        line.SenderName = "Bob";
        line.Time = Text(NetworkLobby::ServerTime());
        bob.Say(ChatPublish{"Global", {.text = ToJson(line)}});
    }
    // Both halves of the key press are handed over before the frame runs, so the page deals with a
    // complete press in one step.
    void Press(Key key) {
        for (const auto kind : {InputEvent::Kind::KeyDown, InputEvent::Kind::KeyUp})
            UICamera::Handle({.kind = kind, .key = key});
        ann.game.Run();
    }

    /// What the page shows, from top to bottom.
    static std::string Seen(const Object& page) {
        // Sorted by height with the greatest y first, because y grows upwards: rows at 0 and -80
        // come out in that order. Rows that are switched off don't count, so the result is what is
        // visible and not all that the channel holds.
        std::map<float, std::string, std::greater<>> rows;
        for (const ChatIcon* row : page.GetAllInChildren<ChatIcon>(Object::Include::OnlyActive))
            rows[row->object.Get<UIArea>()->offset.y] = row->bubble->text->text;
        std::string all;
        for (const auto& [place, text] : rows) all += text + '|';
        return all;
    }

    // The order of these members matters. They are made from top to bottom, and ann and bob need
    // the address and port of services that already run; they are destroyed from bottom to top, so
    // both are gone before the services stop.
    const NewMachine machine;
    RunningServices services;
    StartedGame ann{"ann", services.Address()};
    Talker bob{services.Port(), "/TolvaneIM/chat", ChatLogin{bobsId, "secret of bob"}};
    ChatManager* chat;
};

} // namespace

TEST_CASE("the chat shows what everybody says and who invites the player, and sends what he writes") {
    AnnAndBob both;
    Object::Create("Notice").Add<InvitationNotice>();
    both.Say({.Message = "hello"});
    // An invitation to somebody else counts among the lines of the channel, but the page leaves it
    // out: four lines arrive here and three are expected on the page below.
    both.Say({.Type = 1, .Message = "Invite", .ReceiverId = "carl"});
    both.Say({.Type = 1, .Message = "Invite", .ReceiverId = "ann"});
    // Of these 3000 letters the page shows 500, and neither the line break nor the control
    // character after them.
    both.Say({.Message = std::string(3000, 'x') + "\n\x01"});
    // The label may be gone again by the time the fourth line arrives, so it is looked for at each
    // step of the wait and remembered.
    bool isInvited = false; // somebody tells her so, for a moment
    CHECK(both.ann.RunUntil([&] {
        isInvited = isInvited || Dialogs::lastLabel;
        return both.chat->Lines("Global").size() == 4;
    }));
    CHECK(isInvited);

    Object& page = *Object::Spawn("ui/Page");
    Object::Spawn("chat/Room", &page);
    const auto shows = [&](const std::string& lines) {
        return both.ann.RunUntil([&] { return AnnAndBob::Seen(page) == lines; });
    };
    const std::string before = "hello|\u200EBob invited you, but no longer plays there.|",
                      last = std::string(500, 'x') + '|';
    CHECK(shows(before + last));
    both.bob.Say(ChatStatus{.status = ChatManager::Playing, .message = "harbour"});
    CHECK(shows("hello|\u200EBob invited you to play|" + last));

    // Nothing has been clicked before this: the page has to take typed text as soon as it is open.
    UICamera::Handle({.kind = InputEvent::Kind::Text, .text = "hi Bob"});
    both.Press(Key::Return);
    // Bob hears other lines of the channel too, so he reads on until hers comes.
    std::string heard;
    while (heard != "hi Bob") heard = FromJson<ChatMessage>(both.bob.Hear<ChatLines>().lines.at(0).text)->Message;
    CHECK(shows("hello|\u200EBob invited you to play|" + last + "hi Bob|"));

    ChatView& view = *page.GetInChildren<ChatView>();
    // With Mute chosen, Ask puts a different question depending on whether the sender is among the
    // friends of the inbox. The list is filled by hand between the two calls, so the same sender
    // is first a stranger and then a friend.
    view.action = ChatAction::Mute;
    view.Ask({.SenderId = "bob", .SenderName = "Bob"});
    CHECK(Dialogs::lastMsg->name == "Messages/MutePlayer");
    const auto bob = std::make_shared<Friend>("bob", "Bob");
    bob->status = IMFriendStates::STATUS_SEND_ACCEPTED;
    InboxManager::instance->allIMFriends = {bob};
    view.Ask({.SenderId = "bob", .SenderName = "Bob"});
    CHECK(Dialogs::lastMsg->name == "Messages/MuteFriend"); // he is silent in the inbox, too
    // Confirming takes away the rows that bob has already written, under his long id as well, and
    // leaves her own line.
    view._DoMuteFriendOK();
    CHECK(shows("hi Bob|"));
}

TEST_CASE("who reads further up in the chat and writes sees his own line") {
    AnnAndBob both;
    // Five lines of 401 letters each are more than the page can show at once, so that there is
    // something to scroll.
    for (int i = 0; i < 5; ++i) both.Say({.Message = Text(i, std::string(400, 'x'))});
    both.Say({.Message = "last"});
    REQUIRE(both.ann.RunUntil([&] { return both.chat->Lines("Global").size() == 6; }));
    Object& page = *Object::Spawn("ui/Page");
    Object::Spawn("chat/Room", &page);
    const auto shows = [&](const char* line) {
        return both.ann.RunUntil([&] { return AnnAndBob::Seen(page).find(line) != std::string::npos; });
    };
    REQUIRE(shows("last|"));
    page.GetInChildren<ChatView>()->list->Drag(-300);
    both.Say({.Message = "meanwhile"});
    REQUIRE(both.ann.RunUntil([&] { return both.chat->Lines("Global").size() == 7; }));
    // The channel has the line already; this frame gives the page its chance to show it, without
    // which the next check would prove nothing.
    both.ann.game.Run();
    CHECK(AnnAndBob::Seen(page).find("meanwhile") == std::string::npos); // he goes on reading
    UICamera::Handle({.kind = InputEvent::Kind::Text, .text = "hi Bob"});
    both.Press(Key::Return);
    // Sending takes the list back to its end, so the line that came while she was reading appears
    // together with her own.
    CHECK(shows("meanwhile|hi Bob|"));
}

TEST_CASE("nobody reads that a channel is empty before he is in it") {
    AnnAndBob both;
    Object& page = *Object::Spawn("ui/Page");
    Object::Spawn("chat/Room", &page);
    // Neither channel has any lines, but she is in the first and not in the second. The text about
    // emptiness has to depend on being in the channel, since without that an empty list may just
    // mean that the lines haven't come.
    for (const std::string channel : {"Global", "on its way"}) {
        CAPTURE(channel);
        page.GetInChildren<ChatView>()->LoadChat(channel);
        both.ann.game.Run();
        CHECK(page.FindChild("Empty")->IsActive() == both.chat->IsIn(channel));
    }
}

TEST_CASE("who writes while he drives has all keys for it, and the car gets them back at once") {
    AnnAndBob both;
    Object& page = *Object::Spawn("ui/Page");
    ChatViewer& viewer = *Object::Spawn("chat/Viewer", &page)->Get<ChatViewer>();
    both.ann.game.Run();
    CHECK(XInput::AreTheCars());
    // The two keys treat the line differently. Escape throws it away, so in the second round the
    // text is wasd again and not wasdwasd. Return finds nobody who could hear it and keeps it,
    // which is why the later openings still find wasd.
    for (const Key leaves : {Key::Escape, Key::Return}) {
        viewer.Open();
        both.ann.game.Run();
        CHECK(!XInput::AreTheCars());
        UICamera::Handle({.kind = InputEvent::Kind::Text, .text = "wasd"});
        CHECK(viewer.userInput->text == "wasd");
        both.Press(leaves);
        CHECK(XInput::AreTheCars());
        CHECK(!viewer.userInput->object.IsActive());
    }
    CHECK(Dialogs::lastLabel); // that nobody has heard it: she is in no room
    viewer.Open();
    both.ann.game.Run();
    UICamera::Handle({.kind = InputEvent::Kind::PointerDown, .position = {700, 400}}); // on the road
    both.ann.game.Run();
    CHECK(XInput::AreTheCars());
    viewer.Open();
    CHECK(viewer.userInput->text == "wasd");
    both.ann.game.Run();
    // The inbox opens over the line that is being written. Closing it with Escape must give the
    // keys back to the car, and unlike Escape in the line itself it must not cost her the text.
    InboxUIHandler::Show(); // a friend has written
    both.ann.game.Run();
    GuiManager::OnEscape();
    CHECK(XInput::AreTheCars());
    viewer.Open();
    CHECK(viewer.userInput->text == "wasd");
    viewer.object.SetActive(false); // a match begins, or goes on somewhere else, where another chat is
    // The unfinished line has to outlive the viewer in which it was typed: a second viewer, made
    // while the first is switched off, finds it too.
    ChatViewer& next = *Object::Spawn("chat/Viewer", &page)->Get<ChatViewer>();
    next.Open();
    CHECK(next.userInput->text == "wasd");
    next.object.DestroyNow();
    viewer.object.SetActive(true);
    viewer.Open();
    CHECK_FALSE(Dialogs::lastMsg);
    // The ban comes while the line is already open, so it is noticed when she sends. Further down
    // it is there beforehand, and then the line doesn't even open.
    PlayerConfig::isBanned = true;
    both.Press(Key::Return);
    CHECK(Dialogs::lastMsg);
    Dialogs::lastMsg->DestroyNow();
    PlayerConfig::isBanned = true; // the services may have told meanwhile that she isn't
    viewer.Open();
    CHECK(Dialogs::lastMsg);
    CHECK(!viewer.userInput->object.IsActive());
    PlayerConfig::isBanned = false;
}

TEST_CASE("what is said in a room never covers a long board above it, nor the count before a match") {
    AnnAndBob both;
    Object& page = *Object::Spawn("ui/Page");
    ChatViewer& viewer = *Object::Spawn("chat/Viewer", &page)->Get<ChatViewer>();
    Object& board = Object::Create("Board", &page);
    UIArea& place = board.Add<UIArea>();
    place.size = {210, 100};
    place.from = place.to = place.pivot = {};
    // With its anchors and pivot in the lower left corner, the board reaches from 32 to 242 across
    // and from 290 to 390 upwards. Between 188 and 290 there are 102 units for the lines, and just
    // one of the five long ones fits.
    place.offset = {32, 290}; // screen units from below, where the lines begin at 188
    const std::string text = "wait for me please, I have to paint my car again, it will only take a minute or two";
    const std::vector<ChatMessage> lines(5, {.SenderName = "Bob", .Message = text});
    // Raised directly, as if the lines had come from the chat, so the case needs neither a room
    // nor a connection.
    ChatManager::OnReceiveChatMessage.Raise(ChatManager::RoomChannel(), lines);
    const auto shown = [&] {
        both.ann.game.Run(3);
        return std::ranges::count_if(viewer.rows->Children(), &Object::IsActive);
    };
    CHECK(shown() == 5);
    // The viewer keeps clear of whatever is named here. Moved to 700 across, the board no longer
    // stands over the lines, and all five come back although its height hasn't changed.
    viewer.above = {&board};
    CHECK(shown() == 1);
    place.offset.x = 700; // beside them
    CHECK(shown() == 5);
}

TEST_CASE("who comes into a room later can read there what was said before") {
    AnnAndBob both;
    RunningRooms rooms;
    const Company company{rooms.server.Address(), {"bob"}};
    Rooms::Client().Connect(rooms.server.Address(), {"game", "3.0", PassOf("game")});
    REQUIRE(both.ann.RunUntil([] { return Rooms::AreConnected(); }));
    Rooms::Client().JoinRoom("house");
    REQUIRE(both.ann.RunUntil([] { return Rooms::AreWeInside(); }));
    both.chat->JoinChannel("house");
    both.bob.Say(ChatSubscribe{{"house"}, -1});
    both.bob.Say(ChatPublish{"house", {.text = ToJson(ChatMessage{.SenderId = bobsId, .Message = "hello"})}});
    REQUIRE(both.ann.RunUntil([&] { return both.chat->Lines("house").size() == 1; }));

    // The viewer is made after the line has arrived, so it can't have heard it come and must take
    // it from what the channel has kept.
    ChatViewer& viewer = *Object::Spawn("chat/Viewer", Object::Spawn("ui/Page"))->Get<ChatViewer>();
    viewer.Open();
    both.ann.game.Run();
    const Object& latest = *viewer.rows->Children()[0];
    CHECK(latest.IsActive());
    CHECK(latest.GetInChildren<UILabel>()->text == "Bob: \u2068hello");

    Object& page = *Object::Spawn("ui/Page");
    // She reads Global while bob speaks in the room. Of his two lines just the notice that he has
    // come in may show up there; the comparison is exact, so the question about where she is would
    // be noticed.
    Object::Spawn("chat/Room", &page)->Get<ChatRoom>()->OnGlobal();
    for (const char* text : {"where are you?", JoinNotice})
        both.bob.Say(ChatPublish{"house", {.text = ToJson(ChatMessage{.SenderId = bobsId, .Message = text})}});
    CHECK(both.ann.RunUntil([&] { return AnnAndBob::Seen(page) == "has joined the room!|"; })); // wherever she reads

    const auto canInvite = [&] {
        page.GetInChildren<ChatRoom>()->ShowInvite();
        both.ann.game.Run();
        return page.GetInChildren<ChatIcon>(Object::Include::OnlyActive)->button->object.IsActive();
    };
    CHECK(canInvite());
    // Whether somebody is in the room is told by the ID among his properties. Nobody here has
    // published one, so it is set by hand, and the button to invite bob must then disappear.
    for (auto& [number, player] : Rooms::Client().players) PlayerKeys::ID.Set(player.properties, player.nickname);
    CHECK(!canInvite()); // he is here
}

TEST_CASE("who goes home from a room is no longer said to play there, and hears nothing of it") {
    AnnAndBob both;
    RunningRooms rooms;
    const Company company{rooms.server.Address(), {"bob"}};
    Object::Create("lobby").Add<NetworkLobby>().SetEnabled(false);
    Talker friendOfHers(both.services.Port(), "/TolvaneIM/im", IMLogin{.userID = "bob", .token = "secret of bob"});
    friendOfHers.Hear<IMResponeFriends>();
    REQUIRE(both.ann.RunUntil([] { return InboxManager::instance->IsAlive(); }));
    // Friendship comes first, because bob's inbox is to hear which room she is in. He asks and she
    // accepts; the chat has its own list of watched players, to which ChatFriends adds her.
    friendOfHers.Say(IMRequestFriendStatus{"ann", IMFriendStates::STATUS_SEND_REQUEST});
    REQUIRE(both.ann.RunUntil([] { return InboxManager::instance->totalRequestsCount() == 1; }));
    InboxManager::instance->AcceptFriendRequest("bob");
    both.bob.Say(ChatFriends{.add = {"ann"}});

    Rooms::Client().Connect(rooms.server.Address(), {"game", "3.0", PassOf("game")});
    REQUIRE(both.ann.RunUntil([] { return Rooms::AreConnected(); }));
    Rooms::Client().JoinRoom("house");
    REQUIRE(both.ann.RunUntil([&] { return both.chat->IsIn("house"); }));
    // Two pages stand for two ways of missing the end of a room: the first is switched off while
    // it happens and has to find out when it is switched on again, the second is open and has to
    // react at once.
    ChatRoom& page = *Object::Spawn("chat/Room", Object::Spawn("ui/Page"))->Get<ChatRoom>();
    page.userInput->SetText("once more");
    page.object.SetActive(false);
    const ChatRoom& open = *Object::Spawn("chat/Room", Object::Spawn("ui/Page"))->Get<ChatRoom>();
    open.userInput->SetText("between us");
    Rooms::Client().Disconnect();
    CHECK(both.ann.RunUntil([&] { return !both.chat->IsIn("house"); }));
    CHECK(open.userInput->text.empty()); // nobody else reads it
    page.object.SetActive(true);
    CHECK(page.currentChatLabel->text == Translations::Get("Global Chat Room"));
    CHECK(!both.chat->WantsToBeIn("house"));
    for (const std::string room : {"house", ""}) {
        CAPTURE(room);
        CHECK(friendOfHers.Hear<IMFriendRoomStatus>().roomID == room);
        ChatStatus seen;
        // For the first round bob may still hear that she is online without a room, and such
        // statuses are skipped until the one with the room comes. In the second round being online
        // without a room is the very thing expected, so the next status is taken as it is.
        do seen = both.bob.Hear<ChatStatus>();
        while (seen.status == ChatManager::OnlineNow && !room.empty());
        CHECK(seen.message == room);
    }
}

TEST_CASE("who is forbidden to write while he reads the club's chat is told so, then and at each try") {
    AnnAndBob both;
    REQUIRE(both.ann.RunUntil([] { return InboxManager::instance->IsAlive(); }));
    ChatRoom& room = *Object::Spawn("chat/Room", Object::Spawn("ui/Page"))->Get<ChatRoom>();
    // The list of moderators is changed on the loop of the services themselves, so that it doesn't
    // change while they deal with a request. Bob has to be on it for the ban that follows.
    both.services.services.loop.Post([&] { both.services.services.moderators = {"bob"}; });
    both.services.Answer("/TolvaneIAP/player_inspect_action.jsp", "bob",
                         {{"playerID", "ann"}, {"pmBan", "true"}, {"period", "86400000"}});
    REQUIRE(both.ann.RunUntil([] { return PlayerConfig::isBanned && Dialogs::lastMsg; }));
    // The first dialog is taken away so that the one checked below can only come from trying to
    // send. The refused text stays in the line.
    Dialogs::lastMsg->DestroyNow();
    room.userInput->SetText("hello");
    room.DoSend();
    CHECK(Dialogs::lastMsg);
    CHECK(room.userInput->text == "hello");
}

TEST_CASE("an invitation waits for the match to begin, and leads also to a room whose master is invisible") {
    AnnAndBob both;
    // The rooms below are listed with version 2, so her game has to be of the same version for
    // them to concern her.
    const Meanwhile version(NetworkLobby::version, 2);
    Object& page = *Object::Spawn("ui/Page");
    ChatView& view = *Object::Spawn("chat/Room", &page)->Get<ChatRoom>()->chatView;
    both.Say({.Type = 1, .Message = "Invite", .ReceiverId = "ann", .RoomName = "house"});
    REQUIRE(both.ann.RunUntil([&] { return both.chat->Lines("Global").size() == 1 && both.chat->IsKnown("bob"); }));
    // Replaces the list of rooms and redraws the page. Bob counts as being in the house if he is
    // its master or if his status names it. With Carl as master and no status from bob the
    // invitation is out of date; with the status it is good again, or has to wait while the match
    // hasn't begun.
    const auto shows = [&](const char* master, bool isPlaying, const char* text) {
        NetworkLobby::LobbyRooms.Update({{.name = "house",
                                          .seats = 4,
                                          .properties = {RoomKeys::PlayerName.Is(master), RoomKeys::Version.Is(2),
                                                         RoomKeys::GameIsPlaying.Is(isPlaying)}}});
        view.Refresh();
        both.ann.game.Run();
        CHECK(AnnAndBob::Seen(page) == text);
    };
    shows("Carl", true, "\u200EBob invited you, but no longer plays there.|");
    shows("Bob", true, "\u200EBob invited you to play|");
    both.bob.Say(ChatStatus{.status = ChatManager::Playing, .message = "house"});
    REQUIRE(both.ann.RunUntil([&] { return both.chat->GetMemberStatus("bob").Room() == "house"; }));
    shows("Carl", false, "\u200EBob invited you... please wait|");
    shows("Carl", true, "\u200EBob invited you to play|");
    NetworkLobby::LobbyRooms.Clear();
}

TEST_CASE("the boards lead into the matches of others, but not out of one's own drive") {
    AnnAndBob both;
    const Meanwhile version(NetworkLobby::version, 2);
    // Gives bob points, so that the overall board has a row for him; the button to join belongs to
    // such a row.
    both.services.store.Change<StoredPlayer>("bob", [](StoredPlayer& player) { player.totals.MYXP = 5; });
    LeaderBoardView2& boards = *GuiManager::SetGui("DedarOvurBoard_ingame")->Get<LeaderBoardView2>();
    boards.SetLType(LeaderBoardView2::LeaderboardType::Overall);
    REQUIRE(both.ann.RunUntil([&] { return both.chat->IsKnown("bob"); }));
    both.bob.Say(ChatStatus{.status = ChatManager::Playing, .message = "house"});
    NetworkLobby::LobbyRooms.Update(
        {{.name = "house", .seats = 4, .properties = {RoomKeys::Version.Is(2), RoomKeys::GameIsPlaying.Is(true)}}});
    REQUIRE(both.ann.RunUntil([&] { return both.chat->GetMemberStatus("bob").Room() == "house"; }));
    // Bob and his room stay the same in both rounds. Opened over a drive, the board must not offer
    // to join; opened elsewhere, it must.
    for (const bool isOverDrive : {true, false}) {
        boards.ingame = isOverDrive;
        boards.checkChange();
        both.ann.game.Run();
        CHECK(!Object::Find("Join") == isOverDrive);
    }
    NetworkLobby::LobbyRooms.Clear();
    GuiManager::ClearGui();
}

TEST_CASE("who is sent away from a club sees that he no longer talks there") {
    AnnAndBob both;
    const RizidClubManager& clubs = *RizidClubManager::instance;
    ChatRoom& room = *Object::Spawn("chat/Room", Object::Spawn("ui/Page"))->Get<ChatRoom>();
    both.services.Answer("/TolvaneIAP/club_create.jsp", "bob", {{"name", "Foxes"}});
    const auto hears = [&](bool wanted) {
        return both.ann.RunUntil([&] { return both.chat->IsIn("club Foxes") == wanted; });
    };
    // The second round checks that nothing left over from being sent away keeps her out of the
    // club's channel when she joins again.
    for (int i = 0; i < 2; ++i) { // he may come back
        both.services.Answer("/TolvaneIAP/club_join.jsp", "ann", {{"club", "Foxes"}});
        RizidClubManager::instance->GetClubInfo();
        REQUIRE(both.ann.RunUntil([&] { return clubs.joinedClub != nullptr; }));
        room.OnClub();
        room.userInput->SetText("between us");
        CHECK(hears(true));
        both.services.Answer("/TolvaneIAP/club_kick.jsp", "bob", {{"memberIDs", R"(["ann"])"}});
        // She doesn't ask for the club again after the kick: losing the channel and the club has
        // to reach her game by itself. The page then falls back to Global, and the line meant for
        // the club must not go there with it.
        CHECK(hears(false));
        CHECK(both.ann.RunUntil([&] { return !clubs.joinedClub; }));
        both.ann.game.Run();
        CHECK(room.currentChatLabel->text == Translations::Get("Global Chat Room")); // where he still can
        CHECK(room.userInput->text.empty());
    }
}

TEST_CASE("how long ago something was said") {
    TestGame game;
    Content::Open(CONTENT);
    // Ages are rounded down, and the 100 ms added below must not change them. A month has 30 days
    // and a year twelve of those, so 31'104'000 s, which is 360 days, is the first full year, and
    // one second less is still 11 months. A line from the future, as when two clocks differ,
    // counts as said now.
    const std::tuple<std::int64_t, const char*, const char*> cases[] = {
        {-5, "Now", "Now"},   {0, "Now", "Now"},       {59, "Now", "59 s"},          {60, "1 m", "1 m"},
        {3600, "1 h", "1 h"}, {172'800, "2 D", "2 D"}, {31'103'999, "11 M", "11 M"}, {31'104'000, "1 Y", "1 Y"},
    };
    for (const auto& [seconds, inMinutes, exactly] : cases) {
        CHECK(AgeText(seconds * 1000 + 100) == inMinutes);
        CHECK(AgeText(seconds * 1000 + 100, true) == exactly);
    }
    Translations::SwitchLanguageTo(LanguageCode::ES);
    // The ll is needed: 30 days are 2'592'000'000 ms, more than a 32-bit int can hold.
    constexpr std::int64_t month = 30ll * 86'400'000;
    CHECK(AgeText(month) == "1 mes");
    CHECK(AgeText(3 * month) == "3 meses");
    Translations::SwitchLanguageTo(LanguageCode::EN);
}

TEST_CASE("whoever shows a player shows his new name's letter, too, also where nothing is opened anew") {
    AnnAndBob both;
    InboxManager& inbox = *InboxManager::instance;
    REQUIRE(both.ann.RunUntil([&] { return inbox.IsAlive(); }));
    both.ann.game.Run(2); // it says who she is
    // Writing to bob puts him into her inbox, and the wait below needs him there before he changes
    // his name.
    inbox.SendIMessage("bob", "Bob", "hello");
    PlayerFace& face = Object::Create("Face").Add<PlayerFace>();
    face.letter = Object::Create("Letter").Add<UILabel>();
    face.Show("bob");
    CHECK(both.ann.RunUntil([&] { return face.letter->text == "B" && inbox.GetFriendById("bob"); }));
    // Show isn't called again after this, so the face has to follow the new name by itself. A name
    // handed to Show counts at once, even against the one already known.
    both.services.Answer("/Tolvane/update_name.jsp", "bob", {{"name", "Rob"}});
    CHECK(both.ann.RunUntil([&] { return face.letter->text == "R"; }));
    face.Show("bob", "Tim"); // a list that has just come knows it earlier
    CHECK(face.letter->text == "T");
}

TEST_CASE("who plays another edition of the game has its sign on his face; nobody sees one on his own") {
    AnnAndBob both;
    // Ann gets the same edition as bob. Otherwise her own face would have no sign simply because
    // there was nothing to show.
    for (const char* const player : {"ann", "bob"})
        both.services.store.Change<StoredPlayer>(player, [](StoredPlayer& who) { who.edition = "TolvaneSteam"; });
    PlayerFace& face = Object::Create("Face").Add<PlayerFace>();
    Object& sign = Object::Create("Sign");
    sign.Add<UITexture>();
    face.edition = sign.Add<UITextureDynamic>();
    for (const std::string player : {"bob", "ann"}) {
        face.Show(player);
        CHECK(both.ann.RunUntil([&] { return Players::Instance->LookUp(player).edition == "TolvaneSteam"; }));
        CHECK(sign.IsActiveItself() == (player == "bob"));
    }
}

TEST_CASE("players found groups, ask each other into them and talk there") {
    AnnAndBob both;
    GroupsManager& groups = *GroupsManager::Instance;
    // The spaces around the name are cut off, and the id is put together from the founder, the
    // name and a further part. Create returns an empty id when it refuses, here for a name she has
    // already used and for one of spaces alone.
    const std::string foxes = groups.Create(" Dune Foxes ");
    CHECK(foxes.starts_with("ann_Dune Foxes_")); // and what nobody can guess
    CHECK(groups.Create("Dune Foxes").empty());
    CHECK(groups.Create("  ").empty());
    CHECK(both.ann.RunUntil([&] { return both.chat->IsIn(foxes); }));
    CHECK(both.chat->DoSend(foxes, "Nobody here but me"));
    // A banned player gets the message and nothing that sounds like success. The same request is
    // repeated after the ban is lifted, and bob hears that one.
    PlayerConfig::isBanned = true;
    groups.SendInviteGroupRequest("bob", foxes);
    CHECK(Dialogs::lastMsg); // says that he may not
    CHECK_FALSE(Dialogs::lastLabel);
    PlayerConfig::isBanned = false;
    groups.SendInviteGroupRequest("bob", foxes);
    const auto asked = FromJson<InviteMessage>(both.bob.Hear<ChatPrivate>().line.text).value();
    CHECK(asked.Group.GroupName == "Dune Foxes");

    // Bob uses the same code for asking and for answering; Accept in the message makes the
    // difference. The group keeps him as a member under his long id.
    const auto tell = [&](InviteMessage message) {
        message.SenderId = message.SenderName = bobsId;
        both.bob.Say(ChatPrivate{"ann", {.code = int(ChatCode::GroupInvitation), .text = ToJson(message)}});
    };
    tell({.Group = asked.Group, .Accept = true});
    CHECK(both.ann.RunUntil([&] {
        return groups.MyGroups().at(foxes).Members == std::vector<std::string>{"ann", bobsId};
    }));
    SelectGroup& menu = *Object::Spawn("chat/Room", Object::Spawn("ui/Page"))->Get<ChatRoom>()->groups;
    menu.Setup("bob");
    CHECK(menu.nothing->IsActive()); // he is in all of them already, whatever edition he plays
    menu.DoCancel();
    // These ids are channels open to everybody. If such an invitation were taken up, the number of
    // groups would go beyond the two expected below.
    for (const char* const heardByMany : {"Global", "US"})
        tell({.Group = {.GroupId = heardByMany, .GroupName = "Family", .Owner = "bob", .Members = {"bob"}}});
    for (int i = 0; i < 2; ++i) { // she may come back
        // In the first round she isn't in this group yet, and leaving must do no harm. In the
        // second she is, and bob hears a Reject, which the loop below skips on its way to the
        // Accept.
        groups.Leave("bob_Owls");
        tell({.Group = {.GroupId = "bob_Owls", .GroupName = "Owls", .Owner = "bob", .Members = {"bob"}}});
        CHECK(both.ann.RunUntil([&] {
            // The invitation may not have arrived yet, so accepting is tried at each step until
            // the second group is there.
            PlayerRequests::Instance->OnAccepted();
            return groups.MyGroups().size() == 2;
        }));
        InviteMessage answer;
        do answer = FromJson<InviteMessage>(both.bob.Hear<ChatPrivate>().line.text).value();
        while (answer.Reject);
        CHECK(answer.Accept);
    }
    CHECK(groups.MyGroups().size() == 2); // none where all the world would hear the family
    groups.Leave(foxes);
    CHECK(FromJson<InviteMessage>(both.bob.Hear<ChatPrivate>().line.text)->Reject);
    CHECK(groups.MyGroups().size() == 1);

    ConfigFile::UserToken().clear();
    CHECK(both.ann.RunUntil([&] { return !both.chat->IsConnected(); }));
    groups.SendInviteGroupRequest("carl", "bob_Owls");
    CHECK(Object::Find("Messages/ServerNotRespondingTryLater")); // nobody has heard it
}

TEST_CASE("who founds a group is asked for its name until there is a good one") {
    AnnAndBob both;
    Object& page = *Object::Spawn("ui/Page");
    SelectGroup& menu = *Object::Spawn("chat/Room", &page)->Get<ChatRoom>()->groups;
    GroupsManager::Instance->Create("Foxes");
    menu.Setup();
    menu.DoCreate();
    // The first two names are refused, one for being empty and one for being taken, and each time
    // the question has to be there again for the next round. Owls is accepted, so no question
    // remains and there are two groups.
    for (const std::string name : {"", "Foxes", "Owls"}) {
        CAPTURE(name);
        REQUIRE(Dialogs::lastMsg);
        Message& question = *Dialogs::lastMsg->Get<Message>();
        question.Inputs[0]->SetText(name);
        question.Press(0);
        both.ann.game.Run();
    }
    CHECK(!Dialogs::lastMsg);
    CHECK(GroupsManager::Instance->MyGroups().size() == 2);
}

TEST_CASE("who is in many groups can still found another one, and leave one") {
    AnnAndBob both;
    UICamera::screenSize = {960, 720};
    ChatRoom& page = *Object::Spawn("chat/Room", Object::Spawn("ui/Page"))->Get<ChatRoom>();
    // Twenty groups make the list longer than the screen. The origin lies in the middle of the 960
    // by 720 units, so -360 is the lower edge and 480 the right one, and both buttons have to stay
    // inside them.
    for (int i = 0; i < 20; ++i) page.OpenGroup(GroupsManager::Instance->Create(Text("Crew ", i)));
    page.OnGroups();
    both.ann.game.Run(3);
    for (const Ref<Object>& button : {page.groups->create, page.groups->leave}) {
        const Rect place = UIBoundsOf(*button).value();
        CHECK(place.low.y > -360);
        CHECK(place.high.x < 480);
    }
}

TEST_CASE("who leaves a group doesn't say to everybody what he was writing there") {
    AnnAndBob both;
    ChatRoom& page = *Object::Spawn("chat/Room", Object::Spawn("ui/Page"))->Get<ChatRoom>();
    page.OpenGroup(GroupsManager::Instance->Create("Owls"));
    page.userInput->SetText("between us");
    page.LeaveGroup();
    CHECK(page.currentChatLabel->text == Translations::Get("Global Chat Room"));
    // The page is back in Global now, where the next press of Return would have sent the text to
    // everybody.
    CHECK(page.userInput->text.empty());
}

TEST_CASE("who goes on with his line in another language reads in that one where he writes") {
    AnnAndBob both;
    ChatRoom& page = *Object::Spawn("chat/Room", Object::Spawn("ui/Page"))->Get<ChatRoom>();
    page.userInput->SetText("who drives?");
    page.object.SetActive(false);
    Translations::SwitchLanguageTo(LanguageCode::ES);
    page.object.SetActive(true);
    // The line is restored when the page is switched on, and the label above it must not be
    // restored in the old language along with it. The expected text is asked for in Spanish by
    // name, so the check doesn't depend on the language having been switched.
    CHECK(page.currentChatLabel->text == Translations::Get("Global Chat Room", LanguageCode::ES));
    Translations::SwitchLanguageTo(LanguageCode::EN);
}

TEST_CASE("who is called into a match while he writes in the chat finds his line again there") {
    AnnAndBob both;
    const auto open = []() -> ChatRoom& {
        return *Object::Spawn("chat/Room", Object::Spawn("ui/Page"))->Get<ChatRoom>();
    };
    ChatRoom& page = open();
    page.userInput->SetText("who drives?");
    // The whole page is destroyed and not just switched off, so the line has to be kept outside it
    // for the next page to find.
    page.object.DestroyNow();
    CHECK(open().userInput->text == "who drives?");
}

TEST_CASE("groups are kept by their ids, and those from before are known") {
    AnnAndBob both;
    // One form has the groups directly under their ids, the other wraps them in an object called
    // groups. Both have to be read, while saving uses the first, as the check at the end shows.
    const char* const forms[] = {R"({"bob_Owls":{"GroupId":"bob_Owls","GroupName":"Owls"}})",
                                 R"({"groups":{"bob_Owls":{"GroupId":"bob_Owls","GroupName":"Owls"}}})"};
    for (const char* const form : forms) {
        PlayerPrefsWrapper::SetString("MyGroups", form);
        // A new manager takes over as Instance and reads what has been stored; the one made by
        // AnnAndBob started before the text was there.
        Object::Create("Groups").Add<GroupsManager>();
        both.ann.game.Run();
        CHECK(GroupsManager::Instance->MyGroups().contains("bob_Owls"));
    }
    GroupsManager::Instance->Create("Foxes");
    CHECK(PlayerPrefsWrapper::GetString("MyGroups").starts_with(R"({"ann_Foxes_)"));
}

TEST_CASE("who asks to be a friend is answered, and nobody asks twice") {
    AnnAndBob both;
    const auto ask = [&](ChatCode code, InviteMessage message) {
        message.SenderId = bobsId;
        both.bob.Say(ChatPrivate{"ann", {.code = int(code), .text = ToJson(message)}});
    };
    // Bob sends his line to Global after the private messages and over the same connection. Once
    // she has the line, those have been dealt with, so the number of requests is final.
    const auto isTold = [&] { return both.chat->Lines("Global").size() > 0; };
    REQUIRE(both.ann.RunUntil([] { return InboxManager::instance->IsAlive(); }));
    for (int i = 0; i < 2; ++i) ask(ChatCode::FriendRequest, {});
    ask(ChatCode::Challenge, {}); // to no room
    both.Say({.Message = "I asked you"});
    REQUIRE(both.ann.RunUntil(isTold));
    PlayerRequests& requests = *PlayerRequests::Instance;
    CHECK(requests.Count() == 1);
    // Of these five calls into different rooms two are kept, which makes three requests with the
    // earlier one about friendship.
    for (int i = 0; i < 5; ++i) ask(ChatCode::Challenge, {.ServerName = Text("room ", i)});
    both.Say({.Message = "Come on"});
    REQUIRE(both.ann.RunUntil([&] { return both.chat->Lines("Global").size() == 2; }));
    CHECK(requests.Count() == 3);
    // Accepts the oldest request, the one for friendship. Bob hears it in the chat, but in the
    // inbox he is still pending until he accepts there as well, and then she is told.
    requests.OnAccepted();
    CHECK(FromJson<InviteMessage>(both.bob.Hear<ChatPrivate>().line.text)->Accept);
    CHECK(both.ann.RunUntil([] {
        const FriendPtr bob = InboxManager::instance->GetFriendById("bob");
        return bob && bob->isFriendRequestPending();
    }));
    Talker inbox(both.services.Port(), "/TolvaneIM/im", IMLogin{.userID = "bob", .token = "secret of bob"});
    inbox.Hear<IMResponeFriends>();
    CHECK(!Dialogs::lastLabel);
    inbox.Say(IMRequestFriendStatus{"ann", IMFriendStates::STATUS_SEND_ACCEPTED});
    CHECK(both.ann.RunUntil([] { return bool(Dialogs::lastLabel); })); // Bob is her friend now
}

TEST_CASE("nobody is asked any more for what he has got in the same moment") {
    AnnAndBob both;
    const RunningRooms rooms;
    REQUIRE(both.ann.RunUntil([] { return InboxManager::instance->IsAlive(); }));
    Talker inbox(both.services.Port(), "/TolvaneIM/im", IMLogin{.userID = "bob", .token = "secret of bob"});
    inbox.Hear<IMResponeFriends>();
    // All the managers sit on the same object as the chat, and loading the scene would otherwise
    // destroy them.
    both.chat->object.KeepAcrossScenes();
    Scene::Load("MainmenuGarage");
    const auto isAsked = [] { return bool(Dialogs::lastMsg); };
    const auto ask = [&](ChatCode code, InviteMessage message) {
        message.SenderId = bobsId;
        both.bob.Say(ChatPrivate{"ann", {.code = int(code), .text = ToJson(message)}});
        REQUIRE(both.ann.RunUntil(isAsked));
    };

    // Her own request is already on its way when bob's question opens. His request in the inbox
    // then meets hers, which makes them friends, so the question has nothing left to ask and must
    // close by itself.
    InboxManager::instance->AddFriend("bob");
    ask(ChatCode::FriendRequest, {});
    inbox.Say(IMRequestFriendStatus{"ann", IMFriendStates::STATUS_SEND_REQUEST});
    CHECK(both.ann.RunUntil([&] { return !isAsked(); }));
    CHECK(InboxManager::instance->GetFriendById("bob")->isFriend());

    Rooms::Client().Connect(rooms.server.Address(), {"game", "3.0", PassOf("game")});
    REQUIRE(both.ann.RunUntil([] { return Rooms::AreConnected(); }));
    Rooms::Client().CreateRoom("house", {});
    REQUIRE(both.ann.RunUntil([] { return Rooms::AreWeInside(); }));
    ask(ChatCode::Challenge, {.ServerName = "yard"});
    RoomGuest bob("bob", rooms.server.Address()); // has followed her own invitation
    REQUIRE(PlayUntil({&bob}, [&] { return bob.Heard("connected"); }));
    bob.client.JoinRoom("house");
    REQUIRE(PlayUntil({&bob}, [&] { return bob.Heard("joined"); }));
    // Her game recognises him by the ID that he publishes. Flush sends it at once, because from
    // here on just her game is run and his client gets no further turn.
    bob.client.Publish(bob.client.Me(), {PlayerKeys::ID.Is("bob")});
    bob.client.Flush();
    CHECK(both.ann.RunUntil([&] { return !isAsked(); }));
    // She was asked into the yard, and closing the question must not be taken for a yes: she stays
    // in her own room.
    CHECK(Rooms::Client().RoomName() == "house");
}

TEST_CASE("who is sent out of a room while he talks to a friend can go on to that one's room") {
    AnnAndBob both;
    const RunningRooms rooms;
    both.chat->object.KeepAcrossScenes();
    Scene::Load("MainmenuGarage");
    Rooms::Client().Connect(rooms.server.Address(), {"game", "3.0", PassOf("game")});
    REQUIRE(both.ann.RunUntil([] { return Rooms::AreConnected(); }));
    Rooms::Client().CreateRoom("house", {});
    REQUIRE(both.ann.RunUntil([] { return Rooms::AreWeInside() && InboxManager::instance->IsAlive(); }));
    // The friend is made by hand as online and in another room, so whether the button shows
    // depends on where ann herself is.
    const auto bob = std::make_shared<Friend>("bob", "Bob");
    bob->isOnline = true;
    bob->roomID = "yard";
    InboxUIHandler::Show();
    InboxUIHandler::instance->OpenChat(bob);
    const Ref<Object>& join = InboxChatRoom::Instance->playWithMeButton;
    both.ann.game.Run();
    CHECK_FALSE(join->IsActive());
    Rooms::Client().LeaveRoom();
    // The conversation isn't opened again after she has left the room, so the button has to appear
    // by itself.
    CHECK(both.ann.RunUntil([&] { return join->IsActive(); }));
}

TEST_CASE("who has followed an invitation isn't asked about it when he comes home, but about others") {
    AnnAndBob both;
    RunningRooms rooms;
    const Company company{rooms.server.Address(), {"bob"}};
    Object::Create("lobby").Add<NetworkLobby>().SetEnabled(false);
    const auto invite = [&](const std::string& room) {
        const InviteMessage invitation{.SenderId = bobsId, .ServerName = room};
        both.bob.Say(ChatPrivate{"ann", {.code = int(ChatCode::Challenge), .text = ToJson(invitation)}});
    };
    invite("house");
    const PlayerRequests& requests = *PlayerRequests::Instance;
    REQUIRE(both.ann.RunUntil([&] { return requests.Count() == 1; }));
    Rooms::Client().Connect(rooms.server.Address(), {"game", "3.0", PassOf("game")});
    REQUIRE(both.ann.RunUntil([] { return Rooms::AreConnected(); }));
    // Being connected to the rooms isn't enough to settle the invitation; it goes when she is
    // inside the room that it names. A later one to another room must still be counted while she
    // is there.
    CHECK(requests.Count() == 1);
    Rooms::Client().JoinRoom("house");
    REQUIRE(both.ann.RunUntil([] { return Rooms::AreWeInside(); }));
    CHECK(both.ann.RunUntil([&] { return requests.Count() == 0; }));
    invite("yard");
    CHECK(both.ann.RunUntil([&] { return requests.Count() == 1; }));
}

TEST_CASE("a new player reads in his garage who invites him, before he has read all that it tells him") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    Scene::Load("MainmenuGarage");
    REQUIRE(ann.RunUntil([] { return ShowTutorial::IsVisible && GuiManager::IsOpen(); }));
    Object& always = Object::Create("Requests");
    always.Add<ChatManager>();
    always.Add<PlayerRequests>();
    ann.game.Run();
    const InviteMessage invitation{.SenderId = "bob", .SenderName = "Bob", .ServerName = "his room"};
    // Ann has no services here, so the invitation is raised as if the chat had just received it.
    ChatManager::OnPrivateMessage.Raise({"bob", int(ChatCode::Challenge), ToJson(invitation)});
    ann.game.Run(2);
    REQUIRE(Object::Find("Messages/Invitation"));
    // The question gives way to the other message without being answered, and has to return once
    // that one is closed.
    Dialogs::ShowYouAreNotInClubMessage(); // something takes its place
    ann.game.Run(2);
    CHECK(!Object::Find("Messages/Invitation"));
    Dialogs::lastMsg->Get<Message>()->StepBack();
    ann.game.Run(2);
    const Ref<Object> question = Object::Find("Messages/Invitation");
    REQUIRE(question); // once more
    const auto refuse = [&] {
        question->Get<Message>()->StepBack();
        ann.game.Run();
    };
    for (const auto kind : {InputEvent::Kind::KeyDown, InputEvent::Kind::KeyUp})
        UICamera::Handle({.kind = kind, .key = Key::Return}); // meant for what lay there before
    // A question that has just appeared takes no answer yet, neither the key above nor this step
    // back. After 60 more frames the same step closes it.
    refuse();
    REQUIRE(question);
    ann.game.Run(60);
    refuse();
    CHECK(!question);
}
