#include "game/backend/gamedata/GameData.h"
#include "game/garage/CarButton.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/economy/AdManager.h"
#include "game/garage/economy/Film.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Files.h"
#include "platform/scene/Scene.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestGame.h"

namespace {

/// A player in the garage, where one film wins the Wind Racer.
struct Cinema {
    Cinema() {
        Content::Open(CONTENT);
        NetworkChecker& servers = Object::Create("servers").Add<NetworkChecker>();
        servers.object.SetActive(false); // it only knows what they said
        servers.object.KeepAcrossScenes();
        servers.productConfigurations = {{.id = "windracer", .maxAdCount = 1}};
        Scene::Load("MainmenuGarage");
        game.Run(5);
    }
    void RunUntil(const std::function<bool()>& condition) {
        for (int i = 0; i < 2000 && !condition(); ++i) game.Run();
        REQUIRE(condition());
    }
    void Watch(bool toTheEnd) {
        RunUntil([] { return Object::FindFirst<Film>(); });
        if (!toTheEnd) GuiManager::OnEscape();
        RunUntil([] { return Scene::Name() == "MainmenuGarage" && InstantiateCars::Selected(); });
        game.Run(5);
    }

    const TestFolder data;
    TestGame game{{.fixedFrame = Time::PhysicsStep}};
};

} // namespace

TEST_CASE("all films can be shown") {
    TestGame game;
    Content::Open(CONTENT);
    const std::vector<std::string> films = Content::NamesOf(Content::Kind::Film);
    CHECK(films.size() > 1);
    for (const std::string& name : films) {
        const GameSessionData film =
            GameSessionData::Read(*Files::Read(Content::Find(Content::Kind::Film, name), 1'000'000));
        CHECK(ReplayPlayer::CanPlay(film));
        CHECK(film.GetPeriod() > 13);
    }
}

TEST_CASE("who watches a film to its end gets what it is for") {
    Cinema cinema;
    const auto isLocked = [] { return InstantiateCars::Find("windracer")->IsLocked(); };
    const int before = Consumables::Nos.Left();
    auto& wayToIt = Object::Create("see").Add<BuyCarButton>();
    wayToIt.Car = "windracer";
    cinema.game.Run();
    wayToIt.OnClick();
    cinema.game.Run(2);
    CHECK(InstantiateCars::Selected()->Get<CarInformations>()->carID == "windracer");
    CHECK(Object::Find("MainScreen/Win")->IsActiveItself());

    AdManager::ShowAdPlaylist("windracer");
    cinema.Watch(false);
    CHECK(isLocked());
    AdManager::ShowAdPlaylist("windracer");
    cinema.Watch(true);
    CHECK_FALSE(isLocked());
    CHECK(GameData::Current().ad_video_watched_cars["windracer"] == 1);
    CHECK(Consumables::Nos.Left() == before);
    AdManager::ShowNosRewardAd();
    cinema.Watch(true);
    CHECK(Consumables::Nos.Left() == before + 1);
}

TEST_CASE("who is called away from a film goes his way") {
    Cinema cinema;
    AdManager::ShowAdPlaylist("windracer");
    cinema.RunUntil([] { return Object::FindFirst<Film>(); });
    Scene::Load("MainmenuSoccer");
    cinema.game.Run(20);
    CHECK(Scene::Name() == "MainmenuSoccer");
    CHECK(InstantiateCars::Find("windracer")->IsLocked());
}
