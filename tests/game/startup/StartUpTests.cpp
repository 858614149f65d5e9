/*
 * Plays the start of the game from its first scene to the garage, and checks what the player sees,
 * keeps and is told on the way. Such a test makes a fresh machine, then the services or a
 * TestServer with prepared answers, then a StartedGame that gets their address; after loading a
 * scene it runs frames until a condition holds. Much of what is checked is static, such as
 * NetworkChecker, GVariable::reply and NetworkLobby, so it outlives a test, and several tests put
 * values back. The last three tests do without that path: they apply variables directly, start
 * LocalServices among file locks, and compare version numbers.
 */
#include "game/backend/LocalServices.h"
#include "game/backend/messages/ServicesFolder.h"
#include "game/cars/input/XInput.h"
#include "game/core/storage/CheckedPreferences.h"
#include "game/core/text/Translations.h"
#include "game/garage/InstantiateCars.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/session/abilities/SupplyAbility.h"
#include "game/startup/SplashPage.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Message.h"
#include "platform/input/Input.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UILabel.h"
#include "tests/support/ClickOn.h"
#include "tests/support/RunningServices.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TestServer.h"
#include "tests/support/Variable.h"

#include <fstream>
#include <future>

namespace {

bool IsInGarage() { return Scene::Name() == "MainmenuGarage"; }

// The variables go into the array as they are, so the caller passes whole JSON objects with commas
// between them. An empty string gives an empty but valid list.
std::string Config(const std::string& variables) {
    return R"({"MultiVersion":2.5,"ProductConfig":[{"id":"car1","maxAdCount":3}],"Variables":[)" + variables +
           R"(],"Error":""})";
}

/// What answers to the game's first question; everything else gets an empty record.
TestServer::Answer Answering(const std::string& config) {
    // The text is captured by value because callers pass temporaries, while the server goes on
    // answering long after this function has returned.
    return [config](const std::string& request) {
        return TestServer::Page(request.starts_with("POST /TolvaneInfo/get_config.jsp") ? config : "{}");
    };
}

// Each key goes down and up before the frame runs, so one key takes one frame. The interface gets
// the event first, since its result is an argument of Input::Handle.
void Press(StartedGame& start, std::initializer_list<Key> keys) {
    for (const Key key : keys) {
        for (const auto kind : {InputEvent::Kind::KeyDown, InputEvent::Kind::KeyUp}) {
            const InputEvent event{.kind = kind, .key = key};
            Input::Handle(event, UICamera::Handle(event));
        }
        start.game.Run();
        Input::BeginFrame();
    }
}

} // namespace

TEST_CASE("a newcomer chooses his language, gets a name and stands in the garage") {
    // All ways must end on Spanish, with the same checks after them. From the keyboard that takes
    // two steps down; the gamepad goes up once and down three times, which again makes two down.
    const struct {
        const char* with;
        void (*choose)(StartedGame& start);
    } ways[] = {
        {"the mouse",
         [](StartedGame& start) {
             ClickOn(*Object::Find("Languages/Spanish"));
             start.game.Run();
             ClickOn(*Object::Find("Continue"));
             ClickOn(*Object::Find("Continue")); // a double click
         }},
        {"the keyboard",
         [](StartedGame& start) {
             Press(start, {Key::DownArrow, Key::DownArrow, Key::Return});
         }},
        {"a gamepad",
         [](StartedGame& start) {
             const Key up = Key::JoystickButton11, down = Key::JoystickButton12;
             Press(start, {up, down, down, down, Key::JoystickButton0});
         }},
        {"its stick",
         [](StartedGame& start) {
             // The stick returns to 0 between the pushes, so that the second 1 counts as a new
             // push and not as the first one still held.
             for (const float value : {1, 0, 1, 0}) { // down, twice
                 UICamera::Handle({.kind = InputEvent::Kind::Axis, .text = "LeftStickY", .value = value});
                 start.game.Run();
                 Input::BeginFrame();
             }
             Press(start, {Key::JoystickButton0});
         }},
    };
    // Set before a game exists, because the language that is offered first comes from the system:
    // en_GB has to give EN below, before anything is chosen.
    setenv("LC_ALL", "en_GB.UTF-8", 1);
    for (const auto& [with, choose] : ways) {
        CAPTURE(with);
        NewMachine machine;
        // Declared outside the inner block so that the same services and the same folder serve
        // both games; the first game is gone before the second one is made.
        const RunningServices services(machine.folder.path);
        {
            StartedGame start("ann", services.Address());
            Scene::Load("SelectLanguage");
            start.game.Run(3);
            CHECK(Translations::CurrentLanguage() == LanguageCode::EN);
            choose(start);
            // Read straight from the disk, before any further frames, so a choice that is merely
            // held in memory fails here. A missing file becomes an empty string and a failed
            // check, not an exception.
            const std::string onDisk = Files::Read(Files::Data() / "preferences.json").value_or("");
            CHECK(onDisk.find("LanguageSelected") != onDisk.npos); // should the game crash now
            CHECK(start.RunUntil(IsInGarage));
            // The double click must not start things twice: a second pass would leave a second
            // checker behind.
            CHECK(Object::FindAll<NetworkChecker>().size() == 1);
            CHECK(Translations::CurrentLanguage() == LanguageCode::ES);
            CHECK(PlayerPrefsWrapper::GetString("playerName") == "Ann");
            CHECK(!NetworkChecker::StartedOffline);
            start.game.Logged("Empty File"); // the game runs so fast here that there may be nothing to send yet
        }
        StartedGame again("ann", services.Address()); // nobody asks him a second time
        Scene::Load("SelectLanguage");
        CHECK(again.RunUntil(IsInGarage));
        again.game.Logged("Empty File");
    }
    // The environment belongs to the whole process, so later tests would otherwise start with this
    // language too.
    unsetenv("LC_ALL");
}

TEST_CASE("who presses again and again on his way to the garage presses nothing there that he can't see yet") {
    for (const bool hasMouse : {true, false}) {
        CAPTURE(hasMouse);
        const NewMachine machine;
        const RunningServices services(machine.folder.path);
        StartedGame start("ann", services.Address());
        Scene::Load("SplashScene");
        REQUIRE(start.RunUntil(IsInGarage));
        for (int press = 0; press < 5; ++press) {
            // The scene is already the garage, but the splash page must still cover it. Without
            // the page the presses would be rightful ones and the test would prove nothing.
            REQUIRE(SplashPage::instance);
            if (hasMouse) ClickOn(*Object::Find("Pages/Leaderboard"));
            else Press(start, {Key::RightArrow, Key::Return});
            start.game.Run();
        }
        // Gives a press that was merely put off fifty frames to take effect. Then no screen may
        // have opened through the button, and the right arrow may not have moved on to another
        // car.
        start.game.Run(50);
        REQUIRE(!GuiManager::HasScreen());
        CHECK(InstantiateCars::Selected()->name == "StreetComet");
        start.game.Logged("Empty File");
    }
}

TEST_CASE("servers that are silent, slow or confused keep nobody out of the garage") {
    // Offline means that no answer came in time. An answer that can't be used, such as a page of
    // HTML, an empty record or a refusal, still shows that somebody is there, so isOffline is
    // false for those three.
    const struct {
        const char* what;
        TestServer::Answer answer;
        bool isOffline;
    } cases[] = {
        {"nobody there", [](const std::string&) { return std::string(); }, true},
        {"slow",
         [](const std::string&) {
             // Longer than the limit of 1 that the test sets below, so the game has to give up
             // before this answer arrives.
             std::this_thread::sleep_for(std::chrono::milliseconds(1500));
             return TestServer::Page(Config(""));
         },
         true},
        {"nonsense", Answering("<p>We'll be back soon</p>"), false},
        {"incomplete", Answering("{}"), false},
        {"refusal", Answering(R"({"ProductConfig":[],"Variables":[],"Error":"closed"})"), false},
    };
    for (const auto& [what, answer, isOffline] : cases) {
        CAPTURE(what);
        NewMachine machine;
        TestServer server(answer);
        StartedGame start("ann", server.Address(""));
        Scene::Load("SplashScene");
        // One frame lets the splash scene create the NetworkChecker, whose limit can be changed
        // only once Instance exists.
        start.game.Run();
        NetworkChecker::Instance->timeLimit = 1;
        CHECK(start.RunUntil(IsInGarage));
        CHECK(NetworkChecker::StartedOffline == isOffline);
        CHECK(PlayerPrefsWrapper::GetCurrentProfile() == "ann");
        start.ExpectErrors();
    }
}

TEST_CASE("who can save nothing hears of it in the garage, once, and can play") {
    NewMachine machine;
    // A plain file stands where the game wants its folder. Nothing can be created below a file, so
    // all saving there fails, whatever rights the user has.
    std::ofstream(machine.folder.path / "full") << "no folder";
    Files::SetFolder(machine.folder.path / "full");
    ConfigFile::ownServices = "http://127.0.0.1:1";
    StartedGame start("ann", ConfigFile::ownServices);
    Scene::Load("SplashScene");
    const auto isTold = [] { return Object::Find("Messages/NothingIsKept"); };
    CHECK(start.RunUntil(isTold));
    CHECK(IsInGarage());
    // Closes the message, then gives the game twenty frames in which it could wrongly bring it up
    // again.
    Dialogs::DestroyLastMessage();
    start.game.Run(20);
    CHECK(!isTold());
    CHECK(ConfigFile::UserToken().empty()); // servers would know him by a secret that he loses
    GuiManager::OnEscape();
    CHECK(Dialogs::lastMsg->Get<Message>()->Captions[0]->text ==
          Translations::Get("NothingIsKept")); // before he leaves
    // With the file gone the path is free for a folder, and saving can succeed. The token, held
    // back until now, must then appear without a restart.
    std::filesystem::remove(machine.folder.path / "full");
    CHECK(start.RunUntil([] { return !ConfigFile::UserToken().empty(); }));
    CHECK(ConfigFile::UserToken() == Account::ServerCode());
    GameData::DestroyAll(); // its thread still tries
    start.ExpectErrors();
    // This setting is static and would send the games of later tests to the same dead address.
    ConfigFile::ownServices.clear();
}

TEST_CASE("a game that is too old says so and goes no further") {
    NewMachine machine;
    // The variable names 1.0.1 as the version, and the game under test has to count as older than
    // that for the page to open.
    TestServer server(Answering(Config(R"({"key":"AndroidVersion","value":"1.0.1"})")));
    StartedGame start("ann", server.Address(""));
    Scene::Load("SplashScene");
    CHECK(start.RunUntil([] { return Object::Find("UpdateGUI"); }));
    // Fifty frames in which the start could wrongly carry on; the scene's name is checked at the
    // end for the same reason.
    start.game.Run(50);
    const Object& update = *Object::Find("CheckUpdateGUI/Panel/Buttons/Update");
    CHECK(UICamera::ObjectAt(MiddleOf(update)) == &update); // nothing covers it
    // The button is already selected, so that it can be used without a pointer.
    CHECK(UICamera::Selected() == &update);
    CHECK(!XInput::AreTheCars());
    // Opens a screen behind the update page just to see that escape doesn't close it. It is
    // cleared afterwards because GuiManager is static.
    GuiManager::SetGui("select_track_gui");
    GuiManager::OnEscape();
    CHECK(GuiManager::IsOpen()); // keys don't reach what lies behind
    GuiManager::ClearGui();
    CHECK(Scene::Name() == "SplashScene");
    start.game.Logged("There is problem from server"); // it knows no countries
}

TEST_CASE("who is in a level hears of a new version when he is back in the garage") {
    NewMachine machine;
    TestServer server(Answering(Config(R"({"key":"AndroidVersion","value":"1.0.1"})")));
    StartedGame start("ann", server.Address(""));
    // A scene other than the garage, and the start is spawned by hand in it, so the answer of the
    // services arrives while the player is elsewhere.
    Scene::Load("EmptyScene");
    start.game.Run();
    Object::Spawn("startup/StartUp");
    // Waits until the game knows that it is outdated. Only from then on does the missing page
    // prove that the news is being held back, and not just late.
    CHECK(start.RunUntil([] { return IsOutdated(); }));
    start.game.Run(20);
    CHECK(!Object::Find("UpdateGUI"));
    Scene::Load("MainmenuGarage");
    CHECK(start.RunUntil([] { return Object::Find("UpdateGUI"); }));
    start.ExpectErrors();
}

TEST_CASE("an advert comes before the garage, unless its picture is missing") {
    for (const bool hasPicture : {true, false}) {
        CAPTURE(hasPicture);
        NewMachine machine;
        // Saving and reading back a tiny image gives real PNG bytes to serve.
        Image(2, 2).Save(machine.folder.path / "advert.png");
        const std::string picture = Files::Read(machine.folder.path / "advert.png").value();
        std::string address;
        // The answer holds the server's own address, which is known only once the server is made.
        // It is therefore captured by reference and filled in afterwards, before the game starts
        // and can ask.
        TestServer server([&](const std::string& request) {
            if (request.starts_with("GET /advert.png")) return TestServer::Page(hasPicture ? picture : "");
            if (!request.starts_with("POST /Tolvane/get_hybrid_info.jsp")) return TestServer::Page(Config(""));
            return TestServer::Page(R"({"release":true,"displayTime":2,"serverImageUrl":")" + address + R"("})");
        });
        address = server.Address("/advert.png");
        StartedGame start("ann", server.Address(""));
        Scene::Load("SplashScene");
        const auto isShown = [] { return Object::Find("AdGui/Picture"); };
        // Ends with either outcome, so that a missing picture leads on to the garage and the next
        // check tells which of the two came first.
        CHECK(start.RunUntil([&] { return isShown() || IsInGarage(); }));
        CHECK(bool(isShown()) == hasPicture);
        CHECK(start.RunUntil(IsInGarage));
        start.ExpectErrors();
    }
}

TEST_CASE(
    "an advert stands above the clubs, and above a game until it begins, where whoever runs the services wants it") {
    for (const bool isWanted : {true, false}) {
        CAPTURE(isWanted);
        NewMachine machine;
        Image(2, 2).Save(machine.folder.path / "advert.png");
        const std::string picture = Files::Read(machine.folder.path / "advert.png").value();
        std::string address;
        TestServer server([&](const std::string& request) {
            if (request.starts_with("GET /advert.png")) return TestServer::Page(picture);
            if (!request.starts_with("POST /Tolvane/get_hybrid_info.jsp")) return TestServer::Page(Config(""));
            // The two rounds differ in this field alone: without an address for the banner's
            // picture no banner may appear, although the advert itself is released.
            const std::string banner = R"(,"serverImageUrl_banner":")" + address + '"';
            return TestServer::Page(R"({"release":true,"url":"https://tolvane.example")" + (isWanted ? banner : "") +
                                    "}");
        });
        address = server.Address("/advert.png");
        StartedGame start("ann", server.Address(""));
        Scene::Load("SplashScene");
        // The limit has to be lifted as soon as the checker exists, before a slow machine can make
        // the game start offline and never ask for the advert.
        REQUIRE(start.RunUntil([] { return bool(NetworkChecker::Instance); }));
        NetworkChecker::Instance->timeLimit = 0; // none: this machine may be busy
        REQUIRE(start.RunUntil(IsInGarage));
        const auto isShown = [] {
            const Object* const banner = Object::Find("PlayGameAd/Banner");
            return banner && banner->IsActive();
        };
        Object* const clubs = Object::Spawn("clubs/Clubs");
        // With no banner wanted this is true at once, and the two frames below are the time in
        // which one could wrongly appear.
        CHECK(start.RunUntil([&] { return isShown() || !isWanted; }));
        start.game.Run(2);
        CHECK(bool(clubs->Get<UICamera>()->window) == isWanted);
        // Switching the page off and on is what opening it a second time amounts to.
        clubs->SetActive(false);
        clubs->SetActive(true);
        start.game.Run(2);
        CHECK_FALSE(isShown()); // he has seen it

        GameManager::SetGameLogicType("free");
        PlayerPrefsWrapper::SetInt("TutorialFree", 1); // it would lie there
        Scene::Load("ParkingRizid");
        // With an empty PATH no program can be found to open the link, so the game has to show the
        // address as text, which isRead looks for.
        const Variable noBrowser("PATH", "");
        bool wasShown = false, wasRead = false; // where it leads
        // Remembers a hit in wasRead, since the label may be gone again by the time the result is
        // asked for.
        const auto isRead = [&] {
            for (const UILabel* const label : Object::FindAll<UILabel>())
                wasRead = wasRead || label->text.ends_with("\nhttps://tolvane.example");
            return wasRead;
        };
        // Runs after each frame as the condition of RunUntil, and does the test's work on the
        // side: it looks for the address and, in the first frame with a banner, clicks and pauses.
        // The exchange makes that happen once.
        const auto hasBegun = [&] {
            isRead();
            if (isShown() && !std::exchange(wasShown, true)) {
                Object::Find("PlayGameAd/Banner/Picture")->Send("OnClick");
                // A pause hides the banner and going on brings it back, so it must be shown
                // exactly when isPause is false.
                for (const bool isPause : {true, false}) {
                    GameSession::instance->TogglePause();
                    start.game.Run(2);
                    CHECK(isShown() != isPause);
                }
            }
            // The session may not exist yet during the first frames after loading, hence the test
            // for null.
            return GameSession::instance && GameSession::instance->isWayFree;
        };
        CHECK(start.RunUntil(hasBegun));
        CHECK(wasShown == isWanted);
        CHECK((!isWanted || start.RunUntil(isRead)));
        start.game.Run(2);
        CHECK_FALSE(isShown());
        start.ExpectErrors();
        // The type of game is static and would otherwise carry over into the next round and later
        // tests.
        GameManager::SetGameLogicType("");
    }
}

TEST_CASE("once the servers are there again, the player stays where he is") {
    NewMachine machine;
    // Atomic because the test changes it while the server may be answering on another thread. It
    // is declared before the server so that it outlives the answer that refers to it.
    std::atomic<bool> isThere = false;
    TestServer server([&](const std::string&) { return isThere ? TestServer::Page(Config("")) : std::string(); });
    StartedGame start("ann", server.Address(""));
    Scene::Load("SplashScene");
    CHECK(start.RunUntil(IsInGarage));
    start.ExpectErrors();
    CHECK(NetworkChecker::StartedOffline);
    Scene::Load("EmptyScene");
    isThere = true;
    // Makes the checker ask again almost at once, so the test needn't wait for its usual interval.
    NetworkChecker::Instance->Interval = 0.1f;
    CHECK(start.RunUntil([] { return !NetworkChecker::StartedOffline; }));
    start.game.Run(50);
    // Coming online must not repeat the end of the start, which would carry the player off to the
    // garage.
    CHECK(Scene::Name() == "EmptyScene");
    start.ExpectErrors();
}

TEST_CASE("servers that were confused at the start are asked again") {
    NewMachine machine;
    std::atomic<bool> isConfused = true;
    // Picks the answer anew for each request, so the change of isConfused below takes effect
    // without a new server.
    TestServer server(
        [&](const std::string& request) { return Answering(isConfused ? "<p>Soon</p>" : Config(""))(request); });
    StartedGame start("ann", server.Address(""));
    Scene::Load("SplashScene");
    CHECK(start.RunUntil(IsInGarage));
    start.ExpectErrors();
    // Empty means that no usable list has arrived. That differs from an empty list, which would
    // count as an answer.
    CHECK(!GVariable::reply.Variables);
    isConfused = false;
    NetworkChecker::Instance->Interval = 0.1f;
    CHECK(start.RunUntil([] { return GVariable::reply.Variables.has_value(); }));
    CHECK(IsInGarage());
    start.ExpectErrors();
}

TEST_CASE("the servers' variables reach those whom they concern") {
    NewMachine machine;
    TestGame game;
    EncryptedPlayerPrefs::SetString("HideCars", "car1, car10,, car3");
    NetworkLobby::FindMatchRangRetryCount = 4; // an earlier game may have asked servers
    // Puts the variables where an answer from the services would leave them and applies them, with
    // no server involved.
    const auto apply = [](std::vector<ConfigVariable> variables) {
        GVariable::reply.Variables = std::move(variables);
        ApplyRemoteVariables();
    };
    const int retries = NetworkLobby::FindMatchRangRetryCount; // an earlier test may have heard of another number
    // Mixes good values with ones that can't be used. A bad value must not spoil the others, and
    // the setting that it was meant for must keep a sensible number.
    apply({{"HideCars", "car10,car2"},
           {"ShowTiger", "False"},
           {"FindMatchRange1", "250.5"},
           {"FindMatchRange2", "many"},
           {"FindMatchRange3", "0"},
           {"FindMatchRangRetryCount", "?"},
           {"ChatMessageInterval", "often"},
           {"SupplyRefresh", "60"},
           {"UseWebRooms", "TRUE"}});
    // Cars that were hidden and no longer are count as new: of car1, car10 and car3 only car10 is
    // still hidden, so car1 and car3 remain. The blanks and the empty entry of the old list are
    // dropped.
    CHECK(EncryptedPlayerPrefs::GetString("NewCars") == "car1,car3");
    CHECK(EncryptedPlayerPrefs::GetString("HideCars") == "car10,car2");
    CHECK(EncryptedPlayerPrefs::GetString("ShowTiger") == "false");
    // The exchange checks the new value and puts the usual one back in one step. Below, neither a
    // word nor a zero is accepted as a range, so 1000 and 10000 stand.
    CHECK(std::exchange(NetworkLobby::Range1, 100.0f) == 250.5f);
    CHECK(NetworkLobby::Range2 == 1000);
    CHECK(NetworkLobby::Range3 == 10000);
    CHECK(NetworkLobby::FindMatchRangRetryCount == retries);
    CHECK(NetworkChecker::ChatInterval == 5);
    CHECK(std::exchange(SupplyAbility::supplyRefillTime, 28800) == 60);
    CHECK(std::exchange(NetworkLobby::UseWebRooms, false));
    game.errors.clear();

    // DebugVersion can't be read as a number here, and that throws. ChatMessageInterval comes
    // after it in the list, so its 7 is never applied.
    CHECK_THROWS(apply({{"DebugVersion", "x"}, {"ChatMessageInterval", "7"}}));
    CHECK(NetworkChecker::ChatInterval == 5); // those after it don't count
    GVariable::reply = {};
}

TEST_CASE("who starts his game again doesn't shut out the friends who have played on without it") {
    using enum FileLocks::Kind;
    Content::Open(CONTENT);
    const TestFolder folder;
    const std::filesystem::path shared = Files::Data() / "services";
    // Two separate sets of locks on the same place, as two programs would have them: one plays the
    // running services, the other a game that is already open.
    FileLocks services(shared / ServicesFolder::Locks), otherGame(shared / ServicesFolder::Locks);
    Files::Replace(shared / ServicesFolder::Addresses, "http://127.0.0.1:1\n127.0.0.1:1\n");
    services.Take(ServicesFolder::Serving, Alone);
    // Starts a game as a newly opened one would, and takes the flag back to false for the next
    // call. The LocalServices ends with the lambda, so whatever it does on leaving is over when
    // the result is checked.
    const auto isOpenAfterStart = [] {
        LocalServices game;
        game.Start();
        return std::exchange(LocalServices::areFriendsWelcome, false);
    };
    CHECK_FALSE(isOpenAfterStart());
    services.Take(ServicesFolder::Open, Alone);
    otherGame.Take(ServicesFolder::Welcome, Shared);
    CHECK_FALSE(isOpenAfterStart()); // that one decides
    otherGame.Release(ServicesFolder::Welcome);
    // Plays the services: waits until the game takes the Welcome lock, then until it lets go of
    // it, and gives up Open only 200 ms later. The tries are limited so that a failure ends the
    // test and doesn't hang it.
    const auto shutting = std::async(std::launch::async, [&services] {
        constexpr std::chrono::milliseconds moment(1), rest(200);
        for (const bool areWelcome : {true, false})
            for (int tries = 0; tries < 10'000 && services.IsHeld(ServicesFolder::Welcome) != areWelcome; ++tries)
                std::this_thread::sleep_for(moment);
        std::this_thread::sleep_for(rest);
        services.Release(ServicesFolder::Open);
    });
    // Now Open is held and no other game claims Welcome, so the new game finds the door open and
    // takes over.
    CHECK(isOpenAfterStart());
    // Holds only if the leaving game waited through those 200 ms for the services to let go.
    CHECK_FALSE(otherGame.IsHeld(ServicesFolder::Open)); // who shuts them out and goes has done so
}

TEST_CASE("versions are compared by their numbers") {
    // Parts are compared as numbers, so 3.9 is older than 3.10, though not as text. A missing part
    // counts as zero, which makes 3.1 and 3.1.0 equal; parts that are words go by the alphabet,
    // and an empty version is older than 1.
    const struct {
        const char *version, *than;
        bool isOlder;
    } cases[] = {
        {"3.8", "3.9", true},   {"3.9", "3.10", true}, {"3.10", "3.9", false},      {"3.1", "3.1.0", false},
        {"3.1", "3.1.1", true}, {"3", "3", false},     {"3.beta", "3.cetus", true}, {"", "1", true},
    };
    for (const auto& [version, than, isOlder] : cases) {
        CAPTURE(version);
        CHECK(IsOlderVersion(version, than) == isOlder);
    }
}
