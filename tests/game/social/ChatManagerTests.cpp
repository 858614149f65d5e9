/*
 * Plays ann's chat against services that run inside the test. Her side is a whole started game,
 * while bob, or a second game of her own, is a Talker that sends and hears the bare chat messages.
 * What others send reaches her while her game runs, so the cases wait with RunUntil before they
 * check the rest. The first two cases need no connection and check the replacing of words and the
 * choice of an address directly.
 */
#include "game/social/chat/ChatManager.h"

#include "game/backend/messages/Clubs.h"
#include "game/core/ConfigFile.h"
#include "game/social/chat/ChatFilter.h"
#include "platform/input/Input.h"
#include "tests/support/RunningServices.h"
#include "tests/support/StartedGame.h"
#include "tests/support/Talker.h"

TEST_CASE("words that the servers list are replaced as they were typed") {
    TestGame game;
    ChatFilter& filter = Object::Create("Filter").Add<ChatFilter>();
    filter.filter = {{"bad", "***"}, {"ñoño", "dear"}, {"lag", "(lag)"}, {"", "never"}};
    // A listed word standing alone is found in whatever case it is typed, so BaD becomes ***.
    // Inside a longer word it must match letter for letter: xbadx becomes x***x, but xBADx stays.
    // A replacement isn't searched again, or lag would grow beyond (lag).
    const std::pair<std::string, std::string> cases[] = {{"bad xBADx xbadx", "*** xBADx x***x"},
                                                         {"two  spaces", "two  spaces"},
                                                         {"BaD bad", "*** ***"},
                                                         {"ÑOÑO Ñoño", "dear dear"},
                                                         {"lag lag", "(lag) (lag)"},
                                                         {"  ", ""},
                                                         {"", ""}};
    for (const auto& [typed, sent] : cases) CHECK(filter.ProcessText(typed) == sent);
}

TEST_CASE("a server for messages without a port is looked for on the usual ones") {
    const StartedGame ann("ann", "http://tolvane.example");
    MessagingServer server;
    // Each OnEnd moves the server on to the next port, and after 22008 the round begins again at
    // 80.
    for (const char* port : {"80", "12008", "22008", "80"}) {
        CHECK(server.Address("/chat") == Text("ws://tolvane.example:", port, "/chat"));
        server.OnEnd("nobody is there");
    }
    ConfigFile::localServices = "http://tolvane.example:7000";
    CHECK(server.Address("/chat") == "ws://tolvane.example:7000/chat");
    // https turns into wss, and none of the usual ports is added, although the failures above have
    // moved the server on within its list.
    ConfigFile::localServices = "https://tolvane.example";
    CHECK(server.Address("/chat") == "wss://tolvane.example/chat");
}

TEST_CASE("players talk in channels, and nobody speaks for somebody else") {
    const NewMachine machine;
    RunningServices services;
    StartedGame ann("ann", services.Address());
    ann.SignIn();
    ChatManager& chat = Object::Create("Chat").Add<ChatManager>();
    ChatManager::Instance = &chat;
    CHECK(ann.RunUntil([&] { return chat.IsIn("Global"); }));

    Talker bob(services.Port(), "/TolvaneIM/chat", ChatLogin{"bob", "secret of bob"});
    bob.Hear<ChatWelcome>();
    bob.Say(ChatSubscribe{{"Global"}, -1});
    bob.Hear<ChatSubscribed>();
    const auto say = [&](const std::string& sender, const std::string& text) {
        bob.Say(ChatPublish{"Global", {.text = ToJson(ChatMessage{.SenderId = sender, .Message = text})}});
    };
    // The first two of these three must be dropped: one names ann as its sender though bob is
    // logged in, the other can't be read. They travel ahead of hello on the same connection, so a
    // count of 1 once hello is there proves it.
    say("ann", "I am Ann");
    bob.Say(ChatPublish{"Global", {.text = "{no line"}});
    say("bob", "hello");
    CHECK(ann.RunUntil([&] { return chat.Lines("Global").size() == 1; }));
    CHECK(ann.game.Logged("can't read ChatMessage"));
    CHECK(chat.Lines("Global")[0].Message == "hello");

    CHECK(chat.DoSend("Global", "hi Bob"));
    CHECK(!chat.DoSend("Global", "hi Bob")); // so soon
    CHECK(!chat.DoSend("Global", "  "));
    CHECK(!chat.DoSend("a room where she isn't", "hi"));
    CHECK(ann.RunUntil([&] { return chat.Lines("Global").size() == 2; }));
    chat.DoMute("bob");
    CHECK(chat.Lines("Global").size() == 1);

    Object::Create("Filter").Add<ChatFilter>().filter = {{"bad", "***"}};
    // The typed text is compared with the last one sent: the first bad goes out as ***, the second
    // bad differs from *** and passes, and a typed *** equals it and is refused.
    for (const auto& [text, isSent] : {std::pair("bad", true), {"bad", true}, {"***", false}})
        CHECK(chat.DoSend("Global", text) == isSent); // what was sent last decides, not what was typed

    chat.Watch({"bob"});
    bob.Say(ChatStatus{.status = ChatManager::Playing, .message = "harbour"});
    CHECK(ann.RunUntil([&] { return chat.GetMemberStatus("bob").message == "harbour"; }));
    chat.StopWatching({"bob"});
    CHECK(chat.GetMemberStatus("bob").status == ChatManager::Offline);

    ConfigFile::UserToken().clear(); // she signs out
    ann.game.Run();
    CHECK(!chat.IsIn("Global"));
}

TEST_CASE("who is let into a channel only when he asks again hears it") {
    const NewMachine machine;
    RunningServices services;
    services.Answer("/TolvaneIAP/club_create.jsp", "bob", {{"name", "Foxes"}});
    StartedGame ann("ann", services.Address());
    ann.SignIn();
    ChatManager& chat = Object::Create("Chat").Add<ChatManager>();
    REQUIRE(ann.RunUntil([&] { return chat.IsIn("Global"); }));
    const std::string club = Text(ClubChannels, "Foxes");
    // Ann isn't a member yet, so she is refused and the wish to be in the channel is dropped. That
    // is why JoinChannel is called again once she has joined the club.
    chat.JoinChannel(club);
    CHECK(ann.RunUntil([&] { return !chat.WantsToBeIn(club); }));
    services.Answer("/TolvaneIAP/club_join.jsp", "ann", {{"club", "Foxes"}});
    chat.JoinChannel(club);
    CHECK(ann.RunUntil([&] { return chat.IsIn(club); }));
}

TEST_CASE("of two games that a player has open, the one that he uses has the chat, and hears nothing twice") {
    const NewMachine machine;
    RunningServices services;
    StartedGame ann("ann", services.Address());
    ann.SignIn();
    ChatManager& chat = Object::Create("Chat").Add<ChatManager>();
    struct Listener : Component {
        std::string heard;
        void OnLines(std::string, std::vector<ChatMessage> added) {
            for (const ChatMessage& line : added) heard += line.Message + ' ';
        }
    };
    Listener& listener = chat.object.Add<Listener>();
    ChatManager::OnReceiveChatMessage.Listen(listener, &Listener::OnLines);
    REQUIRE(ann.RunUntil([&] { return chat.IsIn("Global"); }));
    CHECK(chat.DoSend("Global", "one"));
    CHECK(ann.RunUntil([&] { return listener.heard == "one "; }));
    Talker other(services.Port(), "/TolvaneIM/chat", ChatLogin{"ann", "secret of ann"});
    other.Hear<ChatWelcome>();
    CHECK(ann.RunUntil([&] { return !chat.IsConnected(); }));
    for (int i = 0; i < 100 && !chat.IsConnected(); ++i) { // long enough for many tries
        ann.game.Run(100);
        std::this_thread::sleep_for(std::chrono::milliseconds(3));
    }
    CHECK(!chat.IsConnected());
    // Typing shows that she uses this game, and that brings the connection back.
    Input::Handle({.kind = InputEvent::Kind::Text, .text = "h"}, true); // into a line
    CHECK(ann.RunUntil([&] { return chat.IsIn("Global"); }));
    Input::Reset();
    CHECK(chat.DoSend("Global", "two"));
    // Waiting for the end of the text would let a second "one" pass, which the exact comparison
    // below then catches.
    CHECK(ann.RunUntil([&] { return listener.heard.ends_with("two "); }));
    CHECK(listener.heard == "one two ");
}
