/*
 * Sends cars through gates and checks where, how fast and facing which way they come out, live and
 * in replays. Some cases link PortalMirror objects by hand on a plain ground; others play a level,
 * open a gate with GateAbility::TogglePortal and read the pair from PortalSpawner::instance, whose
 * portalEnterScript is empty while no gate stands. Replay cases note times and poses during the
 * drive, then seek to those times and compare. Teleports and set velocities take the place of real
 * driving, and frames have to run before a result is read.
 */
#include "game/world/gates/PortalSpawner.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/cars/cameras/LookAtCameras.h"
#include "game/cars/physics/CarControl.h"
#include "game/session/abilities/GateAbility.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/world/gates/Portals.h"
#include "platform/input/Input.h"
#include "platform/physics/Gravity.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/Camera.h"
#include "tests/support/Block.h"
#include "tests/support/Folders.h"
#include "tests/support/PlayedLevel.h"
#include "tests/support/WideGround.h"

#include <doctest/doctest.h>

TEST_CASE("a car that drives into a gate comes out of the other one, and back again") {
    TestGame game;
    Content::Open(CONTENT);
    MakeWideGround();
    // The first gate is turned by 180 degrees, so that its front faces the car, which starts 30
    // metres before it.
    Object& here = *Object::Spawn("world/Portal", Pose({0, 0, 30}, Quaternion::Euler({0, 180, 0})));
    Object& there = *Object::Spawn("world/Portal", Pose({200, 0, 0}, Quaternion::Euler({0, 90, 0})));
    // Each gate must know the other one; a link in one direction would not bring the car back.
    here.Get<PortalMirror>()->destinationPortal = there.Get<PortalMirror>();
    there.Get<PortalMirror>()->destinationPortal = here.Get<PortalMirror>();
    NetworkRigidbody& car = *Object::Spawn("StreetComet", Pose({0, 0.1f, 0}))->Get<NetworkRigidbody>();
    game.Run(10);

    CarControl& control = *car.object.Get<CarControl>();
    // Starts 8 metres in front of the gate, facing it, at 20 m/s and with the engine on. The
    // engine keeps pushing after the passage, so the speed at the exit is tested under that load.
    const auto driveInto = [&](const Object& gate, const Object& exit) {
        car.Teleport(gate.Position() + gate.Forward() * 8 + Vector3::Up * 0.1f, Quaternion::Look(-gate.Forward()));
        car.rigidbody()->SetVelocity(-gate.Forward() * 20);
        control.motorInput = 1;
        float before = 0;
        for (int frame = 0; frame < 60 && Distance(car.object.Position(), exit.Position()) > 20; ++frame) {
            // The loop ends once the car is near the exit, so before keeps the speed from just
            // ahead of the frame in which it passed.
            before = control.Speed();
            game.Run();
        }
        game.Run(3); // the engine doesn't hurl the car on
        const Vector3 place = exit.ToLocal(car.object.Position());
        CHECK(std::abs(place.x) < 0.5f);
        CHECK((place.z > 4 && place.z < 7));
        const Vector3 velocity = car.rigidbody()->Velocity();
        // A gate halves the speed: a car that enters at 20 comes out at about 10, along the exit's
        // front. Approx allows roughly a tenth.
        CHECK(Dot(velocity, exit.Forward()) == doctest::Approx(before / 2).epsilon(0.1));
        CHECK(Dot(car.object.Forward(), exit.Forward()) > 0.99f);
    };
    driveInto(here, there);
    driveInto(there, here);

    const Vector3 places[] = {{300, 0, 0}, {0, 0, -300}};
    for (const Vector3& place : places) {
        Object& exit = Object::Create("exit");
        exit.SetPosition(place);
        // The places are given to the gate at the far end, but used by cars that enter the near
        // one. Once it has any, they replace the spot in front of it.
        there.Get<PortalMirror>()->spawnPoints.emplace_back(&exit);
    }
    for (const int place : {0, 1, 0}) { // in turn
        car.Teleport(here.Position() + Vector3::Up * 0.1f, {});
        game.Run(5);
        CHECK(Distance(car.object.Position(), places[place]) < 5);
    }

    car.IsMine = false; // another player's: he tells where it is
    car.Teleport(here.Position() + Vector3(0, 0.1f, 0), {});
    game.Run(5);
    CHECK(Distance(car.object.Position(), here.Position()) < 5);
}

TEST_CASE("the view through a gate is drawn in every frame only from near") {
    TestGame game;
    Content::Open(CONTENT);
    Object& gate = *Object::Spawn("world/Portal", Pose({0, 0, 200}));
    // The gate leads to itself, which is enough to give it a view to draw.
    gate.Get<PortalMirror>()->destinationPortal = gate.Get<PortalMirror>();
    Object& eye = Object::Create("eye");
    eye.Add<Camera>();
    const auto countViews = [&](float distance) {
        eye.SetPosition({0, 2, 200 - distance});
        int views = 0;
        for (int frame = 0; frame < 8; ++frame) {
            game.Run();
            // Eight frames are looked at. From 15 metres the camera is on in all of them, from 60
            // in two, so in one frame out of four, and from 150 in none.
            views += gate.Get<PortalMirror>()->camera->IsEnabled();
        }
        return views;
    };
    CHECK(countViews(15) == 8);
    CHECK(countViews(60) == 2);
    CHECK(countViews(150) == 0);
}

TEST_CASE("a replay goes through the city's gates where the driver did") {
    PlayedLevel level("free");
    TestGame& game = level.game;
    GameSession* session = &level.Begin("Emirates");
    const Vector3 town = Object::Find("GateInTown")->Position(), parking = Object::Find("GateAtParking")->Position();
    const auto isNear = [&](const Vector3& gate) { return Distance(session->playerCar->Position(), gate) < 30; };

    session->rigidPlayer->Teleport(town + Vector3(0, 0.1f, 20), Quaternion::Euler({0, 180, 0}));
    game.Run(30);
    // Noted while the car rests before the gate, so that the replay can be sought to a moment
    // ahead of the passage.
    const float before = session->CurrentTime;
    session->rigidPlayer->rigidbody()->SetVelocity({0, 0, -20});
    for (int frame = 0; frame < 200 && !isNear(parking); ++frame) game.Run();
    REQUIRE(isNear(parking));
    game.Run(30);
    WatchReplay(game);
    session->speed = 1;
    ReplayPlayer::Seek(before);
    CHECK(isNear(town));
    // Each frame must show the car within 30 metres of one gate or the other. If the replay
    // blended the poses before and after the passage, some frames would show it halfway.
    for (int frame = 0; frame < 300; ++frame) {
        game.Run();
        CHECK((isNear(town) || isNear(parking))); // never on the way between them
    }
    CHECK(isNear(parking));
}

TEST_CASE("who comes out of a gate has it behind his camera, too") {
    PlayedLevel level("free");
    level.Begin("Emirates");
    // Covers each gate and each of its exits in the city; CAPTURE names the one that fails.
    for (const PortalMirror* const gate : Object::FindAll<PortalMirror>())
        for (const Ref<Object>& exit : gate->spawnPoints) {
            CAPTURE(exit->Path());
            CHECK(Distance(exit->Position(), gate->object.Position()) > 14); // metres
        }
}

TEST_CASE("gates stand in the city only while one drives freely") {
    for (const auto& [logic, areThere] : {std::pair("free", true), {"time", false}}) {
        CAPTURE(areThere);
        PlayedLevel level(logic);
        Scene::Load("Emirates");
        level.game.Run();
        // The gate is looked up before the five frames run and held by a Ref, so that its state
        // can still be read after the level has switched it off.
        const Ref<Object> gate = Object::Find("GateInTown");
        level.game.Run(5);
        CHECK(GameSession::instance->playerCar);
        CHECK(gate->IsActive() == areThere);
    }
}

TEST_CASE("who comes out of his own gate in the city isn't sent on by one of the city's") {
    PlayedLevel level("free");
    const GameSession& session = level.Begin("Emirates");
    level.game.Run(30);
    Object::FindFirst<GateAbility>()->TogglePortal();
    const Vector3 exit = PortalSpawner::instance->portalExitScript->object.Position();
    const Object& entrance = PortalSpawner::instance->portalEnterScript->object;
    // The driver's own entrance is entered along its Forward, so he starts 6 metres behind it. The
    // linked gates in the first case are entered against theirs.
    session.rigidPlayer->Teleport(entrance.Position() - entrance.Forward() * 6 + Vector3::Up * 0.1f,
                                  entrance.Rotation());
    session.rigidPlayer->rigidbody()->SetVelocity(entrance.Forward() * 24);
    // Long enough for the car to pass the gate and roll on from the exit; if one of the city's
    // gates took it further, it would be more than 20 metres away.
    level.game.Run(90);
    CHECK(Distance(session.playerCar->Position(), exit) < 20);
}

TEST_CASE("nor does who opens a gate between the village's houses come out before the village's own") {
    PlayedLevel level("free");
    const GameSession& session = level.Begin("SkiVarnoRizid");
    const Object& car = *session.playerCar;
    // Turned by 30 degrees on the spot, so the gate is sought in another direction than the one in
    // which the car was placed.
    session.rigidPlayer->Teleport(car.Position(), car.Rotation() * Quaternion::Euler({0, 30, 0}));
    level.game.Run(30);
    Object::FindFirst<GateAbility>()->TogglePortal();
    const Vector3 exit = PortalSpawner::instance->portalExitScript->object.Position();
    // Nobody drives here: it is the place chosen for the exit that must keep its distance from the
    // village's own gate.
    CHECK(Distance(exit, Object::FindFirst<Portal>()->object.Position()) > 35);
}

TEST_CASE("a driver opens a gate, goes through it, and a replay shows it at any moment") {
    PlayedLevel level("free");
    TestGame& game = level.game;
    Scene::Load("Emirates");
    // Both lambdas ask the instance at each call, so nothing in this case holds on to a gate that
    // has closed since.
    const auto spawner = [] { return PortalSpawner::instance.Get(); };
    const auto isOpen = [&] { return bool(spawner()->portalEnterScript); };
    game.Run(5);
    GameSession* session = GameSession::instance.Get();
    // Before the start the ability must do nothing, so the case opens its gate after RunToStart.
    Object::FindFirst<GateAbility>()->TogglePortal(); // too early
    CHECK_FALSE(isOpen());
    level.RunToStart();
    game.Run(30);

    Object::FindFirst<GateAbility>()->TogglePortal();
    REQUIRE(isOpen());
    const float opened = session->CurrentTime;
    const Vector3 entrance = spawner()->portalEnterScript->object.Position();
    const Pose exit = spawner()->portalExitScript->object.WorldPose();
    CHECK(session->playerCar->ToLocal(entrance).z > 5);
    CHECK(Distance(entrance, exit.position) > 20);
    // Asking again while a gate stands must leave it open, and so must a pause of 60 frames and
    // the 60 frames after it.
    Object::FindFirst<GateAbility>()->TogglePortal(); // there is one
    session->TogglePause();
    game.Run(60);
    session->TogglePause();
    game.Run(60);
    REQUIRE(isOpen());

    // The direction from the car to the entrance, with length 1. The car is set 10 metres before
    // the gate along it and driven at 20 m/s, so it passes within the 100 frames.
    const Vector3 way = (entrance - session->playerCar->Position()).Normalized();
    session->rigidPlayer->Teleport(entrance - way * 10 + Vector3::Up * 0.1f, Quaternion::Look(way));
    session->rigidPlayer->rigidbody()->SetVelocity(way * 20);
    for (int frame = 0; frame < 100 && isOpen(); ++frame) game.Run();
    // Passing through closes the driver's gate, which is also how the loop above learns of the
    // passage.
    CHECK_FALSE(isOpen());
    CHECK(Distance(session->playerCar->Position(), exit.position) < 3);
    // More than 8 of the 20 m/s must be left along the exit's front, which fits the halving in the
    // first case.
    CHECK(Dot(session->rigidPlayer->rigidbody()->Velocity(), exit.rotation * Vector3::Forward) > 8);
    const float passed = session->CurrentTime;
    game.Run(2);
    const auto areSparks = [] { return Object::Find("PortalPassed") != nullptr; };
    CHECK(areSparks());
    game.Run(30);

    WatchReplay(game);
    // Goes back to 0.2 seconds before the passage. The 20 frames played from there last 0.4
    // seconds and cross it, so the sparks have to appear again.
    ReplayPlayer::Seek(passed - 0.2f);
    CHECK_FALSE(areSparks());
    session->speed = 1;
    game.Run(20);
    CHECK(areSparks());
    session->speed = 0;
    // The times jump forwards and backwards across both the opening and the passage, so the gate
    // has to be rebuilt or removed by the time alone and not by playing up to it.
    const struct {
        float time;
        bool isOpen;
    } moments[] = {{opened + 1, true}, {passed + 0.2f, false}, {passed - 0.2f, true}, {opened - 0.2f, false}};
    for (const auto& moment : moments) {
        CAPTURE(moment.time);
        ReplayPlayer::Seek(moment.time);
        game.Run(2);
        CHECK(isOpen() == moment.isOpen);
        if (!isOpen()) continue;
        CHECK(Distance(spawner()->portalEnterScript->object.Position(), entrance) < 1);
        CHECK(Distance(spawner()->portalExitScript->object.Position(), exit.position) < 1);
        // Hands in the release of the Delete key while the replay shows a gate. BeginFrame then
        // clears the event, so that it doesn't reach the next moment.
        const InputEvent closing{.kind = InputEvent::Kind::KeyUp, .key = Key::Delete};
        Input::Handle(closing);
        game.Run();
        Input::BeginFrame();
        CHECK(isOpen()); // only the driver could close it
    }
}

TEST_CASE("along a barrier a gate opens where the driver sees it, and always leads away") {
    PlayedLevel level("free");
    const GameSession& session = level.Begin();
    const PortalSpawner& spawner = *PortalSpawner::instance;
    // The last member tells whether the entrance has to be more than 8 metres ahead in the car's
    // own axes. Without that room it may stand elsewhere, but the limits on its distance hold all
    // the same.
    const struct {
        Vector3 place;
        float heading;
        bool hasRoomAhead;
    } cases[] = {{{-74.8f, 0.4f, 7.8f}, -167, true},
                 {{129.6f, -0.4f, 11.8f}, 11, true},
                 {{-3, 0.4f, -50}, 147, false},
                 {{-41.7f, 0.4f, -40.5f}, 133, true}}; // his nose touches a wall
    for (const auto& [place, heading, hasRoomAhead] : cases) {
        CAPTURE(place.x);
        session.rigidPlayer->Teleport(place, Quaternion::Euler({0, heading, 0}));
        level.game.Run(30);
        Object::FindFirst<GateAbility>()->TogglePortal();
        REQUIRE(spawner.portalEnterScript);
        const Vector3 entrance = spawner.portalEnterScript->object.Position();
        const Vector3 way = session.playerCar->ToLocal(entrance);
        CHECK((way.z > 8) == hasRoomAhead);
        CHECK(way.Length() < 45);
        CHECK(way.Length() > 8); // else he would be through before he sees it
        CHECK(Distance(entrance, spawner.portalExitScript->object.Position()) > 30);
        // Removes the gate and runs two frames, so the next place starts without one; with a gate
        // still open, the ability would not place another.
        PortalSpawner::instance->DeletePortal();
        level.game.Run(2);
    }
}

TEST_CASE("in a replay gates stand where they stood, whichever way the driver looked, and turn to him") {
    PlayedLevel level("free");
    GameSession* session = &level.Begin();
    struct Gate {
        float time;
        Pose entrance, exit;
    };
    // Despite its name this opens nothing: it reads the time and the two poses of the gate that
    // stands now. It serves both the live drive and the replay, and fails if there is no gate.
    const auto open = [&session] {
        const PortalSpawner& spawner = *PortalSpawner::instance;
        REQUIRE(spawner.portalEnterScript);
        return Gate{session->CurrentTime, spawner.portalEnterScript->object.WorldPose(),
                    spawner.portalExitScript->object.WorldPose()};
    };
    std::vector<Gate> gates;
    // 24 headings from the same place, from 0 to 345 degrees, each with a gate of its own.
    for (int heading = 0; heading < 360; heading += 15) {
        const Vector3 place(-60, 0.4f, 7.8f);
        session->rigidPlayer->Teleport(place, Quaternion::Euler({0, float(heading), 0}));
        level.game.Run(15);
        Object::FindFirst<GateAbility>()->TogglePortal();
        // The car moves 6 metres aside after the gate has opened, so the entrance has to turn to
        // him. The poses are noted 25 frames later, and the replay must show that turned gate.
        session->rigidPlayer->Teleport(place + session->playerCar->Right() * 6, session->playerCar->Rotation());
        level.game.Run(25);
        gates.push_back(open());
        level.game.Run(10);
        PortalSpawner::instance->DeletePortal();
        level.game.Run(2);
    }
    WatchReplay(level.game);
    for (const Gate& gate : gates) {
        CAPTURE(gate.time);
        ReplayPlayer::Seek(gate.time);
        // Two frames after a jump the gate must already stand and face as it did; it may not need
        // time to turn.
        level.game.Run(2);
        const Gate shown = open();
        CHECK(Distance(shown.entrance.position, gate.entrance.position) < 0.1f);
        // A product above 0.999 allows an angle of about 2.5 degrees.
        CHECK(Dot(shown.entrance.rotation * Vector3::Forward, gate.entrance.rotation * Vector3::Forward) > 0.999f);
        CHECK(Distance(shown.exit.position, gate.exit.position) < 0.1f);
    }
}

TEST_CASE("who drives into the airport's ring opens a gate") {
    PlayedLevel level("free");
    const GameSession& session = level.Begin("AirportRizid");
    const PortalSpawner& spawner = *PortalSpawner::instance;
    level.game.Run(30);
    CHECK_FALSE(spawner.portalEnterScript);
    // The spawner's own object marks the ring, so setting the car down there is enough. The
    // ability isn't used in this case.
    session.rigidPlayer->Teleport(spawner.object.Position() + Vector3::Up * 0.1f, {});
    level.game.Run(5);
    CHECK(spawner.portalEnterScript);
}

TEST_CASE("in a trial the gate leads to the cone, and a new game has none") {
    PlayedLevel level("time");
    TestGame& game = level.game;
    GameSession& session = level.Begin("SandDuneDrift");
    Object::FindFirst<GateAbility>()->TogglePortal();
    game.Run(10);
    REQUIRE(PortalSpawner::instance->portalExitScript);
    // The way from the exit to the cone, worked out anew at each call, as both of them move during
    // this case.
    const auto wayToCone = [&] {
        return session.nextCone->Position() - PortalSpawner::instance->portalExitScript->object.Position();
    };
    CHECK(wayToCone().Length() < 24);
    // The cone moves by about 11 metres while the gate is open, and the exit has to come along,
    // keep within 24 metres and face it.
    session.SpawnCone(session.nextCone->Position() + Vector3(8, 0, 8), Vector3::Up);
    game.Run(2);
    CHECK(wayToCone().Length() < 24);
    // While a gate is open the camera points to its entrance. Once it is deleted, the camera must
    // go back to the cone, as is checked further down.
    CHECK(session.camLookAt->GetTarget() == &PortalSpawner::instance->portalEnterScript->object);
    CHECK(Dot(wayToCone().Normalized(), PortalSpawner::instance->portalExitScript->object.Forward()) > 0.9f);

    Object& entrance = PortalSpawner::instance->portalEnterScript->object;
    entrance.SetRotation(entrance.Rotation() * Quaternion::Euler({-25, 0, 0})); // on a slope
    const Object& exit = PortalSpawner::instance->portalExitScript->object;
    // The bank stands on the line between exit and cone, 10 metres before the cone. An exit beyond
    // it has less than that to go, hence the limit of 9; with the bank gone the exit must move
    // back to more than 15.
    const Vector3 edge = session.nextCone->Position() - wayToCone().Normalized() * 10; // of where one can drive
    Object& bank = MakeBlock(edge, {30, 2, 1}, "Ignore Collision Sparks");
    bank.SetRotation(exit.Rotation());
    game.Run(3);
    CHECK(wayToCone().Length() < 9);
    bank.Destroy();
    game.Run(3);
    CHECK(wayToCone().Length() > 15);
    // The exit's visible part is hidden with the car 2 metres beside it and shown again with the
    // car 40 metres away.
    for (const float away : {2.0f, 40.0f}) { // beside the car it would hide it
        session.rigidPlayer->Teleport(exit.Position() + exit.Right() * away + Vector3::Up * 0.1f, {});
        game.Run(2);
        CHECK(exit.FindChild("Gate")->IsActive() == (away == 40));
    }

    PortalSpawner::instance->DeletePortal();
    CHECK(session.camLookAt->GetTarget() == session.nextCone);
    game.Run(2);
    // Only two frames have passed since the last gate was deleted, so the ability has to refuse.
    Object::FindFirst<GateAbility>()->TogglePortal(); // too early
    CHECK_FALSE(PortalSpawner::instance->portalEnterScript);

    session.StartGamePlay();
    game.Run(5);
    // Waits for the start for at most 3000 frames, a minute of play. The new game must have no
    // gate and must allow one soon after its start, whatever was refused before.
    for (int frame = 0; frame < 3000 && !session.gameStarted; ++frame) game.Run();
    game.Run(30);
    CHECK_FALSE(PortalSpawner::instance->portalEnterScript);
    Object::FindFirst<GateAbility>()->TogglePortal();
    CHECK(PortalSpawner::instance->portalEnterScript);
}

TEST_CASE("the gate leads to the cone also where that is on the other side of the drum") {
    PlayedLevel level("time");
    GameSession& session = level.Begin("StarDrum");
    Object::FindFirst<GateAbility>()->TogglePortal();
    // The four places lie on a circle of radius 150 around {0, 150, 0}: the bottom, one side, the
    // top and the other side. UpAt gives each cone its own upward direction, and the gate, opened
    // once, has to follow all round.
    for (const Vector3& place : {Vector3(0, 0, 0), {150, 150, 0}, {0, 300, 0}, {-150, 150, 0}}) {
        CAPTURE(place.x);
        CAPTURE(place.y);
        session.SpawnCone(place, Gravity::UpAt(place));
        level.game.Run(3);
        REQUIRE(PortalSpawner::instance->portalExitScript);
        CHECK(Distance(PortalSpawner::instance->portalExitScript->object.Position(), place) < 24);
    }
}

TEST_CASE("no gate leads behind the edge of where one can drive") {
    TestGame game;
    Content::Open(CONTENT);
    MakeWideGround();
    const auto placeAhead = [](float z) {
        // Looks for a place 70 metres ahead of a point 3 metres up. The result is empty if there
        // is none, which is why it is required before its point is read.
        return PortalSpawner::GetValidPointFrom({0, 3, z}, Vector3::Forward, 70, false);
    };
    game.Run();
    REQUIRE(placeAhead(0));
    // Approx with 0.02 allows about 1.4 metres around the 70.
    CHECK(placeAhead(0)->point.z == doctest::Approx(70).epsilon(0.02));
    MakeBlock({0, 0, 40}, {100, 30, 1}, "Ignore Collision Sparks");
    game.Run();
    // The wall at z 40 must make the search fail, not stop short of the wall. From 39 the start is
    // half a metre before its face, and that must fail as well.
    CHECK_FALSE(placeAhead(0));
    CHECK_FALSE(placeAhead(39)); // right before it
}

TEST_CASE("a single gate sends cars to the level's places in turn") {
    TestGame game;
    Content::Open(CONTENT);
    MakeWideGround();
    PortalManager& manager = Object::Create("places").Add<PortalManager>();
    const Object& gate = *Object::Spawn("world/SendingGate", Pose({0, 0, 30}, Quaternion::Euler({0, 180, 0})));
    NetworkRigidbody& car = *Object::Spawn("StreetComet", Pose({0, 0.1f, 0}))->Get<NetworkRigidbody>();
    car.IsPlayer = true;
    // Drives the car at the gate from 8 metres in front and tells where it is half a second later.
    // At 20 m/s it reaches the gate well within the 25 frames.
    const auto whereFrom = [&] {
        car.Teleport(gate.Position() + gate.Forward() * 8 + Vector3::Up * 0.1f, Quaternion::Look(-gate.Forward()));
        car.rigidbody()->SetVelocity(-gate.Forward() * 20);
        game.Run(25);
        return car.object.Position();
    };
    CHECK(Distance(whereFrom(), gate.Position()) < 15); // it leads nowhere

    const Vector3 places[] = {{200, 0.1f, 0}, {-200, 0.1f, 0}, {0, 0.1f, 200}};
    for (const Vector3& place : places) {
        Object& object = Object::Create("place");
        object.SetPosition(place);
        manager.spawnPoints.emplace_back(&object);
    }
    // After the third place the turn begins again with the first. The places were added after the
    // first attempt, so the gate has to look at the manager's list when a car comes, not just once
    // at the beginning.
    for (const int place : {0, 1, 2, 0}) {
        CAPTURE(place);
        CHECK(Distance(whereFrom(), places[place]) < 15);
    }
    const Object& sparks = *gate.FindChild("Approach/Sparks");
    CHECK(sparks.IsActive());
    // Raised by hand, this event must put the sparks out at once, as no frame runs before the
    // check.
    Playing::begins.Raise();
    CHECK_FALSE(sparks.IsActive());
}
