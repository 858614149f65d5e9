#include "game/cars/NetworkRigidbody.h"
#include "game/cars/cameras/CameraControl.h"
#include "game/cars/cameras/LookAtCameras.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/session/actions/CarActions.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/world/football/BallSpawnPoint.h"
#include "game/world/football/FootballGame.h"
#include "game/world/football/RPCBall.h"
#include "platform/audio/AudioSource.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/Camera.h"
#include "platform/render/Display.h"
#include "platform/render/Sky.h"
#include "platform/ui/WorldText.h"
#include "tests/support/Folders.h"
#include "tests/support/PlayedLevel.h"

#include <map>

TEST_CASE("spectators jump up for a goal and sit down again, at the latest when the next game begins") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("SoccerRizid");
    const Object& fans = *Object::Find("crowd_1");
    const float seat = fans.Position().y;
    for (const bool beginsAnew : {false, true}) {
        NetworkBall::MyBall->object.SetPosition(FootballGameController::Instance->goals.front()->object.Position());
        level.game.Run(20);
        CHECK(fans.Position().y > seat + 0.2f);
        CHECK(Object::Find("Cheers/Fireworks"));
        if (beginsAnew) session.StartGamePlay();
        level.game.Run(beginsAnew ? 1 : 6 * 60);
        CHECK(fans.Position().y == seat);
        CHECK_FALSE(Object::Find("Cheers/Fireworks"));
    }
}

TEST_CASE("a ball that comes down on a goal's net is no goal: it rolls off behind") {
    PlayedLevel level("free");
    level.Begin("SoccerRizid");
    for (const FootballGoal* const goal : FootballGameController::Instance->goals) {
        Object& ball = NetworkBall::MyBall->object;
        const Vector3 place = goal->object.Position();
        for (const float aside : {0.0f, 5.0f}) {
            CAPTURE(place.x);
            CAPTURE(aside);
            ball.SetWorldPose(Pose(place + Vector3(0, 9, aside)));
            ball.Get<RigidBody>()->SetVelocity({});
            level.game.Run(6 * 60);
            CHECK(ball.IsActive());
            CHECK(ball.Position().y < 2);
            CHECK(std::abs(ball.Position().x) > std::abs(place.x) + 3);
        }
    }
}

TEST_CASE("a straight shot from the middle goes in, also at 90 km/h") {
    PlayedLevel level("free");
    NetworkRigidbody& car = *level.Begin("SoccerRizid").rigidPlayer;
    const Object& ball = NetworkBall::MyBall->object;
    for (const float speed : {18.0f, 25.0f}) {
        CAPTURE(speed);
        car.Teleport({15, 0.3f, 0.4f}, Quaternion::Euler({0, -90, 0}));
        car.rigidbody()->SetVelocity({-speed, 0, 0});
        for (int frame = 0; frame < 8 * 60 && ball.IsActive(); ++frame) level.game.Run();
        CHECK_FALSE(ball.IsActive());
        level.game.Run(6 * 60); // until the kick-off
    }
}

TEST_CASE("only a match has a fence round the pitch, and its replay unless the ball once rolled out") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("SoccerRizid");
    const Object& fence = *FootballGameController::Instance->Fence;
    CHECK_FALSE(fence.IsActive());
    session.gameMode = GameSession::MultiplayerMode;
    GameSession::begins.Raise();
    CHECK(fence.IsActive());
    session.IsReplay = true;
    for (const float place : {40.0f, 70.0f}) {
        auto ball = std::make_shared<BallStateAction>();
        ball->Position.x = place;
        session.actions.push_back(std::move(ball));
        GameSession::begins.Raise();
        CHECK(fence.IsActive() == (place < 60));
    }
}

TEST_CASE("in a match the ball comes back from wherever it is shot, also from over the goals") {
    PlayedLevel level("free");
    level.Begin("SoccerRizid");
    FootballGameController::Instance->Fence->SetActive(true);
    Object& ball = NetworkBall::MyBall->object;
    const auto isInPlay = [&ball] {
        const Vector3 place = ball.Position();
        return std::abs(place.x) < 57 && std::abs(place.z) < 37 && place.y < 2;
    };
    const auto comesBack = [&] {
        level.game.Run(5 * 50);
        for (int frame = 0; frame < 5 * 50 && !isInPlay(); ++frame) level.game.Run();
        return isInPlay();
    };
    for (int degrees = 0; degrees < 360; degrees += 15) {
        CAPTURE(degrees);
        ball.SetActive(true); // after a goal
        ball.SetWorldPose(Pose({0, 1.4f, 0}));
        ball.Get<RigidBody>()->SetVelocity(Quaternion::Euler({-15, float(degrees), 0}) * Vector3(0, 0, 45));
        CHECK(comesBack());
    }
    for (const float side : {-58.0f, 58.0f}) {
        CAPTURE(side);
        ball.SetActive(true);
        ball.SetWorldPose(Pose({side, 9, 3}));
        ball.Get<RigidBody>()->SetVelocity({});
        CHECK(comesBack());
    }
}

TEST_CASE("who is alone in the football arena sees the ball on the map, and can switch to a view that follows it") {
    PlayedLevel level("free");
    CameraControl& views = *level.Begin("SoccerRizid").cameraControl;
    level.game.Run(2);
    CHECK(Object::FindAnywhere("Map/Cone")->IsActiveItself());
    views.SwitchToDefaultCam();
    views.Next();
    CHECK(views.m_currCamera == CameraControl::Cone);
    CHECK(views.m_scrSmoothLookAtFromPos->GetTarget() == &NetworkBall::MyBall->object);
}

TEST_CASE("who watches a football match once more sees it as he did when he played: with an eye on the ball") {
    PlayedLevel level("multiplayer");
    const CameraControl& views = *level.Begin("SoccerRizid").cameraControl;
    level.game.Run(60);
    WatchReplay(level.game);
    ReplayPlayer::Seek(ReplayPlayer::Instance().lastTime);
    level.game.Run(2);
    CHECK(views.m_currCamera == CameraControl::Cone);
    CHECK(views.m_scrSmoothLookAtFromPos->GetTarget() == &NetworkBall::MyBall->object);
}

TEST_CASE("who runs a replay back from a goal sees the ball where it was") {
    PlayedLevel level("free");
    level.Begin("SoccerRizid").IsReplay = true;
    ReplayPlayer::Instance().lastTime = 60;
    Object::FindFirst<FootballGoal>()->GotFootballGoalV2(0);
    const Vector3 place(20, 1.2f, 10);
    for (const float before : {0.2f, 0.0f})
        FootballGameController::ShowBallAt(Pose(place - Vector3(before, 0, 0)), 1, true);
    level.game.Run(6 * 60);
    CHECK(NetworkBall::MyBall->object.IsActive());
    CHECK(Distance(NetworkBall::MyBall->object.Position(), place) < 3);
}

TEST_CASE("a ball that is kicked flies in its replay as it flew, and one hears each kick") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("SoccerRizid");
    const auto place = [] { return NetworkBall::MyBall->object.Position(); };
    const auto isHeard = [] { return std::exchange(NetworkBall::MyBall->object.Get<AudioSource>()->volume, 0.0f) > 0; };
    isHeard();
    std::map<float, Vector3> flown; // by the session's clock
    std::vector<float> kicks;
    for (const float speed : {4.0f, 15.0f, 25.0f}) {
        const Quaternion towards = Quaternion::Euler({0, place().z > 0 ? 180.0f : 0.0f, 0});
        session.rigidPlayer->Teleport(place() - Vector3(0, 1, 0) - towards * Vector3(0, 0, 12), towards);
        session.rigidPlayer->rigidbody()->SetVelocity(towards * Vector3(0, 0, speed));
        for (int frame = 0; frame < 200; ++frame) {
            level.game.Run();
            flown[session.CurrentTime] = place();
            if (isHeard()) kicks.push_back(session.CurrentTime);
        }
    }
    REQUIRE(kicks.size() > 3);

    WatchReplay(level.game);
    isHeard();
    ReplayPlayer::Seek(flown.rbegin()->first);
    CHECK_FALSE(isHeard()); // who drags the slider passes over them
    ReplayPlayer::Seek(flown.begin()->first);
    session.speed = 1;
    std::vector<float> heard;
    while (session.CurrentTime < flown.rbegin()->first - 0.1f) {
        level.game.Run();
        if (isHeard()) heard.push_back(session.CurrentTime);
        CAPTURE(session.CurrentTime);
        CHECK(Distance(place(), flown.lower_bound(session.CurrentTime - Time::PhysicsStep / 2)->second) < 0.2f);
    }
    for (const float kick : kicks) {
        CAPTURE(kick);
        CHECK(std::ranges::any_of(heard, [kick](float again) { return std::abs(again - kick) < 0.1f; }));
    }
}

TEST_CASE("one hears each kick also in replays from before games wrote them down") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("SoccerRizid");
    const auto isLoud = [] {
        return std::exchange(NetworkBall::MyBall->object.Get<AudioSource>()->volume, 0.0f) > 0.35f;
    };
    std::vector<float> kicks;
    for (const float away : {8.0f, 8.4f, 8.8f, 9.2f}) { // metres: places are written down ten times a second
        FootballGameController::Instance->KickOff();
        session.rigidPlayer->Teleport({0, 0.3f, -away}, {});
        session.rigidPlayer->rigidbody()->SetVelocity({0, 0, 11});
        isLoud();
        for (int frame = 0; frame < 60 && !isLoud(); ++frame) level.game.Run();
        kicks.push_back(session.CurrentTime);
        level.game.Run(30);
    }

    for (auto action = session.actions.begin(); action != session.actions.end();)
        if (!std::dynamic_pointer_cast<BallHitAction>(*action)) ++action;
        else action = session.actions.erase(std::prev(action), std::next(action)); // with the place that belongs to it
    WatchReplay(level.game);
    for (const float kick : kicks) {
        ReplayPlayer::Seek(kick - 0.5f);
        session.speed = 1;
        isLoud();
        bool isHeard = false;
        while (session.CurrentTime < kick + 0.1f) {
            level.game.Run();
            isHeard |= isLoud();
        }
        CHECK(isHeard);
    }
}

TEST_CASE("a replay cheers a goal once, though the ball rolls on in the net") {
    PlayedLevel level("free");
    level.Begin("SoccerRizid").IsReplay = true;
    const Vector3 net = Object::FindFirst<FootballGoal>()->object.Position();
    FootballGameController::ShowBallAt(Pose(net), 1, true);
    level.game.Run(5);
    const Object& ball = NetworkBall::MyBall->object;
    CHECK_FALSE(ball.IsActive());
    FootballGameController::ShowBallAt(Pose(net + Vector3(0, 0, 0.3f)), 1, true);
    CHECK_FALSE(ball.IsActive());
}

TEST_CASE("the ball on the frozen lake lies in its place again in a new game, and in the replay of the last one") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("SkiVarnoRizid");
    const auto place = [] { return Object::FindFirst<RPCBall>()->object.Position(); };
    const Vector3 first = place();
    const auto kick = [&] {
        session.rigidPlayer->Teleport(first - Vector3(0, 1, 18), {});
        session.rigidPlayer->rigidbody()->SetVelocity({0, 0, 15});
        level.game.Run(150);
        CHECK(Distance(place(), first) > 10);
    };
    kick();
    session.StartGamePlay();
    level.RunToStart();
    CHECK(Distance(place(), first) < 0.5f);
    kick();
    WatchReplay(level.game);
    CHECK(Distance(place(), first) < 0.5f);
}

TEST_CASE("the ball that a player has called leaves with its game, and he can call one in the next") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("ParkingRizid");
    for (int round = 0; round < 2; ++round) {
        RelayGUIInput::instance->CreateBall();
        CHECK(NetworkBall::MyBall);
        session.StartGamePlay();
        level.RunToStart();
        CHECK_FALSE(NetworkBall::MyBall);
    }
}

TEST_CASE("a ball comes when the player calls it, one at a time, and its replay shows it") {
    PlayedLevel level("free");
    const GameSession* session = &level.Begin("ParkingRizid");
    level.game.Run(60);
    CHECK_FALSE(NetworkBall::MyBall);
    RelayGUIInput& relay = *RelayGUIInput::instance;
    const auto isKeyNamed = [] { return Object::FindFirst<BallSpawnPoint>()->sign->IsEnabled(); };
    for (const bool isFilmed : {false, true, false}) {
        CHECK(isKeyNamed() == !isFilmed);
        relay.ToggleDirectorMode();
        level.game.Run(5);
    }
    relay.ToggleDirectorMode();
    level.game.Run(5);
    relay.CreateBall();
    REQUIRE(NetworkBall::MyBall);
    const Ref<NetworkBall> ball = NetworkBall::MyBall;
    relay.CreateBall();
    CHECK(Object::FindAll<NetworkBall>().size() == 1);
    CHECK(session->camLookAt->GetTarget() == &ball->object);
    level.game.Run(150);
    const Vector3 place = ball->object.Position();
    const float then = session->CurrentTime;

    WatchReplay(level.game);
    CHECK_FALSE(isKeyNamed());
    CHECK_FALSE(NetworkBall::MyBall);
    ReplayPlayer::Seek(then - 0.1f);
    level.game.Run(5);
    REQUIRE(NetworkBall::MyBall);
    CHECK(Distance(NetworkBall::MyBall->object.Position(), place) < 2);
    CHECK(GameSession::instance->camLookAt->GetTarget() == &NetworkBall::MyBall->object);
    ReplayPlayer::Seek(0);
    level.game.Run(2);
    CHECK_FALSE(NetworkBall::MyBall);
}

TEST_CASE("a ball between the camera and the car doesn't hide it") {
    TestGame game;
    Content::Open(CONTENT);
    Object::Create("sky").Add<Sky>();
    Camera& camera = Object::Create("eye").Add<Camera>();
    camera.clear = Camera::Clear::Color;
    Object::Spawn("world/BallModel", Pose({0, 0, 6}));
    const auto display = Display::Open({.title = "", .width = 64, .height = 64, .window = false});
    const auto isSeen = [&] {
        game.Run();
        display->DrawWorld();
        const Image picture = display->Screenshot();
        int brightest = 0;
        for (int x = 24; x < 40; ++x) brightest = std::max<int>(brightest, picture.At(x, 32)[1]);
        return brightest > 60;
    };
    CHECK(isSeen());
    camera.subject = Vector3(0, 0, 12);
    CHECK_FALSE(isSeen());
    camera.subject = Vector3(0, 0, 3); // a car that pushes it
    CHECK(isSeen());
}
