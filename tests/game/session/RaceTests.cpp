#include "game/cars/ai/ConeDriver.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/world/race/RacingSystem.h"
#include "platform/base/Random.h"
#include "platform/scene/Scene.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestGame.h"

TEST_CASE("a race counts laps and places, ends for whoever comes home, and starts again on the grid") {
    TestFolder folder;
    TestGame game;
    Random::Seed(3);
    Content::Open(CONTENT);
    GameManager::Instance();
    GameManager::SetGameLogicType("race");
    GameManager::choice.gameDifficulty = "Hard";
    Scene::Load("track1");
    game.Run(3);
    RacingSystem& race = *RacingSystem::instance;
    GameSession& session = *GameSession::instance;
    race.requiredLapNumber = 1;
    session.playerCar->Add<AI4OrvikVehiclePhysics>().AI.SetRacingLine(race.line.Get(), session.playerCar->Position());
    for (int step = 0; step < 50 * 60 && !session.gameStarted; ++step) game.Run();
    REQUIRE(session.gameStarted);
    REQUIRE(race.GetRanking().size() == 6);
    CHECK(race.order == 6);
    CHECK(race.lapNumber <= 0);
    CHECK_FALSE(race.isInWrongWay);

    session.object.Get<RelayGUIInput>()->enableControls = false;
    for (int step = 0; step < 50 * 150 && !session.isGameOver; ++step) game.Run();
    CHECK(session.isGameOver);
    CHECK(race.lapNumber == 1);
    CHECK(race.GetRanking()[std::size_t(6 - race.order)].name == session.playerName);
    CHECK(session.totalTime > 60);

    const int place = race.order;
    const auto ranking = race.GetRanking();
    GameSessionData replay;
    replay.FillFrom(session);

    session.StartGamePlay();
    game.Run(5);
    CHECK_FALSE(session.isGameOver);
    CHECK(race.GetRanking().size() == 6);
    CHECK(race.order == 6);
    CHECK(Distance(session.playerCar->Position(), race.PlayersPlace().position) < 2);

    // Its replay shows the same race, however one gets there.
    const float end = replay.actions.back()->TimeStart;
    ReplayPlayer::Instance().ShowFullReplay(GameSessionData::Read(replay.Write()));
    game.Run(100);
    REQUIRE(session.IsReplay);
    CHECK(race.order == 6);
    ReplayPlayer::Seek(end);
    game.Run(2);
    CHECK(race.order == place);
    for (std::size_t i = 0; i < ranking.size(); ++i) CHECK(race.GetRanking()[i].name == ranking[i].name);
    ReplayPlayer::Seek(20);
    game.Run(2);
    CHECK(race.lapNumber == 0);
    GameManager::IsFullReplay = false;
}
