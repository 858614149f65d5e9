#include "game/backend/gamedata/GameData.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/startup/NetworkChecker.h"
#include "platform/device/Account.h"
#include "platform/device/Network.h"
#include "platform/device/Preferences.h"
#include "tests/support/RunningServices.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestGame.h"
#include "tests/support/TestServer.h"

#include <thread>

namespace {

/// A start of the game by a player of this account.
struct Start {
    Start(const std::string& account, const std::string& services) {
        Content::Open(CONTENT);
        Account::id = account;
        Account::name = "Ann";
        ConfigFile::localServices = services;
        NetworkChecker::Create();
    }
    ~Start() {
        GameData::DestroyAll();
        ConfigFile::localServices.clear();
        ConfigFile::UserToken().clear();
        Account::id.clear();
        Account::name = "Player";
    }

    template <class Condition>
    bool RunUntil(const Condition& isTrue) {
        for (int i = 0; i < 2000 && !isTrue(); ++i) {
            game.Run();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        return isTrue();
    }
    void ExpectErrors() { game.errors.clear(); }

    TestGame game;
};

/// Each test begins as on a new machine.
struct NewMachine {
    NewMachine() {
        Preferences::RemoveAll();
        PlayerPrefsWrapper::DeleteAll();
    }
    ~NewMachine() {
        Preferences::RemoveAll();
        PlayerPrefsWrapper::DeleteAll();
    }

    TestFolder folder;
};

bool HasRecords(const std::string& userId) {
    return !Files::Read(Files::ForUser(userId, ".data")).value_or("").empty();
}

} // namespace

TEST_CASE("what a player has done is sent at the next start") {
    NewMachine machine;
    RunningServices services(machine.folder.path);

    for (const std::string account : {"ann", "g-ann"}) {
        CAPTURE(account);
        int earned = 0;
        {
            Start start(account, "");
            if (account == "ann") CHECK(start.RunUntil([&] { return ConfigFile::UserId() == account; }));
            else ConfigFile::SetUserId(account);
            start.game.Run(50);
            GameData::SessionStarted("LandCruiser", GameData::Mode::Free, GameData::Difficulty::None, false);
            for (int i = 0; i < 25; ++i) GameData::Donut();
            GameData::SessionFinished();
            earned = GameData::Current().MYXP;
            start.ExpectErrors(); // there were no services
        }
        REQUIRE(earned > 0);
        REQUIRE(HasRecords(account));
        Start start(account, services.Address());
        CHECK(start.RunUntil([&] { return !HasRecords(account) && !GameData::Current().Uploading(); }));
        CHECK(services.store.Find(account).totals.MYXP == earned);
        CHECK(services.store.Find(account).name == "Ann");
        CHECK(PlayerPrefsWrapper::GetString("playerName") == "Ann");
    }
}

TEST_CASE("the servers say who a player of their games service is") {
    const struct {
        std::string answer, userId, error;
    } cases[] = {
        {R"({"userID":"4711","error":""})", "4711", ""},
        {R"({"userID":"4711","error":"who?"})", "g-ann", "verify_id error who?"},
        {R"({"userID":"","error":""})", "g-ann", "Server Cannot get Google ID"},
        {R"({"userID":)", "g-ann", "VerifyIdReply"},
        {"<p>We'll be back soon</p>", "g-ann", "VerifyIdReply"},
    };
    for (const auto& [answer, userId, error] : cases) {
        CAPTURE(answer);
        NewMachine machine;
        std::atomic<int> tries = 0;
        std::atomic<bool> mayAnswer = false;
        TestServer server([&](const std::string& request) {
            if (!request.starts_with("POST /TolvaneIAP/verify_id.jsp")) return TestServer::Page("{}");
            if (++tries == 1) return std::string(); // the connection is cut
            while (!mayAnswer) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            return TestServer::Page(answer);
        });
        Start start("g-ann", server.Address(""));
        CHECK(start.RunUntil([&] { return tries == 2; }));
        CHECK(start.game.Logged("verify_id: "));
        CHECK(Preferences::Get("lastTimeLoggedIn") == 0); // and the game went on
        mayAnswer = true;
        CHECK(start.RunUntil([] { return Preferences::Get("lastTimeLoggedIn") == 1; }));
        CHECK(ConfigFile::UserId() == userId);
        CHECK(PlayerPrefsWrapper::GetCurrentProfile() == userId);
        CHECK((error.empty() || start.game.Logged(error)));
    }
}

TEST_CASE("without a network the player is signed in and nothing is sent") {
    NewMachine machine;
    const Network::Setting before = std::exchange(Network::setting, Network::Setting::Off);
    std::atomic<int> requests = 0;
    {
        TestServer server([&](const std::string&) { return ++requests, TestServer::Page("{}"); });
        Start start("ann", server.Address(""));
        start.game.Run(50);
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        CHECK(ConfigFile::UserId() == "ann");
        CHECK(PlayerPrefsWrapper::GetString("playerName") == "Ann");
    }
    CHECK(requests == 0);
    Network::setting = before;
}

TEST_CASE("names and choices last from one start to the next") {
    NewMachine machine;
    const auto signIn = [](const std::string& account) {
        Start start(account, "");
        start.game.Run(2);
        start.ExpectErrors();
        return PlayerPrefsWrapper::GetString("playerName");
    };
    CHECK(signIn("ann") == "Ann");
    PlayerPrefsWrapper::SetString("playerName", "Drift Queen");
    PlayerPrefsWrapper::SetString("overrideSocialName", "Ann");
    CHECK(signIn("ann") == "Drift Queen");
    CHECK(signIn("bob") == "Ann");

    Preferences::Set("lastTimeLoggedIn", 0); // as after signing out
    signIn("ann");
    CHECK(ConfigFile::UserId() == "bob");
}
