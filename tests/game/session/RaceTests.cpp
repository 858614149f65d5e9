/*
 * Drives whole cars, tracks and races through simulated time and checks what the race, its replay,
 * the fines, the speed cameras and the computer drivers make of it. Most tests start a level,
 * advance it with Run, and read the results from RacingSystem::instance and GameSession::instance,
 * which are fetched once the track is loaded. Fifty steps are one second, so a bound such as 50 *
 * 60 means a minute of game time. Two tests about collisions and turned cars build a bare world
 * instead, with just a ground and the cars they need. Cars are put into a situation by teleporting
 * them or setting their velocity, and the game must run on before the outcome can be read.
 */
#include "game/cars/NetworkRigidbody.h"
#include "game/cars/ai/OpponentDriver.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/physics/CarTelemetry.h"
#include "game/core/audio/Radio.h"
#include "game/session/Tricks.h"
#include "game/session/actions/ActionLog.h"
#include "game/session/actions/CarActions.h"
#include "game/session/actions/SessionActions.h"
#include "game/session/hud/GameSummary.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/world/race/RacingSystem.h"
#include "game/world/race/SpeedCamera.h"
#include "platform/base/Random.h"
#include "platform/input/Input.h"
#include "platform/physics/Collider.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/Camera.h"
#include "tests/support/PlayedLevel.h"
#include "tests/support/SomeReplays.h"
#include "tests/support/WideGround.h"

TEST_CASE("a race counts laps and places, ends for whoever comes home, and starts again on the grid") {
    PlayedLevel level("race");
    TestGame& game = level.game;
    // Seeding comes before the scene loads, so that numbers drawn while it starts also repeat from
    // run to run.
    Random::Seed(3);
    GameManager::choice.gameDifficulty = "Hard";
    Scene::Load("track1");
    game.Run(3);
    RacingSystem& race = *RacingSystem::instance;
    GameSession& session = *GameSession::instance;
    // One lap is enough to finish, which keeps the race within the 150 seconds that the loop below
    // allows.
    race.requiredLapNumber = 1;
    // The player's car gets the same driver component as the opponents and follows the race's own
    // line, so he can come home without anybody steering.
    session.playerCar->Add<AI4OrvikVehiclePhysics>().AI.SetRacingLine(race.line.Get(), session.playerCar->Position());
    for (int step = 0; step < 50 * 60 && !session.gameStarted; ++step) game.Run();
    REQUIRE(session.gameStarted);
    REQUIRE(race.GetRanking().size() == 6);
    // Places count from 1, so 6 of 6 is the last one: the player starts behind all five opponents.
    CHECK(race.order == 6);
    CHECK_FALSE(race.startLights->IsActive());
    // The lap number is -1 on the grid and 0 during the first lap; it becomes 1 only when that lap
    // is complete.
    CHECK(race.lapNumber <= 0);
    CHECK_FALSE(race.isInWrongWay);

    // 100 steps are 2 seconds of driving, hence the 0:02 below. The second toggle matters as well,
    // because the race has to go on afterwards.
    game.Run(100);
    session.TogglePause();
    CHECK(Object::FindFirst<GameSummary>()->driven->text == "0:02"); // without the countdown
    session.TogglePause();

    session.object.Get<RelayGUIInput>()->enableControls = false;
    // A fine given by hand early in the race. The replay needs it later: at 20 seconds it must
    // show exactly this one, while the total at the end may be higher.
    RacingSystem::Fine(race.TooFast);
    float widest = 0; // slide of an opponent, in degrees
    for (int step = 0; step < 50 * 150 && !session.isGameOver; ++step) {
        game.Run();
        // The absolute value counts slides to either side, and the maximum keeps the widest of the
        // whole race.
        widest = std::max(widest, std::abs(session.cars.back()->object.Get<CarControl>()->SlipAngle()));
    }
    CHECK(session.isGameOver);
    CHECK(widest > 12); // they throw their cars into bends
    CHECK(race.lapNumber == 1);
    // The ranking runs from the last car to the first, so place and index are opposed: place 6 is
    // at index 0, and place 1 at index 5, the back.
    CHECK(race.GetRanking()[std::size_t(6 - race.order)].name == session.playerName);
    CHECK(session.totalTime > 60);
    CHECK(race.confetti->IsActive() == (race.order <= 3));
    // The leader stands at the back and is behind nobody. The gaps therefore shrink from the front
    // of the list to its end.
    CHECK(race.GetRanking().back().behind == 0);
    CHECK(std::ranges::is_sorted(race.GetRanking(), std::greater(), &RacingSystem::Standing::behind));

    // These are copies, not references, because starting again and replaying overwrite the values
    // in the race.
    const int place = race.order;
    const auto ranking = race.GetRanking();
    const auto fines = race.fines;
    CHECK(fines[race.TooFast] >= 1);
    // Collects the six texts of the summary as they are now, looking the summary up at each call,
    // so that the replay's result can be compared with the one of the race itself.
    const auto summary = [] {
        const GameSummary& shown = *Object::FindFirst<GameSummary>();
        return std::array{shown.result->text,   shown.driven->text,   shown.wrongWays->text,
                          shown.offRoads->text, shown.speeding->text, shown.score->text};
    };
    const auto told = summary();
    const float seconds = race.RaceTime();
    GameSessionData replay;
    // The recording has to be taken before StartGamePlay below puts the session back to its
    // beginning.
    replay.FillFrom(session);
    // Going backwards and stopping at the first match changes only the player's last recorded
    // state. It is moved a thousandth of a lap past the start of the line, and the states of other
    // cars are skipped.
    for (const auto& state : GetActions<CarStateAction>(replay.actions, session.CurrentTime) | std::views::reverse) {
        if (state->CarId != session.rigidPlayer->sessionId) continue;
        state->Position = race.line->GetNode(0.001f).position; // seen less often, he may seem to come home a bit early
        break;
    }

    session.StartGamePlay();
    game.Run(5);
    CHECK_FALSE(session.isGameOver);
    CHECK_FALSE(race.confetti->IsActive());
    CHECK(race.GetRanking().size() == 6);
    CHECK(race.order == 6);
    CHECK(Distance(session.playerCar->Position(), race.PlayersPlace().position) < 2);

    // Its replay shows the same race, however one gets there.
    const float end = replay.actions.back()->TimeStart;
    // The replay goes through its written form and back, so the comparisons below also cover
    // saving and loading.
    ReplayPlayer::Instance().ShowFullReplay(GameSessionData::Read(replay.Write()));
    game.Run(100);
    REQUIRE(session.IsReplay);
    CHECK(race.startLights->IsActive()); // they also sweep away the confetti
    CHECK(race.order == 6);
    // Jumps from the first seconds straight to the end. Laps, fines and places gained in between
    // must still be counted as if they had been watched.
    ReplayPlayer::Seek(end);
    game.Run(2);
    CHECK(race.order == place);
    CHECK(race.fines == fines);
    CHECK(summary() == told);
    // Compared without tolerance: the replay has to arrive at the very same time, not one that is
    // close to it.
    CHECK(race.RaceTime() == seconds);
    for (std::size_t i = 0; i < ranking.size(); ++i) CHECK(race.GetRanking()[i].name == ranking[i].name);
    CHECK(race.confetti->IsActive() == (place <= 3));
    session.speed = 0; // it rests, and the player drags its slider
    game.Run(2);
    // Seeking backwards must take things back: the lap falls from 1 to 0, and of the fines only
    // the one given by hand near the start remains.
    ReplayPlayer::Seek(20);
    game.Run(2);
    CHECK_FALSE(race.startLights->IsActive());
    CHECK_FALSE(race.confetti->IsActive());
    CHECK(race.lapNumber == 0);
    CHECK(race.trackPercentage < 0.5f);
    CHECK(race.fines[race.TooFast] == 1);
    // Goes to the end once more, so that the following jump to second 1 has a finished race to
    // undo.
    ReplayPlayer::Seek(end);
    game.Run(2);
    ReplayPlayer::Seek(1); // once more from the start
    game.Run(2);
    CHECK(race.lapNumber == -1);
    // A value-initialized copy of the type has zero for every kind of fine.
    CHECK(race.fines == decltype(fines){});
    // This flag is static and outlives the level, so it would otherwise still be set for the tests
    // that follow.
    GameManager::IsFullReplay = false;
}

TEST_CASE("who has raced and watches how he once roamed the course sees no confetti there, and hears no race") {
    PlayedLevel level("race");
    level.Begin("track1");
    const RacingSystem& race = *RacingSystem::instance;
    const AudioSource& music = *RadioChanger::instance->object.Get<AudioSource>();
    // Switched on by hand, which stands for a race that has just ended well and saves driving one.
    race.confetti->SetActive(true);
    GameSessionData replay = SomeReplays::Long(1, 0.2f);
    // The replay is given the track that is already open, so that its course is the one where the
    // confetti lies.
    GetFirstAction<SessionInitializeAction>(replay.actions)->Scene = "track1";
    ReplayPlayer::Instance().ShowFullReplay(std::move(replay));
    level.game.Run(5);
    CHECK_FALSE(race.confetti->IsActive());
    CHECK(music.clip != Audio::Find(race.racingAudio));
}

TEST_CASE("who begins a race again from the grass has no fine yet") {
    PlayedLevel level("race");
    GameSession& session = level.Begin("track1");
    const RacingSystem& race = *RacingSystem::instance;
    const RacingLineNode road = race.line->GetNode(0.2f);
    // 14 metres to the side of the line is grass here. The car is set a metre higher and drops
    // onto it.
    session.rigidPlayer->Teleport(road.Beside(14) + Vector3::Up, road.rotation);
    level.game.Run(50);
    // Makes sure that there is a fine to forget; without it the last check would prove nothing.
    CHECK(race.fines[race.OutOfRoad] == 1);
    session.StartGamePlay();
    level.RunToStart();
    CHECK(race.fines == decltype(race.fines){});
}

TEST_CASE("who drives along the edge of the grass leaves the road once") {
    PlayedLevel level("race");
    const GameSession& session = level.Begin("track1");
    const RacingSystem& race = *RacingSystem::instance;
    const RacingLineNode road = race.line->GetNode(0.2f);
    // Puts the car beside the line at the given distance and lets it stay there for a while: 14 is
    // on the grass, 0 on the road.
    const auto drive = [&](float aside, int steps) {
        session.rigidPlayer->Teleport(road.Beside(aside) + Vector3::Up * 0.2f, road.rotation);
        level.game.Run(steps);
    };
    // Each round has 40 steps on the grass and 20 on the road. Those 0.4 seconds are too short to
    // count as a return, so all four rounds make a single fine.
    for (int bump = 0; bump < 4; ++bump) {
        drive(14, 40);
        drive(0, 20);
        CHECK(race.fines[race.OutOfRoad] == 1);
    }
    // With the 20 steps before, the car has now been on the road for 1.4 seconds. That ends the
    // excursion, and the next one is fined anew.
    drive(0, 50);
    CHECK_FALSE(race.isOutOfRoad);
    drive(14, 40);
    CHECK(race.fines[race.OutOfRoad] == 2);
}

TEST_CASE("who passes the others on the road is told so once, also when somebody comes up beside him") {
    PlayedLevel level("race");
    const GameSession& session = level.Begin("track1");
    const RacingSystem& race = *RacingSystem::instance;
    // Teleports before every step, so that neither gravity nor the car's own motion takes it away
    // from the place.
    const auto stand = [&](const Pose& place, int steps) {
        for (int step = 0; step < steps; ++step) {
            session.rigidPlayer->Teleport(place.position, place.rotation);
            level.game.Run();
        }
    };
    const RacingLineNode road = race.line->GetNode(0.05f);
    const Pose ahead(road.position + Vector3::Up * 0.2f, road.rotation);
    // A reference to the live value: it shows each new message at once, and setting it to 0 below
    // clears the one on display.
    float& told = Tricks::instance->eventTime;
    stand(race.PlayersPlace(), 50);
    // He gains all places while off the road. The order changes to 1, but he must not be praised
    // for it.
    stand({road.Beside(14) + Vector3::Up * 0.2f, road.rotation}, 50); // over the grass
    CHECK(race.order == 1);
    CHECK(told <= 0);
    stand(ahead, 1);
    // Now he is on the road, and the message may take up to 80 steps to come. The loop stops as
    // soon as it does.
    for (int step = 0; step < 80 && told <= 0; ++step) level.game.Run();
    CHECK(race.order == 1);
    CHECK(told > 1);
    // Clears the message, then drops him to the last place for one step and puts him ahead again.
    // Such a brief change of places must not bring a second message.
    told = 0;
    stand(race.PlayersPlace(), 1);
    CHECK(race.order == 6);
    stand(ahead, 5);
    CHECK(told <= 0);
}

TEST_CASE("who misses a bend and slides along the wall outside the course has made no short cut") {
    PlayedLevel level("race");
    level.Begin("track1");
    const RacingLine& line = *RacingSystem::instance->line;
    // No simulation here: the progress is fed with places directly, a thousandth of a lap apart,
    // for one whole round.
    LineProgress car;
    for (int i = 0; i <= 1000; ++i) {
        const RacingLineNode road = line.GetNode(float(i) / 1000);
        // The line need not run in the middle of the road. With borders 6 m to the right and 4 m
        // to the left, the middle is 1 m to the right of it, and the car, 1 m inside the wall, is
        // 22 m from the line.
        const float middle = (road.rightBorderDistance - road.leftBorderDistance) / 2, wall = 22; // metres
        const Vector3 place = road.Beside(middle + wall - 1);
        // Begin has to come before the first Follow, as it sets where on the line the car starts.
        if (i == 0) car.Begin(line, place);
        car.Follow(line, place);
    }
    CHECK(car.leftOut == 0);
}

TEST_CASE("a speed camera fines and photographs who passes too fast, once, and the race has its own music") {
    PlayedLevel level("race");
    TestGame& game = level.game;
    Scene::Load("track1");
    game.Run(3);
    const GameSession& session = *GameSession::instance;
    RacingSystem& race = *RacingSystem::instance;
    const AudioSource& music = *RadioChanger::instance->object.Get<AudioSource>();
    for (int step = 0; step < 50 * 60 && !session.isWayFree; ++step) game.Run();
    game.Run(2);
    CHECK(music.clip == Audio::Find(race.racingAudio));

    // Sends the car past the named camera at a given speed and tells whether it was fined on the
    // way.
    const auto pass = [&](float speed, const char* name = "SpeedCamera") { // km/h, in the middle of the road
        const SpeedCamera& camera = *Object::Find(name)->Get<SpeedCamera>();
        LineProgress place;
        place.Begin(*race.line, camera.object.Position());
        // Starts 12 metres before the camera. Progress is a share of the lap, so metres are
        // divided by the length: on a line of 4000 m they would be 0.003.
        const RacingLineNode before = race.line->GetNode(place.trackPercentage - 12 / race.line->Length());
        session.carControl->MoveTo({before.position + Vector3::Up * 0.6f, before.rotation});
        // km/h become m/s: 120 is about 33, which takes the car some 27 metres in the 40 steps
        // below, well past the camera.
        session.rigidPlayer->object.Get<RigidBody>()->SetVelocity(before.rotation * Vector3(0, 0, speed / 3.6f));
        bool isPhotographed = false;
        for (int step = 0; step < 40; ++step) {
            game.Run();
            // True only within 0.05 seconds of a fine, so a fine from an earlier pass isn't
            // mistaken for a new one. Once seen, it stays noted.
            isPhotographed |= Time::Now() < camera.fined + 0.05;
        }
        CHECK_FALSE(camera.camera->object.IsActive());
        return isPhotographed;
    };
    CHECK_FALSE(pass(120));
    CHECK(race.fines[race.TooFast] == 0);
    CHECK(pass(190));
    CHECK(race.fines[race.TooFast] == 1);
    // 120 was allowed at the first camera but is too fast at this one: each has its own limit.
    CHECK(pass(120, "SlowSpeedCamera"));
    CHECK(race.fines[race.TooFast] == 2);
    CHECK(Object::Find("Photo")->IsActive());
    // The key press is only handed in here; the step after it lets the game react before the text
    // is read.
    Input::Handle({.kind = InputEvent::Kind::KeyDown, .key = Key::F3});
    game.Run();
    CHECK(Object::FindFirst<CarTelemetry>()->text->text.ends_with("Your Speed Fines is : 2\n"));
    GameSession::instance->ShowGameOver();
    CHECK_FALSE(pass(190)); // he rolls on while he reads his result

    // After these two clicks the radio is expected to be silent, and starting again must not turn
    // the music back on.
    RadioChanger::instance->OnClick();
    RadioChanger::instance->OnClick(); // who wants silence has it in the next race, too
    GameSession::instance->StartGamePlay();
    for (int step = 0; step < 50 * 60 && !session.isWayFree; ++step) game.Run();
    CHECK_FALSE(music.IsPlaying());
}

TEST_CASE("cars that bump into each other neither fly nor stick together") {
    // The first car starts at the origin. From behind, for example, it closes 12 metres at 28 - 10
    // = 18 m/s and hits after about 0.7 seconds, well within the 3 seconds that are watched.
    struct {
        std::string how;
        Pose other;              // of the car that is hit; the first one drives along z
        float speed, otherSpeed; // m/s
    } const cases[] = {
        {"from behind", {{0.4f, 0.5f, 12}}, 28, 10},
        {"into its side", {{-4, 0.5f, 14}, Quaternion::Euler({0, 90, 0})}, 20, 8},
        {"head on", {{0.5f, 0.5f, 30}, Quaternion::Euler({0, 180, 0})}, 15, 15},
        {"side by side", {{2.6f, 0.5f, 0}, Quaternion::Euler({0, -8, 0})}, 25, 25},
    };
    for (const auto& [how, place, speed, otherSpeed] : cases) {
        CAPTURE(how);
        TestGame game;
        Content::Open(CONTENT);
        Object& ground = Object::Create("Ground");
        ground.Add<BoxCollider>().size = {400, 1, 400};
        // The box is 1 metre high and centred half a metre down, so its top lies at height 0.
        ground.SetPosition({0, -0.5f, 0});
        Object* const cars[] = {Object::Spawn("StreetComet", Pose({0, 0.5f, 0})), Object::Spawn("GrandEmir", place)};
        const float speeds[] = {speed, otherSpeed};
        game.Run(2);
        for (int i = 0; i < 2; ++i) cars[i]->Get<RigidBody>()->SetVelocity(cars[i]->Forward() * speeds[i]);
        float highest = 0;
        bool touched = false;
        for (int step = 0; step < 150; ++step) {
            game.Run();
            // The distance is between the cars' centres, so 5.2 metres is about where two cars in
            // a row meet.
            touched |= Distance(cars[0]->Position(), cars[1]->Position()) < 5.2f;
            highest = std::max({highest, cars[0]->Position().y, cars[1]->Position().y});
        }
        CHECK(touched);
        CHECK(highest < 1);
        // The height of the up vector is the cosine of the tilt: 0.9 allows about 26 degrees.
        CHECK(cars[0]->Up().y > 0.9f);
        CHECK(cars[1]->Up().y > 0.9f);
        // Each drives away from the other.
        const Vector3 apart = cars[1]->Position() - cars[0]->Position();
        for (const float side : {-1.0f, 1.0f}) {
            // The comparison serves as an index: -1 picks the first car and 1 the second.
            const Object& car = *cars[side > 0];
            car.Get<CarControl>()->motorInput = 1;
            // A car that faces away from the other drives ahead, any other one backs off. After a
            // hit from behind, the second car faces along the gap and gets 1, while the first one
            // faces the other and gets -1.
            car.Get<CarControl>()->gearInput = Dot(car.Forward(), apart) * side > 0 ? 1 : -1;
        }
        const float before = apart.Length();
        game.Run(100);
        // Cars that are caught in each other could not gain these 2 metres in 2 seconds.
        CHECK(Distance(cars[0]->Position(), cars[1]->Position()) > before + 2);
    }
}

TEST_CASE("an opponent whom others turned round finds back to the course") {
    for (const float heading : {180.0f, 170.0f, -120.0f, 90.0f}) { // degrees away from the line
        CAPTURE(heading);
        TestGame game;
        Content::Open(CONTENT);
        MakeWideGround();
        RacingLine& line = Object::Create("Line").Add<RacingLine>();
        // 80 nodes, 4.5 degrees apart, make a full circle with a radius of 150 metres.
        for (int i = 0; i < 80; ++i) {
            const float angle = float(i) * 4.5f * DegreesToRadians;
            line.nodes.emplace_back().position = {std::cos(angle) * 150, 0, std::sin(angle) * 150};
        }
        // The nodes were written directly, so the line has to take them over before GetNode is
        // asked for a place on it.
        line.ApplyChanges();
        const RacingLineNode start = line.GetNode(0.3f);
        Object& car = *Object::Spawn("AICars/Hard/Layla", {start.position + Vector3::Up * 0.1f,
                                                           start.rotation * Quaternion::Euler({0, heading, 0})});
        AI4OrvikVehiclePhysics& driver = *car.Get<AI4OrvikVehiclePhysics>();
        driver.AI.SetRacingLine(&line, car.Position());
        // The car settles on the ground first; only then is the driver allowed to act.
        game.Run(20);
        driver.applyInput = true;
        game.Run(50 * 10);
        const RacingLineNode now = line.GetNode(driver.AI.progress.trackPercentage);
        // A dot product above 0.8 means less than about 37 degrees away from the direction of the
        // line.
        CHECK(Dot(car.Forward(), now.rotation * Vector3::Forward) > 0.8f);
        CHECK(Distance(car.Position(), now.position) < 10);
        // He began at 0.3 of the lap, so more than that shows that he drove on the right way round
        // and not backwards.
        CHECK(driver.AI.progress.Total() > 0.3f);
    }
}

TEST_CASE("an opponent who slid into the gravel beside a bend drives out of it by himself") {
    PlayedLevel level("race");
    level.Begin("track1");
    const RacingSystem& race = *RacingSystem::instance;
    const RacingLineNode bend = race.line->GetNode(0.145f);
    const Vector3 gravel = bend.Beside(17);
    NetworkRigidbody& car = *FollowCone::allInstances[0]->object.Get<NetworkRigidbody>();
    car.Teleport(gravel + Vector3::Up, bend.rotation);
    level.game.Run(20);
    // After 0.4 seconds he must still be in the gravel. Otherwise the check at the end could pass
    // without his having driven out.
    CHECK(Distance(car.object.Position(), gravel) < 4);
    level.game.Run(50 * 6);
    const RacingLineNode road = race.line->GetNode(race.line->NearestTo(car.object.Position()));
    // The product with the right-hand direction is his distance to the right of the line. Only the
    // right border counts, since he was put out on that side.
    CHECK(Dot(car.object.Position() - road.position, road.rotation * Vector3::Right) < road.rightBorderDistance);
}

TEST_CASE("an opponent who flew far off the road turns back to it and isn't just put there") {
    PlayedLevel level("race");
    level.Begin("track1");
    const RacingSystem& race = *RacingSystem::instance;
    const RacingLineNode bend = race.line->GetNode(0.743f);
    NetworkRigidbody& car = *FollowCone::allInstances[0]->object.Get<NetworkRigidbody>();
    car.Teleport(bend.Beside(-18) + Vector3::Up * 0.5f, bend.rotation);
    // He moves at 20 m/s along the road and still drifts 2 m/s further away from it.
    car.object.Get<RigidBody>()->SetVelocity(bend.rotation * Vector3(-2, 0, 20));
    float nearest = 18, longest = 0; // metres from the line, and in one step
    for (int step = 0; step < 50 * 8; ++step) {
        const Vector3 before = car.object.Position();
        level.game.Run();
        // One step is 0.02 seconds, so a metre in it would mean 50 m/s. Being put back on the road
        // from 18 metres away would show up here as one long step.
        longest = std::max(longest, Distance(before, car.object.Position()));
        nearest = std::min(nearest, Distance(race.line->GetNode(race.line->NearestTo(before)).position, before));
    }
    CHECK(longest < 1);
    CHECK(nearest < 3);
}

TEST_CASE("an opponent who was backing away from something drives ahead when the race begins again") {
    PlayedLevel level("race");
    GameSession& session = level.Begin("track1");
    CarControl& car = *FollowCone::allInstances[0]->object.Get<CarControl>();
    // Held in place, he takes himself for stuck and changes into reverse, for which he gets up to
    // 2 seconds.
    for (int step = 0; step < 100 && car.gearInput > 0; ++step) {
        car.rigidbody()->SetVelocity({}); // something holds it
        level.game.Run();
    }
    REQUIRE(car.gearInput < 0);
    session.StartGamePlay();
    level.RunToStart();
    level.game.Run(10);
    // Neither the reverse gear nor the reason for it may survive the new start.
    CHECK(car.gearInput > 0);
}

TEST_CASE("an opponent who has lost the others hurries after them, though the player is no farther") {
    PlayedLevel level("race");
    Random::Seed(1);
    level.Begin("track1");
    // Nobody drives the player's car in this test, so it can't be the player whom he hurries
    // after.
    const Object& late = FollowCone::allInstances[0]->object;
    for (int step = 0; step < 50 * 15; ++step) {
        late.Get<CarControl>()->rigidbody()->SetVelocity({}); // something holds it
        level.game.Run();
    }
    // An effort above 1 is more than the usual one; the seed keeps the value repeatable.
    CHECK(late.Get<AI4OrvikVehiclePhysics>()->AI.effort > 1.05f);
}

TEST_CASE("opponents who have come home wait at the sides of the road, one behind the other") {
    PlayedLevel level("race");
    Random::Seed(1);
    const GameSession& session = level.Begin("track1");
    RacingSystem& race = *RacingSystem::instance;
    race.requiredLapNumber = 1;
    for (int step = 0; step < 50 * 150 && !race.AreOthersHome(); ++step) level.game.Run();
    REQUIRE(race.AreOthersHome());
    // Coming home isn't yet standing still: they get 10 more seconds to pull over and stop.
    level.game.Run(50 * 10);
    for (const Ref<NetworkRigidbody>& car : session.cars) {
        // The list also holds the player's car, which has not finished and needn't wait at the
        // side.
        if (car == session.rigidPlayer) continue;
        const RacingLineNode road = race.line->GetNode(race.line->NearestTo(car->object.Position()));
        // The absolute value accepts either side of the road, as long as the car is more than 3.5
        // metres from the line.
        CHECK(std::abs(Dot(car->object.Position() - road.position, road.rotation * Vector3::Right)) > 3.5f);
        CHECK(car->object.Get<CarControl>()->Speed() < 0.5f);
    }
}
