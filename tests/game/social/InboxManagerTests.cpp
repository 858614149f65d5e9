/*
 * Plays one side of each story as a started game with a real InboxManager, and mostly the other as
 * a Player that talks to the same running services over a socket. The game moves on while RunUntil
 * or Run turns its frames, so a test says something, turns frames until the inbox shows it, and
 * then checks. Files and preferences outlive a game within a test, and that is how a restart is
 * played: one AnnsGame ends and another begins. What touches the services' own state is posted to
 * their loop, because they work there and not on the test's thread.
 */
#include "game/social/messaging/InboxManager.h"

#include "game/core/text/Translations.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/messaging/PlayerConfig.h"
#include "game/ui/screens/Message.h"
#include "platform/base/Files.h"
#include "platform/device/Device.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UILabel.h"
#include "services/answers/Answers.h"
#include "services/talks/Messaging.h"
#include "tests/support/RunningServices.h"
#include "tests/support/StartedGame.h"
#include "tests/support/Talker.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWindow.h"
#include "tests/support/Variable.h"

#include <fstream>
#include <future>

using enum IMFriendStates;

namespace {

/// Ann's game, with nothing but her friends.
struct AnnsGame : StartedGame {
    // The base has started the game and the inbox below has been added before this body runs, so
    // the instance points at a component that exists.
    explicit AnnsGame(const RunningServices& services) : StartedGame("ann", services.Address()) {
        SignIn();
        InboxManager::instance = &inbox;
    }

    /// Until she has all that the server keeps for her.
    void ComeIn() {
        CHECK(RunUntil([&] { return inbox.IsAlive() && inbox.GetFriendById("bob"); }));
    }

    /// Whether she is told such a thing before that is true.
    template <class Condition>
    bool Reads(std::string_view part, const Condition& isTrue) {
        // Stays true once the text has been seen, because the notice may be gone again when the
        // condition comes true. The notice is looked at before the condition, so one that shows in
        // the last frame still counts.
        bool isRead = false;
        CHECK(RunUntil([&] {
            const Object* const notice = Dialogs::lastLabel.Get();
            isRead = isRead || (notice && notice->Get<Message>()->Captions[0]->text.find(part) != std::string::npos);
            return isTrue();
        }));
        return isRead;
    }

    InboxManager& inbox = Object::Create("Inbox").Add<InboxManager>();
};

// The token follows from the id, so whoever logs in twice under one id is the same player to the
// services. The constructor returns when the friends have come, which means that the login has
// been answered.
struct Player : Talker {
    Player(const RunningServices& services, const std::string& id)
        : Talker(services.Port(), "/TolvaneIM/im", IMLogin{.userID = id, .token = "secret of " + id}) {
        Hear<IMResponeFriends>();
    }
};

// Each text is followed by a space, the last one too: "one" and "two" give "one two ", and an
// empty chat gives an empty string. A doubled, missing or misplaced message therefore changes the
// result.
std::string Said(Friend& other) {
    std::string all;
    for (const IMMessage& message : other.Messages()) all += message.message + ' ';
    return all;
}

/// As the services keep them for Ann.
struct StoredMessage {
    std::string id;
    IMMessage message;
    bool isHidden = false;

    static void Describe(Description<StoredMessage>& stored) {
        stored.Fields<&StoredMessage::message, &StoredMessage::isHidden>();
    }
    // Files the message under Ann at the time it was written. Her name can be fixed because Write
    // addresses everything to her.
    std::vector<Listed> Lists() const { return {{"of", "ann", TimeOf(message)}}; }
};

/// From Bob.
void Write(RunningServices& services, std::int64_t time, const char* text) {
    // The time is also the key, so two messages of the same time would be one record. Callers give
    // each message its own time.
    services.store.Change<StoredMessage>(std::to_string(time), [&](StoredMessage& stored) {
        stored.message = {.time = std::to_string(time), .userID = "bob", .name = "Bob", .to = "ann", .message = text};
    });
}

} // namespace

TEST_CASE("what friends write is kept, also when the game was killed while it wrote") {
    const NewMachine machine;
    RunningServices services;
    { const Player known(services, "ann"); }
    Player bob(services, "bob");
    // Ann's game doesn't run yet, so this message has to come from what the server keeps, while
    // "two" below reaches her as she plays.
    bob.Say(IMMessage{.name = "Bob", .to = "ann", .message = "one"});
    // The server sends Bob his own message back, so after this it has dealt with it.
    bob.Hear<IMMessage>();
    {
        AnnsGame ann(services);
        ann.ComeIn();
        CHECK(ann.RunUntil([&] { return ann.inbox.totalUnreadMsgsCount() == 1; }));
        bob.Say(IMMessage{.name = "Bob", .to = "ann", .message = "two"});
        CHECK(ann.RunUntil([&] { return ann.inbox.totalUnreadMsgsCount() == 2; }));
        // The blanks around the text are dropped on the way: " three\n" is found as "three" in the
        // next check.
        CHECK(ann.inbox.SendIMessage("bob", "Bob", " three\n"));
        CHECK(ann.RunUntil([&] { return Said(*ann.inbox.GetFriendById("bob")) == "one two three "; }));
        ann.inbox.MarkAsRead("bob");
        CHECK(ann.inbox.totalNotificationCount() == 0);
    }
    // The last line was torn, and what it had got last was forgotten.
    const auto file = Files::ForUser("PM_ann-bob", ".txt");
    const std::string bytes = Files::Read(file).value();
    // Cuts into the last line, so that message can't be read from the file any more and has to
    // come from the server again.
    Files::Replace(file, bytes.substr(0, bytes.size() - 20));
    // Without this time the server is asked for old messages, too. Those that are still in the
    // file must be recognised, or "one" and "two" would stand there twice.
    PlayerPrefsWrapper::DeleteKey("LastAllMsgsTime");

    bob.Say(IMMessage{.name = "Bob", .to = "ann", .message = "four"});
    AnnsGame ann(services);
    ann.ComeIn();
    CHECK(ann.RunUntil([&] { return Said(*ann.inbox.GetFriendById("bob")) == "one two three four "; }));
    // Just "four" is new. The older ones that came again must not count as unread.
    CHECK(ann.inbox.totalUnreadMsgsCount() == 1);
    // A new Friend has nothing but the file to read from, so this shows that the torn line was
    // mended there and not just in memory.
    CHECK(Said(*std::make_unique<Friend>("bob", "Bob")) == "one two three four ");
    ann.inbox.DeleteFriendChat("bob");
    CHECK(!std::filesystem::exists(file));
}

TEST_CASE("whoever sees that he is connected can write at once") {
    const NewMachine machine;
    const RunningServices services;
    AnnsGame ann(services);
    // Answers are handled within the condition, after the frame, so the inbox may come alive
    // between two frames. The message below is then sent before another frame could finish any
    // work left over.
    CHECK(ann.RunUntil([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        MainThread::RunPosted(); // what the server has answered since the frame
        return ann.inbox.IsAlive();
    }));
    CHECK(ann.inbox.SendIMessage("bob", "Bob", "hi"));
}

TEST_CASE("a message that a server took with it when it ended is sent again, once") {
    const NewMachine machine;
    // Both servers are built on this folder, so the second one knows what the first one stored.
    const TemporaryFolder folder;
    auto services = std::make_unique<RunningServices>(folder.path);
    { const Player known(*services, "bob"); }
    AnnsGame ann(*services);
    CHECK(ann.RunUntil([&] { return ann.inbox.IsAlive(); }));
    const auto hasSaid = [&](const char* all) {
        const FriendPtr bob = ann.inbox.GetFriendById("bob");
        return bob && Said(*bob) == all;
    };
    CHECK(ann.inbox.SendIMessage("bob", "Bob", "hi"));
    CHECK(ann.RunUntil([&] { return hasSaid("hi "); }));

    std::promise<void> isOver;
    // Holds the server's loop, so that the message sent next reaches the machine but isn't read.
    services->services.loop.Post([&] { isOver.get_future().wait(); });
    CHECK(ann.inbox.SendIMessage("bob", "Bob", "hi"));
    ann.game.Run();
    // The loop is told to stop while it is still held. If it were let go first, it could read the
    // message, and nothing would be lost.
    services->services.loop.Stop();
    isOver.set_value();
    services.reset();

    services = std::make_unique<RunningServices>(folder.path);
    ConfigFile::localServices = services->Address();
    // Turns true with the first message that is accepted, and from then on the condition sends no
    // more. The three texts are alike on purpose: neither the game nor the server can tell them
    // apart by their words.
    bool saysMore = false; // as soon as she can, while the lost one goes again
    CHECK(ann.RunUntil([&] {
        ann.inbox.ConnectSocket();
        saysMore = saysMore || (ann.inbox.IsAlive() && ann.inbox.SendIMessage("bob", "Bob", "hi"));
        return hasSaid("hi hi hi ");
    }));
    ann.ExpectErrors();
    Player bob(*services, "bob");
    bob.Say(IMRequestMessages{.from = "0"});
    // Asks the server itself, from the beginning: the one before it ended, the lost one and the
    // one said meanwhile make 3. A lost one that was stored twice would make 4.
    CHECK(bob.Hear<IMResponeMessages>().messages.size() == 3);
}

TEST_CASE("news that a player reads while the servers are away stay read") {
    const NewMachine machine;
    const TemporaryFolder folder;
    auto services = std::make_unique<RunningServices>(folder.path);
    { const Player known(*services, "bob"); }
    AnnsGame ann(*services);
    CHECK(ann.RunUntil([&] { return ann.inbox.knowsNews; }));
    services->services.loop.Post([&] { PublishNews({.header = "A new beach"}, services->services); });
    CHECK(ann.RunUntil([&] { return ann.inbox.totalUnreadNewsCount() == 1; }));
    services.reset();
    // The mark below has to be made without a connection, so the game must have noticed first that
    // the server is gone.
    CHECK(ann.RunUntil([&] { return !ann.inbox.IsAlive(); }));
    ann.inbox.MarkNewsAsRead(ann.inbox.latestNews.front().createTime);

    services = std::make_unique<RunningServices>(folder.path);
    ConfigFile::localServices = services->Address();
    const auto hearNews = [&] {
        // Set back so that the wait ends with a new answer and not with what was known before.
        ann.inbox.knowsNews = false;
        return ann.RunUntil([&] {
            ann.inbox.ConnectSocket();
            return ann.inbox.knowsNews;
        });
    };
    CHECK(hearNews());
    // Goes out after the mark, so once Bob turns up because of this message, the server has heard
    // of the mark as well.
    CHECK(ann.inbox.SendIMessage("bob", "Bob", "hi"));
    CHECK(ann.RunUntil([&] { return ann.inbox.GetFriendById("bob") != nullptr; })); // the servers have heard both
    ann.inbox.OnLogout();
    // With the list emptied, the news found below must have come from the server again, and so
    // must the knowledge that it was read.
    ann.inbox.latestNews.clear();
    CHECK(hearNews());
    CHECK(ann.inbox.latestNews.size() == 1);
    CHECK(ann.inbox.totalUnreadNewsCount() == 0);
    ann.ExpectErrors();
}

TEST_CASE("more messages than the server tells at once arrive all") {
    const NewMachine machine;
    RunningServices services;
    { const Player known(services, "ann"); }
    Player bob(services, "bob");
    constexpr int Count = 1100;
    bob.Say(IMMessage{.name = "Bob", .to = "ann", .message = "hello"});
    bob.Hear<IMMessage>();
    // One message took the usual way, and the times 1 to 1099 are put straight into the store,
    // which makes 1100. They are written together instead of one by one.
    services.store.Together([&] {
        for (int i = 1; i < Count; ++i) Write(services, i, "old");
    });
    AnnsGame ann(services);
    ann.ComeIn();
    // Asks for the exact number, so messages that came twice where two portions meet would also
    // fail here.
    CHECK(ann.RunUntil([&] { return ann.inbox.GetFriendById("bob")->Messages().size() == Count; }));
}

TEST_CASE("who plays elsewhere in between misses no message, and needs to read none twice") {
    const NewMachine machine;
    RunningServices home, away;
    for (const RunningServices* services : {&home, &away}) {
        const Player known(*services, "ann");
    }
    // Each call is a whole visit: a new game on the same machine, which ends on return and leaves
    // its files for the next. The result is what was unread before she read it.
    const auto readAt = [](const RunningServices& services, const char* name, const char* all) {
        AnnsGame ann(services);
        // Tells the game which server it is on, before it comes in. The game needs this to keep
        // apart how far it has heard each of them.
        GVariable::reply.Variables = std::vector{ConfigVariable{"ServerID", name}};
        ann.ComeIn();
        CHECK(ann.RunUntil([&] { return Said(*ann.inbox.GetFriendById("bob")) == all; }));
        const int unread = ann.inbox.totalUnreadMsgsCount();
        ann.inbox.MarkAsRead("bob");
        return unread;
    };
    constexpr std::int64_t Hour = 3'600'000;
    Write(home, Hour, "one");
    CHECK(readAt(home, "home", "one ") == 1);
    // "two" waits at home with an earlier time than "three", which she reads elsewhere first. If
    // one last time served both servers, home would be asked for what came after hour 3, and "two"
    // would be missed.
    Write(home, 2 * Hour, "two");
    Write(away, 3 * Hour, "three");
    CHECK(readAt(away, "away", "one three ") == 1);
    CHECK(readAt(home, "home", "one two three ") == 2); // with the one behind it
    CHECK(readAt(home, "home", "one two three ") == 0);
}

TEST_CASE("who comes with an id that belongs to somebody else is told") {
    const NewMachine machine;
    RunningServices services;
    { const Player other(services, "ann"); }
    StartedGame start("ann", services.Address());
    start.SignIn();
    // The server knows Ann by the token that the Player above used. The game now comes with the
    // same id and another token, and is refused.
    ConfigFile::UserToken() = "of another ann";
    // The inbox is added by hand after this, and not through AnnsGame, so that the scene and the
    // wrong token are in place before it starts.
    Scene::Load("MainmenuGarage");
    start.game.Run();
    Object::Create("Inbox").Add<InboxManager>();
    const auto sign = [] { return Object::Find("Messages/AccountIsTaken"); };
    CHECK(start.RunUntil(sign));
    start.ExpectErrors();
}

TEST_CASE("a player whose window is hidden hears on his desktop who writes and what is new, if he wants to") {
    const TestWindow window;
    const NewMachine machine;
    const TemporaryFolder programs;
    const std::filesystem::path program = programs.path / "notify-send", said = programs.path / "said";
    // Stands in for the desktop's program and writes its third and fourth arguments, title and
    // text, as one line: "A new beach: Look".
    std::ofstream(program) << "#!/bin/sh\necho \"$3: $4\" >> '" << said.string() << "'\n";
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    // The folder comes first in the path, so this script is found before a real notify-send. The
    // rest of the path stays, as the script needs a shell.
    const Variable path("PATH", programs.path.string() + ':' + std::getenv("PATH"));

    RunningServices services;
    { const Player known(services, "ann"); }
    Player bob(services, "bob");
    bob.Say(IMMessage{.to = "ann", .message = "one"});
    bob.Hear<IMMessage>();
    AnnsGame ann(services);
    ann.ComeIn();
    // Returns when the game has the news at the front of its list, so whatever was posted to the
    // loop earlier has been sent before it.
    const auto publish = [&](const char* header) {
        services.services.loop.Post(
            [&services, header] { PublishNews({.header = header, .detail = "Look"}, services.services); });
        CHECK(
            ann.RunUntil([&] { return ann.inbox.latestNews.size() && ann.inbox.latestNews.front().header == header; }));
    };
    publish("Seen in the game");
    Device::isPlayerAway = true;
    // Tells her the same news once more while she is away. It must neither be listed again, hence
    // 2 below, nor appear on the desktop.
    services.services.loop.Post(
        [&services, known = ann.inbox.latestNews.front()] { services.services.online.TellAll(IMUserNews{known}); });
    publish("A new beach");
    CHECK(ann.inbox.latestNews.size() == 2);
    // The script runs as a process of its own, so its line may come a little later. The exact text
    // also shows that the news published while she was looking was not announced.
    CHECK(HappensSoon([&] { return Files::Read(said).value_or("") == "A new beach: Look\n"; }));
    // Comes without a name, and "Player" stands in for it on the desktop.
    bob.Say(IMMessage{.shortMessage = "two", .to = "ann", .message = "two"});
    CHECK(ann.RunUntil([&] { return Files::Read(said).value_or("").ends_with("Player: two\n"); }));
    CHECK(ann.inbox.SetPushNotificationState(PushNotificationState::NOTIFICAITION_FRIEND));
    publish("Not for her");
    CHECK(Files::Read(said).value_or("") == "A new beach: Look\nPlayer: two\n");
}

TEST_CASE("friends stand in the order of their names, those who are there first") {
    std::vector<FriendPtr> friends;
    for (const char* const name : {"noura", "Omar", "Bob", "Álvaro", "Ann"})
        friends.push_back(std::make_shared<Friend>(name, name));
    // Omar and Bob are there. They come first, as Bob and Omar, and then the others: Ann, noura
    // and, with his accent, Álvaro at the end.
    friends[1]->isOnline = friends[2]->isOnline = true;
    InboxManager::SortFriends(friends);
    std::string names;
    for (const FriendPtr& one : friends) names += one->name + ' ';
    CHECK(names == "Bob Omar Ann noura Álvaro ");
}

TEST_CASE("friends come, go, play and end") {
    const NewMachine machine;
    RunningServices services;
    { const Player known(services, "ann"); }
    Player bob(services, "bob");
    // Sent before Ann's game starts, so the request has to wait for her on the server.
    bob.Say(IMRequestFriendStatus{"ann", STATUS_SEND_REQUEST});
    bob.Hear<IMFriendStatus>();
    AnnsGame ann(services);
    ann.ComeIn();
    CHECK(ann.inbox.totalRequestsCount() == 1);
    ann.inbox.AcceptFriendRequest("bob");
    CHECK(ann.RunUntil([&] { return ann.inbox.GetFriendById("bob")->isOnline; }));
    bob.Say(IMFriendRoomStatus{"bob", "harbour"});
    CHECK(ann.RunUntil([&] { return ann.inbox.GetFriendById("bob")->roomID == "harbour"; }));
    ann.inbox.DeleteFriend("bob");
    // Bob stays in the list as somebody unknown, so he can still be looked up, but he must no
    // longer be shown as online.
    CHECK(ann.RunUntil([&] { return ann.inbox.GetFriendById("bob")->isUnknown(); }));
    CHECK(!ann.inbox.GetFriendById("bob")->isOnline);
}

TEST_CASE("who was away when somebody agreed to be his friend reads it when he comes, once") {
    const NewMachine machine;
    RunningServices services;
    Player bob(services, "bob");
    {
        Player ann(services, "ann");
        ann.Say(IMRequestFriendStatus{"bob", STATUS_SEND_REQUEST});
        bob.Hear<IMFriendStatus>();
    }
    const auto isThere = [&] {
        // The question is put on the loop, where connections are kept, and this thread waits for
        // the answer. That wait also keeps the promise alive until it has been used.
        std::promise<bool> answer;
        services.services.loop.Post([&] { answer.set_value(services.services.online.IsConnected("ann")); });
        return answer.get_future().get();
    };
    // The server notices a closed connection with some delay. If Bob agreed before that, the
    // answer could go to the old connection, and Ann wouldn't have been away.
    REQUIRE(HappensSoon([&] { return !isThere(); }));
    bob.Say(IMRequestFriendStatus{"ann", STATUS_SEND_ACCEPTED});
    bob.Hear<IMFriendStatus>();
    for (const bool isFirst : {true, false}) {
        AnnsGame ann(services);
        CHECK(ann.Reads("is your friend now", [&] { return ann.inbox.knowsNews; }) == isFirst); // which come later
        // The label is shared by both rounds. Left standing, the first round's notice would be
        // read again in the second.
        Dialogs::DestroyLastLabel();
    }
}

TEST_CASE("who writes more at once than the servers take reads that it wasn't sent, but not while they are slow") {
    const NewMachine machine;
    // Written here and read on the services' loop, hence atomic. This and the function below are
    // declared before the services, so they are still there while the loop uses them.
    std::atomic<bool> haveAll = false;
    std::function<void()> holdUp;
    RunningServices services;
    { const Player known(services, "bob"); }
    AnnsGame ann(services);
    CHECK(ann.RunUntil([&] { return ann.inbox.IsAlive(); }));
    const auto write = [&](int count) {
        for (int i = 0; i < count; ++i) CHECK(ann.inbox.SendIMessage("bob", "Bob", "hi"));
    };
    const auto haveCome = [&](std::size_t count) {
        const FriendPtr bob = ann.inbox.GetFriendById("bob");
        return bob && bob->Messages().size() >= count;
    };
    // Blocks the loop for 200 ms and then queues itself again, so other work gets its turn just
    // between two such pauses. The server is slow but not dead.
    holdUp = [&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        if (!haveAll) services.services.loop.Post(holdUp);
    };
    services.services.loop.Post(holdUp);
    write(8);
    // Three pauses long, which is time enough for a false notice to appear.
    const auto next = std::chrono::steady_clock::now() + std::chrono::milliseconds(600);
    CHECK_FALSE(ann.Reads("Not sent", [&] { return std::chrono::steady_clock::now() > next; }));
    write(2);
    CHECK_FALSE(ann.Reads("Not sent", [&] { return haveCome(10); }));
    // From here on the server is quick again, so the notice below comes from the 30 messages at
    // once and not from waiting.
    haveAll = true;
    write(30);
    CHECK(ann.Reads("Not sent", [] { return Dialogs::lastLabel.Get() != nullptr; }));
}

TEST_CASE("each reads an invitation in the language that he has now") {
    const NewMachine machine;
    RunningServices services;
    { const Player known(services, "ann"); }
    Player bob(services, "bob");
    bob.Say(IMMessage{.name = "Bob", .to = "ann", .message = InboxManager::Invitation});
    bob.Hear<IMMessage>();
    AnnsGame ann(services);
    const LanguageCode before = Translations::CurrentLanguage();
    Translations::SwitchLanguageTo(LanguageCode::ES);
    CHECK(ann.RunUntil([&] { return ann.inbox.totalUnreadMsgsCount() == 1; }));
    // Translates when it is read and not when it arrives. The message that is kept stays as it was
    // sent, so the same one follows each change of language.
    const auto read = [&] { return InboxManager::AsRead(*ann.inbox.GetFriendById("bob")->LastMessage()).message; };
    CHECK(read() == Translations::Get(InboxManager::Invitation, LanguageCode::ES));
    Translations::SwitchLanguageTo(before);
    CHECK(read() == InboxManager::Invitation);
}

TEST_CASE("who wants to be seen by nobody is soon gone from the chat, too") {
    const NewMachine machine;
    RunningServices services;
    AnnsGame ann(services);
    ChatManager& chat = Object::Create("Chat").Add<ChatManager>();
    ChatManager::Instance = &chat;
    CHECK(ann.RunUntil([&] { return ann.inbox.IsAlive() && chat.IsConnected(); }));
    Talker bob(services.Port(), "/TolvaneIM/chat", ChatLogin{"bob", "secret of bob"});
    bob.Hear<ChatWelcome>();
    bob.Say(ChatFriends{.add = {"ann"}});
    const auto seen = [&] { return bob.Hear<ChatStatus>().status; };
    // Bob may first hear another status, so he listens until Ann is online. The changes below then
    // start from a known state.
    while (seen() != ChatManager::OnlineNow) {
    }
    // Invisible comes first because she is visible now, and each step has to be a change that Bob
    // is told of.
    for (const auto& [wish, status] : {std::pair(OnlineState::ONLINE_INVISIBLE, ChatManager::Offline),
                                       std::pair(OnlineState::ONLINE_VISIBLE, ChatManager::OnlineNow)}) {
        CHECK(ann.inbox.SetOnlineStatus(wish));
        // Ann's game needs frames to pass the wish on, and none are turned while Bob listens. So
        // something must have reached him before he is asked.
        CHECK(ann.RunUntil([&] { return !bob.frames.empty(); }));
        CHECK(seen() == status);
    }
}

TEST_CASE("a moderator's ban reaches a player at once and holds, whatever his game sends") {
    const NewMachine machine;
    RunningServices services;
    { const Player known(services, "judge"), other(services, "bob"); }
    services.services.loop.Post([&] { services.services.moderators = {"judge"}; });
    AnnsGame ann(services);
    CHECK(ann.RunUntil([&] { return ann.inbox.IsAlive(); }));

    const auto ask = [&](const std::string& judge, const char* address) {
        // The same form serves to look at a player and to ban her; the address decides. The period
        // is in milliseconds: 7,300,000 are 2 hours and 100 seconds, so "2 hour(s)" still holds
        // when the test takes a while.
        const Form form{{"playerID", "ann"}, {"pmBan", "true"}, {"period", "7300000"}, {"reason", "rude"}};
        return services.Answer(address, judge, form);
    };
    constexpr const char *inspect = "/TolvaneIAP/player_inspect.jsp", *ban = "/TolvaneIAP/player_inspect_action.jsp";
    // The device is empty until the game has reported it, so this is asked again after each frame.
    CHECK(ann.RunUntil([&] { return !FromJson<PlayerInspect>(ask("judge", inspect))->device.empty(); }));
    CHECK(FromJson<PlayerInspect>(ask("judge", inspect))->ip == "127.0.0.1");
    CHECK_THROWS_WITH(ask("bob", ban), "only moderators may do that");
    CHECK(ask("judge", ban) == R"({"error":""})");
    CHECK(ann.RunUntil([&] { return !PlayerConfig::message.empty(); }));
    CHECK(PlayerConfig::isBanned);
    CHECK(PlayerConfig::message == "rude");
    CHECK(PlayerConfig::timeLeft() == "2 hour(s)");
    // Speaks to the server as Ann without her game, so no check on her side can stop the message.
    // The answer with the reason shows that the server itself holds the ban.
    Player changedGame(services, "ann");
    changedGame.Say(IMMessage{.to = "bob", .message = "I do what I want"});
    CHECK(changedGame.Hear<IMUserBanAction>().message == "rude");
}
