#include "game/cars/addons/CarVisuals.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/session/GameManager.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/menus/MenuDefaults.h"
#include "game/ui/menus/PlayMenus.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/input/Input.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

namespace {

/// The way from the garage's button on.
struct PlayMenus {
    PlayMenus() {
        GameManager::choice = {};
        Object::Create("Screens").Add<GuiManager>();
        Object::Create("Play").Add<SinglePlayerButton>().OnClick();
        screen.game.Run(2);
    }
    ~PlayMenus() { GuiManager::ClearGui(); }

    void Click(std::string_view button) {
        Object* const found = Object::Find(button);
        REQUIRE(found);
        found->Send("OnClick");
        screen.game.Run(2);
    }
    /// With the mouse, which also takes the focus.
    void ClickOn(std::string_view button) {
        const Object* const found = Object::Find(button);
        REQUIRE(found);
        const Vector2 pixel = UICamera::Of(*found)->ToScreen(found->Position());
        screen.Click(pixel.x, UICamera::screenSize.y - pixel.y);
        screen.game.Run(2);
    }
    void Press(Key key) {
        screen.Press(key);
        screen.game.Run();
    }
    static std::string Front() { return GuiManager::peek_gui() ? GuiManager::peek_gui()->name : ""; }

    /// The level that was asked for.
    static std::string Level() {
        const ProgressLoadingLevel* const loader = Object::FindFirst<ProgressLoadingLevel>();
        return loader && !loader->levelList.empty() ? loader->levelList.back().name : "";
    }

    TestFolder folder;
    TestScreen screen;
};

} // namespace

TEST_CASE("a first click chooses, a second one goes on, and back leads back") {
    PlayMenus menus;
    CHECK(menus.Front() == "select_mode_gui");
    menus.Click("Vantrel");
    CHECK(menus.Front() == "select_mode_gui");
    menus.Click("Vantrel");
    CHECK(menus.Front() == "select_track_gui");
    CHECK(GameManager::choice.gameMode == "Vantrel");
    CHECK(GameManager::choice.gameLogicType == "time");

    CHECK(PlayerPrefsWrapper::GetString("AirportRizid_locked_status") == "false");
    menus.Click("AirportRizid");
    menus.Click("select_track_gui/GoOn");
    CHECK(menus.Front() == "select_difficulty_gui");
    menus.Click("select_difficulty_gui/Back");
    CHECK(menus.Front() == "select_track_gui");
    menus.Click("select_track_gui/GoOn"); // the same place is still chosen
    menus.Click("Hard");
    menus.Click("Hard");
    CHECK(GameManager::choice.gameDifficulty == "Hard");
    CHECK(menus.Level() == "AirportRizid");

    GuiManager::OnEscape();
    GuiManager::OnEscape();
    CHECK(menus.Front() == "select_mode_gui");
    GuiManager::OnEscape();
    CHECK(GuiManager::ElementsCount() == 0);
}

TEST_CASE("Return goes on with what was clicked, not with what had been chosen before") {
    PlayMenus menus;
    menus.ClickOn("Vantrel");
    menus.Press(Key::Return);
    CHECK(menus.Front() == "select_track_gui");
    CHECK(GameManager::choice.gameMode == "Vantrel");
}

TEST_CASE("the choice of a difficulty tells what cones bring in the chosen place") {
    PlayMenus menus;
    menus.Click("select_mode_gui/GoOn");
    for (const auto& [place, seconds] :
         {std::pair("ParkingRizid", "7 seconds a cone"), {"SkiVarnoRizid", "8 seconds a cone"}}) {
        menus.Click(place);
        menus.Click("select_track_gui/GoOn");
        CHECK(Object::Find("Plates/Easy/Text")->Get<UILabel>()->text == seconds);
        menus.Click("select_difficulty_gui/Back");
    }
}

TEST_CASE("cards lie one above another on a screen that stands upright") {
    PlayMenus menus;
    const auto betweenFirstTwo = [&](Vector2 screen) {
        UICamera::screenSize = screen;
        menus.screen.game.Run(2);
        return Object::Find("Cards/Vantrel")->Position() - Object::Find("Cards/TimeTrial")->Position();
    };
    const Vector3 wide = betweenFirstTwo({1280, 720}), upright = betweenFirstTwo({700, 1000});
    CHECK(wide.x > 100);
    CHECK(std::abs(wide.y) < 1);
    CHECK(upright.y < -100);
    CHECK(std::abs(upright.x) < 1);
}

static constexpr struct {
    Key right, confirm;
} devices[] = {{Key::RightArrow, Key::Return}, {Key::JoystickButton14, Key::JoystickButton0}};

TEST_CASE("keys and gamepads lead into a level; driving freely needs no difficulty") {
    for (const auto& [right, confirm] : devices) {
        CAPTURE(NameOf(right));
        PlayMenus menus;
        menus.Press(right);
        menus.Press(right);
        menus.Press(confirm);
        CHECK(menus.Front() == "select_track_gui");
        CHECK(GameManager::choice.gameMode == "Free Mode");
        CHECK(GameManager::choice.gameLogicType == "free");
        menus.Press(right);
        menus.Press(confirm);
        CHECK(menus.Level() == TrackListData::GetDataAt(1)->name);
    }
}

TEST_CASE("keys that come to the games from elsewhere begin at the chosen one") {
    PlayMenus menus;
    const UIGridSelected& modes = *Object::Find("select_mode_gui")->Get<UIGridSelected>();
    menus.Press(Key::RightArrow);
    const Object* const chosen = modes.Selected();
    for (const auto& [key, focus] : {std::pair(Key::DownArrow, "GoOn"),
                                     {Key::UpArrow, "Vantrel"},
                                     {Key::UpArrow, "Back"},
                                     {Key::DownArrow, "Vantrel"},
                                     {Key::Tab, "FreeRoam"}}) {
        menus.Press(key);
        CHECK(UICamera::Selected()->name == focus);
        CHECK(modes.Selected() == chosen);
    }
}

TEST_CASE("keys are back at what had opened a page beside the way") {
    PlayMenus menus;
    GuiManager::SetGui("single_player_gui");
    GuiManager::PushGui("online_multiplayer_menu", "single_player_gui");
    menus.screen.game.Run(2);
    UICamera::SelectByKey(*Object::Find("Statistics"));
    menus.screen.game.Run();
    menus.Press(Key::Return);
    CHECK(menus.Front() == "stats_gui");
    GuiManager::OnEscape();
    menus.screen.game.Run(2);
    REQUIRE(UICamera::Selected());
    CHECK(UICamera::Selected()->name == "Statistics");
}

TEST_CASE("keys alone lead to a new room") {
    PlayMenus menus;
    Object::Create("lobby").Add<NetworkLobby>().SetEnabled(false);
    GuiManager::PushGui("online_rooms", "single_player_gui");
    menus.screen.game.Run(2);
    menus.Press(Key::DownArrow);
    for (int step = 0; step < 4 && UICamera::Selected()->name != "Create"; ++step) menus.Press(Key::RightArrow);
    menus.Press(Key::Return);
    CHECK(menus.Front() == "online_CreateGame");
}

TEST_CASE("Tab goes round all that a page holds, and back with Shift; arrows pass over nothing on their way") {
    PlayMenus menus;
    GuiManager::SetGui("online_CreateGame");
    menus.screen.game.Run(2);
    const auto walk = [&] {
        std::vector<std::string> way;
        for (int i = 0; i < 13; ++i) {
            menus.screen.Press(Key::Tab);
            way.push_back(UICamera::Selected()->name);
        }
        return way;
    };
    UICamera::SelectByKey(*Object::Find("Create"));
    std::vector<std::string> way = walk();
    CHECK(way == std::vector<std::string>{"Back", "Name", "Home", "ConeBattle", "Together", "Football", "Earlier",
                                          "Next", "Switch", "Switch", "Minutes", "Switch", "Create"});
    UICamera::Handle({.kind = InputEvent::Kind::KeyDown, .key = Key::LeftShift});
    way.pop_back();
    std::ranges::reverse(way);
    way.push_back("Create");
    CHECK(walk() == way);
    UICamera::Handle({.kind = InputEvent::Kind::KeyUp, .key = Key::LeftShift});

    UICamera::SelectByKey(*Object::Find("Next"));
    menus.screen.Press(Key::UpArrow);
    CHECK(UICamera::Selected()->name == "Football");
}

TEST_CASE("who holds an arrow key comes to the last place, though the row follows more slowly") {
    PlayMenus menus;
    GuiManager::PushGui("select_track_gui", "single_player_gui");
    menus.screen.game.Run(30);
    for (int i = 0; i < 9; ++i) menus.Press(Key::RightArrow);
    CHECK(UICamera::Selected()->name == "StarDrum");
    menus.screen.game.Run(60);
    menus.Press(Key::RightArrow); // beyond it is the way on; the row's own arrows would lead back
    CHECK(UICamera::Selected()->name == "GoOn");
}

TEST_CASE("races have a place of their own, so one only chooses how hard") {
    for (const auto& [right, confirm] : devices) {
        CAPTURE(NameOf(right));
        PlayMenus menus;
        while (Object::Find("select_mode_gui")->Get<UIGridSelected>()->Selected()->name != "Race") menus.Press(right);
        menus.Press(confirm);
        CHECK(menus.Front() == "select_difficulty_gui");
        CHECK(GameManager::choice.gameLogicType == "race");
        menus.Press(confirm); // too soon to have seen the page
        CHECK(menus.Level().empty());
        menus.screen.game.Run(18); // as quick as who knows the page
        menus.Press(confirm);
        CHECK(menus.Level() == "track1");
    }
}

TEST_CASE("among drift paths the newest comes first, whatever was chosen for races, and others don't begin") {
    PlayMenus menus;
    const auto openDifficulties = [&](const char* logicType) {
        GameManager::SetGameLogicType(logicType);
        GuiManager::PushGui("select_difficulty_gui", "single_player_gui");
        menus.screen.game.Run(2);
    };
    const auto chosen = [] { return Object::Find("select_difficulty_gui")->Get<UIGridSelected>()->Selected()->name; };
    openDifficulties("race");
    menus.Click("Hard");
    openDifficulties("path");
    CHECK(chosen() == "Easy");
    menus.Click("Medium");
    menus.Press(Key::Return);
    CHECK(menus.Level().empty());
    CHECK_FALSE(Object::Find("GoOn")->Get<UITouch>()->isEnabled);
    openDifficulties("race");
    CHECK(chosen() == "Hard");
    CHECK(Object::Find("GoOn")->Get<UITouch>()->isEnabled);
}

TEST_CASE("a gamepad's stick leads from one choice to the next") {
    PlayMenus menus;
    const UIGridSelected& modes = *Object::Find("select_mode_gui")->Get<UIGridSelected>();
    const auto push = [&](float value) {
        UICamera::Handle({.kind = InputEvent::Kind::Axis, .text = "LeftStickX", .value = value});
        menus.screen.game.Run();
    };
    for (const float value : {0.3f, 0.8f, 1.0f, 0.0f}) push(value); // one step, however far it goes
    CHECK(modes.Selected()->name == "Vantrel");
    push(1), push(0);
    CHECK(modes.Selected()->name == "FreeRoam");
    push(-1), push(0);
    CHECK(modes.Selected()->name == "Vantrel");
}

TEST_CASE("a game among others is called as the menus call it") {
    const TestScreen screen;
    GameChoice choice;
    choice.gameMode = "Race"; // which he had played alone before
    choice.gameLogicType = "multiplayer";
    CHECK(NameOf(choice) == "Cone battle");
    choice.roomType = "Soccer";
    CHECK(NameOf(choice) == "Football");
    choice.gameLogicType = "race";
    CHECK(NameOf(choice) == "Race");
}

TEST_CASE("tracks follow one another, without the football arena") {
    const TestScreen screen;
    const std::vector<TrackData>& tracks = TrackListData::All();
    REQUIRE(tracks.size() > 2);
    for (const TrackData& one : tracks) {
        CAPTURE(one.name);
        CHECK(Content::Has(Content::Kind::Scene, one.name));
        CHECK(Content::Has(Content::Kind::Picture, one.icon));
        CHECK(Translations::Has(one.readableName));
    }
    std::string track = tracks.front().name;
    for (std::size_t i = 1; i < tracks.size(); ++i) {
        if (tracks[i].name == "SoccerRizid") continue;
        track = TrackListData::GetNextTrack(track);
        CHECK(track == tracks[i].name);
    }
    CHECK(TrackListData::GetNextTrack(track) == tracks.front().name);
    CHECK(TrackListData::GetNextTrack("nowhere") == tracks.front().name);
    CHECK(TrackListData::GetNextTrack("SKIVARNORIZID") == tracks[1].name);
    for (int i = 0; i < 50; ++i) {
        CHECK(TrackListData::GetRandom() != "SoccerRizid");
        CHECK(TrackListData::GetDataOf(TrackListData::GetRandomFreeTracks())->RoomType == "Free");
    }
    CHECK(TrackListData::getTrackReadableName("ParkingRizid") == "Palm Beach");
    CHECK(TrackListData::getTrackReadableName("parkingrizid").empty());
}

TEST_CASE("a new player gets a car and can steer it") {
    const TestFolder folder;
    TestGame game;
    auto& defaults = Object::Create("Garage").Add<qumel_mainMenu_init>();
    game.Run();
    CHECK(PlayerPrefsWrapper::GetString("car_body_model") == "LandCruiser");
    CHECK(PlayerPrefsWrapper::GetString("LandCruiser_locked_status") == "false");
    CHECK(PlayerPrefsWrapper::GetString("ControlType") == "Keyboard");
    CHECK(PlayerPrefsWrapper::GetString("serverName").starts_with("server_"));

    PlayerPrefsWrapper::SetString("car_body_model", "WindRacer");
    PlayerPrefsWrapper::SetString("ControlType", "Accelerometer");
    defaults.OnUserDataChanged();
    CHECK(PlayerPrefsWrapper::GetString("car_body_model") == "WindRacer");
    CHECK(PlayerPrefsWrapper::GetString("ControlType") == "Keyboard");
    PlayerPrefsWrapper::SetString("ControlType", "Joypad");
    defaults.OnUserDataChanged();
    CHECK(PlayerPrefsWrapper::GetString("ControlType") == "Joypad");
}
