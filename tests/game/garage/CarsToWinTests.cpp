#include "game/core/text/Translations.h"
#include "game/garage/CameraRotate.h"
#include "game/garage/CarButton.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/economy/Bundles.h"
#include "game/garage/economy/CarsToWin.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Manager.h"
#include "platform/base/Base64.h"
#include "platform/device/Device.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIControls.h"
#include "platform/ui/UILabel.h"
#include "services/answers/Players.h"
#include "services/answers/Rewards.h"
#include "tests/support/PressKey.h"
#include "tests/support/RunningServices.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TestServer.h"

namespace {

/// A garage whose servers let films win the Wind Racer, and friends the Lagoon Comet.
struct Prizes {
    Prizes() {
        Content::Open(CONTENT);
        NetworkChecker& servers = Object::Create("servers").Add<NetworkChecker>();
        servers.object.SetActive(false); // it only knows what they said
        servers.object.KeepAcrossScenes();
        servers.productConfigurations = {{.id = "windracer", .maxAdCount = 20},
                                         {.id = "lagooncomet", .maxShareCount = 3}};
        Scene::Load("MainmenuGarage");
        game.Run(5);
    }
    void Choose(std::string_view car) {
        InstantiateCars::Grid()->Select(&InstantiateCars::Find(car)->object);
        game.Run(2);
    }
    static std::string TextOf(std::string_view label) { return Object::Find(label)->Get<UILabel>()->text; }

    const TestFolder data;
    TestGame game;
};

} // namespace

TEST_CASE("each locked car shows how far it is, and all stand on one page that leads to them") {
    Prizes prizes;
    GameData::Current().ad_video_watched_cars["windracer"] = 7;
    GameData::Current().share_clicked["lagooncomet"] = 1;
    prizes.Choose("windracer");
    CHECK(prizes.TextOf("MainScreen/Win/Count") == "7/20");
    prizes.Choose("lagooncomet");
    CHECK(prizes.TextOf("MainScreen/Win/Count") == "1/3");

    Object::Find("MainScreen/Shelf/VideoCars")->Send("OnClick");
    prizes.game.Run(2);
    Object::Find("VideoCars/Cars/1")->Send("OnClick");
    prizes.game.Run(2);
    CHECK(GuiManager::ElementsCount() == 0);
    CHECK(InstantiateCars::Selected()->Get<CarInformations>()->carID == "windracer");

    GameData::Current().ad_video_watched_cars["windracer"] = 20; // on another machine
    GameData::Current().share_clicked["lagooncomet"] = 3;
    Scene::Load("MainmenuGarage");
    prizes.game.Run(5);
    for (const char* won : {"lagooncomet", "windracer"}) {
        CHECK(InstantiateCars::Find(won)->IsLocked());
        prizes.game.Run(70);
        CHECK_FALSE(InstantiateCars::Find(won)->IsLocked());
        CHECK(InstantiateCars::Selected() == &InstantiateCars::Find(won)->object);
        GuiManager::OnEscape(); // one congratulation after the other
    }
    prizes.game.Run(70);
    CHECK_FALSE(Object::Find("MainScreen/Shelf/VideoCars")->Get<UIButton>()->isEnabled);
}

TEST_CASE("a car that isn't among the first rewards says which ones come before it") {
    Prizes prizes;
    const std::vector<std::string> first(GrandPrizes().begin(), GrandPrizes().begin() + 3); // a reward offers as many
    for (const char* car : {"windracer", "skyemir", "jetstallion", "cupcruiser"}) {
        CAPTURE(car);
        prizes.Choose(car);
        const bool comesLater = prizes.TextOf("MainScreen/Locked/Way").starts_with("After");
        CHECK(comesLater == (std::ranges::count(first, car) == 0));
    }
}

TEST_CASE("a car that friends win says how that works") {
    Prizes prizes;
    GameData::Current().share_clicked["lagooncomet"] = 1;
    for (const auto& [car, isByFriends] : {std::pair("windracer", false), {"lagooncomet", true}}) {
        prizes.Choose(car);
        GuiManager::SetGui("CarInfo");
        prizes.game.Run(2);
        CHECK((Object::Find("CarInfo/Sharing") != nullptr) == isByFriends);
        if (isByFriends) CHECK(prizes.TextOf("Sharing/Friends").ends_with("1/3"));
        GuiManager::ClearGui();
        prizes.game.Run(2);
    }
}

TEST_CASE("Return beside a locked car takes the next step to it") {
    Prizes prizes;
    prizes.Choose("lagooncomet");
    Device::SetClipboard("");
    PressKey(prizes.game, Key::Return);
    CHECK_FALSE(Device::Clipboard().empty()); // with the invitation
    CHECK(CameraRotate::instance->inputEnabled);
}

TEST_CASE("a car says how to win it as soon as the servers have answered") {
    Prizes prizes;
    auto& known = NetworkChecker::Instance->productConfigurations;
    const auto answer = std::exchange(known, {});
    prizes.game.Run(70);
    prizes.Choose("lagooncomet");
    const std::string before = prizes.TextOf("MainScreen/Locked/Way");
    CHECK_FALSE(Object::Find("MainScreen/Win"));
    known = answer;
    prizes.game.Run(70);
    CHECK(prizes.TextOf("MainScreen/Locked/Way") != before);
    CHECK(Object::Find("MainScreen/Win"));
}

TEST_CASE("what leads to a car is told in the language that the player has chosen meanwhile") {
    Prizes prizes;
    for (const char* car : {"windracer", "lagooncomet"}) {
        Translations::SwitchLanguageTo(LanguageCode::EN);
        prizes.Choose(car);
        const std::string label = "MainScreen/Win/Label", way = "MainScreen/Locked/Way";
        const std::string before = prizes.TextOf(label) + prizes.TextOf(way);
        Translations::SwitchLanguageTo(LanguageCode::ES);
        const std::string switched = prizes.TextOf(label) + prizes.TextOf(way);
        prizes.Choose("landcruiser");
        prizes.Choose(car);
        CHECK(switched == prizes.TextOf(label) + prizes.TextOf(way));
        CHECK(switched != before);
    }
    Translations::SwitchLanguageTo(LanguageCode::EN);
}

TEST_CASE("collections show what the player has of them, and the way there begins at a car that he doesn't have") {
    Prizes prizes;
    BundleManager::Instance->AllBundles = {{"street", {"streetcomet", "ironstallion"}, true},
                                           {"prizes", {"windracer", "streetcomet", "unknown"}, true}};
    prizes.Choose("streetcomet");
    CHECK_FALSE(Object::Find("MainScreen/Bundle"));
    prizes.Choose("windracer");
    REQUIRE(Object::Find("MainScreen/Bundle"));
    Object::Find("MainScreen/Bundle")->Send("OnClick");
    prizes.game.Run(2);

    const auto cards = Object::FindAll<BundleCarIcon>();
    REQUIRE(cards.size() == 2);
    CHECK(cards[0]->count->text == "2/2");
    CHECK(cards[0]->owned->IsActive());
    CHECK(cards[1]->count->text == "1/3");
    CHECK_FALSE(cards[1]->owned->IsActive());
    CHECK(Object::FindFirst<BundleUIHandler>()->grid->Selected() == &cards[1]->object);
    for (int i = 0; i < 3; ++i) { // keys lead to cars only: there is nothing else to press
        UICamera::Handle({.kind = InputEvent::Kind::KeyDown, .key = Key::DownArrow});
        prizes.game.Run(2);
        REQUIRE(UICamera::Selected());
        CHECK(UICamera::Selected()->Get<CarButton>());
    }
}

TEST_CASE("an invitation is found wherever it stands in a text") {
    const struct {
        const char *text, *services, *data;
    } cases[] = {
        {"Drive: https://a.example\nhttp://b:1/store/invitation.php?data=YW5u== see you", "http://b:1", "YW5u=="},
        {"https://b/store/invitation.php?data=YW5u", "https://b", "YW5u"},
        {"/store/invitation.php?data=YW5u", "", ""},
        {"https://a.example", "", ""},
    };
    for (const auto& [text, services, data] : cases) {
        CAPTURE(text);
        const Invitation found = AcceptInvitationButton::InvitationIn(text);
        CHECK(found.services == services);
        CHECK(found.data == data);
    }
}

TEST_CASE("an invitation counts at the services of the friend who sent it, and the player is at home again") {
    NewMachine machine;
    RunningServices home(machine.folder.path), friends;
    friends.services.isPublic = true;
    friends.store.Change<StoredPlayer>("bob", [](StoredPlayer& bob) { bob.token = "his own"; });
    ConfigFile::ownServices = home.Address();
    StartedGame start("ann", home.Address());
    Object::Spawn("startup/StartUp");
    Scene::Load("MainmenuGarage");
    const auto isKnown = [] { return !ConfigFile::UserToken().empty(); };
    REQUIRE(start.RunUntil(isKnown));

    GuiManager::SetGui("VideoCars");
    start.game.Run(2);
    Device::SetClipboard("Come! " + friends.Address() +
                         "/store/invitation.php?data=" + ToBase64("bob;cupcruiser;game"));
    Object::Find("VideoCars/Invited")->Send("OnClick");
    CHECK(start.RunUntil(
        [&] { return friends.store.Find<StoredPlayer>("bob").totals.share_clicked["cupcruiser"] == 1; }));
    CHECK(start.RunUntil([&] { return !NetworkChecker::IsVisiting() && isKnown(); }));
    CHECK(ConfigFile::localServices == home.Address());
    ConfigFile::ownServices.clear();
}

TEST_CASE("who accepts an invitation sees that silent services still have to answer") {
    const NewMachine machine;
    SilentServer silent;
    StartedGame ann("ann", silent.server.Address(""));
    Object::Create("checker").Add<NetworkChecker>().SetEnabled(false);
    Device::SetClipboard(silent.server.Address("/store/invitation.php?data=YW5u"));
    Object::Create("button").Add<AcceptInvitationButton>().OnClick();
    ann.game.Run(2);
    CHECK(Manager::Get().loading->IsActive());
    silent.isOver = true;
}
