#include "game/backend/gamedata/GameData.h"
#include "game/backend/gamedata/GameDataUploader.h"
#include "game/community/rewards/Achievements.h"
#include "game/core/text/Translations.h"
#include "game/session/Abilities.h"
#include "game/session/GameSession.h"
#include "game/session/hud/Counters.h"
#include "game/session/replay/ReplayHistory.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/device/Network.h"
#include "platform/ui/UILabel.h"
#include "services/answers/Answers.h"
#include "tests/support/HappensSoon.h"
#include "tests/support/RunningGame.h"
#include "tests/support/RunningServices.h"
#include "tests/support/SomeReplays.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"
#include "tests/support/TestServer.h"

namespace {

enum class Way { Garage, Restart, GameOver, OtherLevel, Closed, Killed };
enum class Servers { None, Good, Failing, Rubbish, Forgetful }; // the last count everything and don't say so

/// A player who has won 500 points in a drive, and used up nitrous twice and smoke once.
class Drive {
public:
    Drive() {
        Content::Open(CONTENT);
        ConfigFile::localServices = server.Address("");
        Account::SignIn();
        ConfigFile::UserToken() = Account::ServerCode();
        PlayerPrefsWrapper::SelectProfile(ConfigFile::UserId());
        session.playerCar = &Object::Create("car");
        GameData::SessionStarted("LandCruiser", GameData::Mode::Free, GameData::Difficulty::None, false);
        GameData::HatsOff();
        for (int i = 0; i < 2; ++i) GameData::NosUsed();
        GameData::SmokeUsed();
        session.abilities->nos.consumed = 2;
        session.abilities->smoke.consumed = 1;
    }
    ~Drive() {
        Network::setting = Network::Setting::Auto;
        game.errors.clear();
    }

    void Ask(Servers kind) {
        servers = kind;
        Network::setting = kind == Servers::None ? Network::Setting::Off : Network::Setting::On;
    }

    void End(Way way) {
        if (way == Way::Killed) {
            CHECK(HappensSoon([] { return GameData::Current().records.IsOnDisk(); }));
            const std::filesystem::path later = machine.folder.path / "later";
            std::filesystem::create_directory(later);
            Preferences::Save(); // as every few seconds
            std::filesystem::copy(Files::Data(), later / "data", std::filesystem::copy_options::recursive);
            GameData::DestroyAll();
            return Files::SetFolder(later);
        }
        if (way == Way::Restart) session.StartGamePlay();
        else if (way == Way::GameOver) session.RegisterStats();
        else if (way == Way::OtherLevel) session.object.DestroyNow();
        else session.Leave();
        if (way != Way::Closed) game.RunUntil(HasUploaded);
        else if (Object* const uploader = Object::Find("uploader")) uploader->SetActive(false); // no frame follows
        GameData::DestroyAll();
        Preferences::Save();
    }

    static bool HasUploaded() { return !Object::Find("uploader"); }

    NewMachine machine;
    TestGame game;
    GameSession& session = Object::Create("MAIN").Add<GameSession>();

private:
    std::string Answer(const std::string& request) {
        if (servers == Servers::Failing) return TestServer::Page("", "500 Sorry");
        if (servers == Servers::Rubbish) return TestServer::Page("<p>We'll be back soon</p>");
        const std::size_t body = request.find("\r\n\r\n") + 4, type = request.find("multipart/form-data");
        if (!request.starts_with("POST /Tolvane/PostGameData") || type > body) return TestServer::Page("{}");
        const Form form = ReadForm(request.substr(body), request.substr(type, request.find("\r\n", type) - type));
        const std::string reply = AnswerTo("/Tolvane/PostGameData", form, services);
        return servers == Servers::Good ? TestServer::Page(reply) : "";
    }

    std::atomic<Servers> servers;
    Services services{machine.folder.path / "services.sqlite"}; // asked by the server's thread only
    TestServer server{[this](const std::string& request) { return Answer(request); }};
};

} // namespace

TEST_CASE("a drive keeps what was won and books what was used once, however it ends and whatever the servers do") {
    for (const Way way : {Way::Garage, Way::Restart, Way::GameOver, Way::OtherLevel, Way::Closed, Way::Killed})
        for (const Servers servers :
             {Servers::None, Servers::Good, Servers::Failing, Servers::Rubbish, Servers::Forgetful}) {
            CAPTURE(int(way));
            CAPTURE(int(servers));
            Drive drive;
            drive.Ask(servers);
            drive.End(way);
            for (int start = 0; start < 3; ++start) { // the game is started again, and once more
                CHECK(GameData::Current().MYXP == 500);
                CHECK(GameData::Current().snowman_hat_off == 1);
                CHECK(Consumables::Nos.Left() == 18);
                CHECK(Consumables::Smoke.Left() == 19);
                drive.Ask(start == 0 ? servers : Servers::Good);
                GameDataUploader::Upload();
                drive.game.RunUntil(drive.HasUploaded);
                if (start == 2) CHECK(GameData::Current().DidValidateScore == 1); // the servers know all by now
                GameData::DestroyAll();
            }
        }
}

TEST_CASE("a game that is killed after some restarts books only what it hadn't booked") {
    Drive drive;
    for (int restart = 0; restart < 2; ++restart) {
        drive.session.RegisterStats();
        static_cast<GameState&>(drive.session) = {};
        std::this_thread::sleep_for(std::chrono::milliseconds(2)); // sessions go by the moment of their start
        GameData::SessionStarted("LandCruiser", GameData::Mode::Free, GameData::Difficulty::None, false);
        GameData::NosUsed();
        drive.session.abilities->nos.consumed = 1;
    }
    drive.End(Way::Killed);
    CHECK(GameData::Current().MYXP == 500);
    CHECK(Consumables::Nos.Left() == 16);
}

TEST_CASE("a game that an error ends books what was used up once") {
    const TestFolder folder;
    RunningGame game(folder.path, "ann",
                     {{0.5, "key Return down"}, {0.6, "key Return up"}, {6, "key N down"}, {8, "tap Nothing"}},
                     {"--offline", "--scene", "ParkingRizid", "--mode", "free"});
    game.program.End(0);
    const std::string stored = Files::Read(folder.path / "data/data/preferences.json").value_or("");
    CHECK(nlohmann::json::parse(stored, nullptr, false).value("player-annConsumedNos", 0) == 1);
}

TEST_CASE("the first replay that a player saves is worth something, also when he gives it a name") {
    Drive drive;
    SUBCASE("quickly") { drive.session.OnSaveReplay(); }
    SUBCASE("by name") {
        drive.session.isWayFree = true;
        ReplayHistory& page = *Object::Spawn("replay/ReplayHistory")->Get<ReplayHistory>();
        page.AskToReplace(5);
        page.OnOK();
    }
    CHECK(GameData::Current().VideoRecordedCount == 1);
    CHECK(GameData::Current().MYXP == 1000);
    CHECK(AchievementsHandler::UnlockedAt("RecordVideo") > 0);
}

TEST_CASE("the services hear of a replay that is saved beside the result as soon as the player leaves") {
    Drive drive;
    drive.Ask(Servers::Good);
    drive.session.RegisterStats(); // the game is over
    REQUIRE(drive.game.RunUntil(drive.HasUploaded));
    drive.session.OnSaveReplay();
    drive.End(Way::Garage);
    CHECK(GameData::Current().records.NotSent().empty());
}

TEST_CASE("a game that is saved again takes no second place, unless something else is kept in its first one") {
    Drive drive;
    const auto saved = [&] {
        drive.session.OnSaveReplay();
        return std::pair(std::filesystem::exists(Replays::FileOf(0)), std::filesystem::exists(Replays::FileOf(1)));
    };
    CHECK(saved() == std::pair(true, false));
    CHECK(saved() == std::pair(true, false));
    static_cast<GameState&>(drive.session) = {}; // the next game
    CHECK(saved() == std::pair(true, true));
}

TEST_CASE("who saves a replay when all places are taken is led to where he can make room") {
    Drive drive;
    for (int place = 0; place < Replays::maxReplyCount; ++place) {
        GameSessionData replay = SomeReplays::Long(1, 0.01f);
        REQUIRE(Replays::SaveReplay(replay, place));
    }
    drive.session.isGameOver = true;
    Object& button = Object::Create("SaveReplay");
    UICamera::Select(&button);
    drive.session.OnSaveReplay();
    CHECK(GuiManager::peek_gui("replay/ReplayHistory"));
    drive.game.Run();
    GuiManager::OnEscape(); // she has read why
    drive.game.Run();
    CHECK(GuiManager::peek_gui("replay/ReplayHistory"));
    CHECK(UICamera::Selected() != &button); // or Return would ask for a place again
    CHECK(drive.game.Logged("No free slot avaliable"));
}

TEST_CASE("what was won stands side by side at the end, in every language") {
    const TestFolder folder;
    TestScreen screen;
    Object& display = Object::Create("Display");
    display.Add<UICamera>();
    for (const auto language : {LanguageCode::EN, LanguageCode::AR, LanguageCode::ES}) {
        CAPTURE(NameOf(language));
        Translations::SwitchLanguageTo(language);
        Object& end = *Object::Spawn("world/GameOver", &display);
        const UIPanel* const fade = end.Get<UIPanel>();
        CHECK((fade && fade->alpha == 0)); // nobody sees how all finds its place
        const auto bounds = [&end](const char* fact) { return *UIBoundsOf(*end.FindChild(fact)); };
        for (const auto& [fact, value] :
             {std::pair("Cones", "12"), {"Driven", "1:05"}, {"Experience", "+1500"}, {"Best", "12"}}) {
            Object& shown = *end.FindChild("Facts")->FindChild(fact);
            shown.SetActive(true);
            shown.FindChild("Value")->Get<UILabel>()->text = value;
        }
        screen.game.Run(5);
        const Rect experience = bounds("Experience"), best = bounds("Best"), driven = bounds("Driven");
        CHECK((UIArea::rightToLeft ? best.high.x < experience.low.x : experience.high.x < best.low.x));
        CHECK((UIArea::rightToLeft ? experience.high.x < driven.low.x : driven.high.x < experience.low.x));
        end.DestroyNow();
    }
    Translations::SwitchLanguageTo(LanguageCode::EN);
}

TEST_CASE("a result counts up to its value when it appears, each time") {
    TestScreen screen;
    UILabel& label = Object::Create("Value").Add<UILabel>();
    label.object.Add<RisingNumber>();
    for (const int cones : {12, 0, 3}) {
        label.object.SetActive(false);
        label.text = std::to_string(cones);
        label.object.SetActive(true);
        screen.game.Run(5);
        CHECK((cones == 0 || std::stoi(label.text) < cones));
        screen.game.Run(50);
        CHECK(label.text == std::to_string(cones));
    }
}
