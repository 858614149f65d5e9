/*
 * Checks how drives along the drift paths are scored, left, finished, unlocked and replayed. The
 * first cases feed poses and times straight to a PathRun; most later ones load a level through
 * Begin or PlayedLevel, move the car by a PathPlayer, a teleport or a set velocity, and read the
 * outcome from PathDrift::instance. Frames are counted as 50 to the second, so 50 * 30 means half
 * a minute. The game's choice and its replay flag are static and outlive a case, which is why some
 * cases set them back.
 */
#include "game/cars/NetworkRigidbody.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/core/text/Translations.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/session/Tricks.h"
#include "game/session/hud/TimedObject.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/ui/widgets/Panels.h"
#include "game/world/paths/FlameTrails.h"
#include "game/world/paths/PathDrift.h"
#include "platform/audio/AudioSource.h"
#include "platform/base/Random.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/DrawList.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIPlate.h"
#include "tests/support/PathPlayer.h"
#include "tests/support/PlayedLevel.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestGame.h"

TEST_CASE("a path gives points for sliding along it") {
    const TestGame game;
    Content::Open(CONTENT);
    const DriftPath& path = DriftPaths::All().front();
    const std::vector<DriftPath::Line> lines = path.Lines();
    // The bands show that the place on the line and the angle of the slide each bring about half:
    // a car on the line that doesn't slide gets 48 to 66 points, and one that slides rightly but
    // near the edge gets 50 to 56.
    const struct {
        std::string how;
        float slide, aside; // share of what the path asks for; metres
        int least, most;    // points
    } cases[] = {
        {"as it should be", 1, 0, 99, 101},
        {"a little beside the line", 1, path.exact, 98, 101},
        {"straight on", 0, 0, 48, 66},
        {"sliding the wrong way", -1, 0, 48, 55},
        {"at the edge", 1, path.width - 0.3f, 50, 56},
    };
    for (const auto& [how, slide, aside, least, most] : cases) {
        CAPTURE(how);
        PathRun run;
        for (std::size_t i = 0; i < lines.size(); ++i) {
            // The car sits at the middle of each line, shifted in the line's own axes. Its turn is
            // the line's slide times the case's share, so a slide of 30 degrees becomes 30, 0 or
            // -30.
            const Quaternion along = Quaternion::Look(lines[i].to - lines[i].from);
            const Pose car(Lerp(lines[i].from, lines[i].to, 0.5f) + along * Vector3(aside, 0, 0),
                           along * Quaternion::AngleAxis(lines[i].slide * slide, Vector3::Up));
            // Spreads the steps evenly over the path's own duration: the first falls at 0 and the
            // last exactly at its end.
            run.Follow(path, lines, car, path.duration * float(i) / float(lines.size() - 1));
        }
        CHECK(run.state == PathRun::Finished);
        CHECK(run.Points(path, lines) >= least);
        CHECK(run.Points(path, lines) <= most);
    }
}

TEST_CASE("who leaves a path begins anew") {
    const TestGame game;
    Content::Open(CONTENT);
    const DriftPath& path = DriftPaths::All().front();
    const std::vector<DriftPath::Line> lines = path.Lines();
    // ahead keeps the length of the first line, so ahead * 0.3f stays within that line and -ahead
    // lies one line before the start. aside has length 1, so that it can be scaled in metres.
    const Vector3 ahead = lines[0].to - lines[0].from, aside = Cross(Vector3::Up, ahead).Normalized();
    PathRun run;
    const auto put = [&](const Vector3& place, float now) {
        run.Follow(path, lines, {place, Quaternion::Look(ahead)}, now);
        return run.state;
    };
    CHECK(put(lines[0].from - ahead, 0) == PathRun::Waiting);
    CHECK(put(lines[0].from + ahead * 0.3f, 1) == PathRun::Driving);
    // Rolling back behind the start right after it leads to Waiting, not to Left, and the next
    // crossing begins the drive again.
    CHECK(put(lines[0].from - ahead, 2) == PathRun::Waiting);
    CHECK(put(lines[0].from + ahead * 0.3f, 3) == PathRun::Driving);
    // Coming out three lines further on after a second still counts as driving, unlike the far
    // jump below.
    CHECK(put(lines[3].from, 4) == PathRun::Driving);
    CHECK(run.driven.size() > 2);
    CHECK(put(lines[3].from + aside * (path.width + 0.1f), 5) == PathRun::Left);
    // Left holds for a while even if the car is back on the line: half a second later it is still
    // Left, two seconds later it is Waiting and the driven part is forgotten.
    CHECK(put(lines[3].from, 5.5f) == PathRun::Left);
    CHECK(put(lines[3].from, 7) == PathRun::Waiting);
    CHECK(run.driven.empty());

    CHECK(put(lines[1].from, 8) == PathRun::Driving);
    // Both places lie on the path, but 59 lines in 0.02 s is a jump. It must end the run without
    // adding the lines between to what was driven.
    CHECK(put(lines[60].from, 8.02f) == PathRun::Left); // a gate doesn't drive the way for him
    CHECK(run.driven.size() < 3);
}

TEST_CASE("who drives straight on where a path bends leaves it") {
    const TestGame game;
    Content::Open(CONTENT);
    for (const DriftPath& path : DriftPaths::All()) {
        CAPTURE(path.name);
        const std::vector<DriftPath::Line> lines = path.Lines();
        const Vector3 ahead = (lines[0].to - lines[0].from).Normalized();
        PathRun run;
        float metres = 0;
        // One metre for each twentieth of a second is 20 m/s. The state is tested before metres
        // grows, so the poses go from 1 to 99 metres, and each path has to be left within them.
        while (run.state != PathRun::Left && ++metres < 100)
            run.Follow(path, lines, {lines[0].from + ahead * metres, Quaternion::Look(ahead)}, metres / 20);
        CHECK(run.state == PathRun::Left);
    }
}

// Starts a level in path mode. The difficulty selects the path, whose track names the scene, so a
// path's own name can be passed as well. The seed makes chance repeat from run to run. The mode,
// the difficulty and the car are set before Scene::Load, so that the level can find them when it
// starts; callers use the instances of GameSession and PathDrift right after the three frames.
static void Begin(TestGame& game, const char* difficulty) {
    Content::Open(CONTENT);
    Random::Seed(1);
    GameManager::Instance();
    GameManager::SetGameLogicType("path");
    GameManager::choice.gameDifficulty = difficulty;
    PlayerPrefsWrapper::SetString("car_body_model", "StreetComet");
    Scene::Load(DriftPaths::GetDataOf(difficulty)->track);
    game.Run(3);
}

TEST_CASE("who is too fast for a path reads what helps, not who has only missed it") {
    const TestFolder folder;
    TestGame game;
    Begin(game, "Easy");
    GameSession& session = *GameSession::instance;
    const PathRun& run = PathDrift::instance->Run();
    const auto isTold = [] {
        const Object& hint = *Object::Find("Advice")->FindChild("Hint");
        return hint.Get<HUDAnimController>()->IsVisible() &&
               hint.GetInChildren<UILabel>()->text == Translations::Get("Tip path");
    };
    // Both speeds share one game. The loop at the end of a round waits until Left is over, so the
    // second round sets out from the start again.
    for (const float speed : {8.0f, 24.0f}) { // m/s
        CAPTURE(speed);
        const Pose start = PathDrift::instance->Start();
        for (int step = 0; step < 50 * 30 && run.state != PathRun::Left; ++step) { // straight on
            // The velocity is set anew in each frame once the way is free, so neither engine nor
            // friction changes the speed and the car goes straight on until the path bends away
            // from it.
            if (session.isWayFree) session.rigidPlayer->rigidbody()->SetVelocity(start.rotation * Vector3(0, 0, speed));
            game.Run();
        }
        REQUIRE(run.state == PathRun::Left);
        game.Run(10);
        // The 20 only parts the two speeds tried here: 8 must give no tip, and 24 must give it.
        CHECK(isTold() == (speed > 20));
        while (run.state == PathRun::Left) game.Run();
    }
}

TEST_CASE("the last path is for experts") {
    for (const bool isExpert : {false, true}) {
        CAPTURE(isExpert);
        const TestFolder folder;
        TestGame game;
        Begin(game, "Hard");
        PathPlayer& player = GameSession::instance->playerCar->Add<PathPlayer>();
        player.isExpert = isExpert;
        if (isExpert) player.bendSpeed = 17.5f;
        // A driver who fails goes on trying until the game is over or 60 seconds have passed, so
        // the check below has to ask for both the end and the goal.
        for (int step = 0; step < 50 * 60 && !GameSession::instance->isGameOver; ++step) game.Run();
        const bool hasDrivenIt = GameSession::instance->isGameOver && PathDrift::instance->HasReachedGoal();
        CHECK(hasDrivenIt == isExpert);
    }
}

TEST_CASE("who only drives along a path doesn't open the next one") {
    for (const char* difficulty : {"Easy", "Medium"}) {
        CAPTURE(difficulty);
        const TestFolder folder;
        TestGame game;
        Begin(game, difficulty);
        // The newcomer further down gets enough points at 15.5. At 13 the drive does come to its
        // end, but its points stay short of the goal.
        GameSession::instance->playerCar->Add<PathPlayer>().bendSpeed = 13;
        for (int step = 0; step < 50 * 60 && !GameSession::instance->isGameOver; ++step) game.Run();
        CHECK(GameSession::instance->isGameOver);
        CHECK_FALSE(PathDrift::instance->HasReachedGoal());
    }
}

TEST_CASE("who passes beside the start of a path stands before it again a moment later") {
    const TestFolder folder;
    TestGame game;
    Begin(game, "Easy");
    GameSession& session = *GameSession::instance;
    const PathDrift& drift = *PathDrift::instance;
    for (int step = 0; step < 50 * 60 && !session.gameStarted; ++step) game.Run();
    const Pose start = drift.Start();
    // The place is given in the axes of the start: x to its side and z along the path. {12, 0, -5}
    // is thus 12 beside and 5 before it, and {12, 0, 12} is past it without having crossed it.
    const auto put = [&](const Vector3& place) {
        session.rigidPlayer->Teleport(start.position + start.rotation * place, start.rotation);
        game.Run(5);
        return drift.Run().state;
    };
    CHECK(put({12, 0, -5}) == PathRun::Waiting); // he takes a run-up
    CHECK(put({12, 0, 12}) == PathRun::Left);
    // Two seconds are longer than Left lasts, so by then the car must have been put back and be
    // waiting.
    game.Run(50 * 2);
    CHECK(drift.Run().state == PathRun::Waiting);
    CHECK(Distance(session.playerCar->Position(), start.position) < 2);
}

TEST_CASE("a replay shows a path being left as often as it was") {
    const TestFolder folder;
    TestGame game;
    Begin(game, "Easy");
    GameSession& session = *GameSession::instance;
    session.playerCar->Add<PathPlayer>().bendSpeed = 40; // too fast for any bend
    // Counts the changes into Left, not the frames spent in it, as the state lasts for many
    // frames. isOver is asked before each frame and gets the count so far.
    const auto countLeaving = [&](const auto& isOver) {
        int count = 0;
        for (int step = 0; step < 50 * 100 && !isOver(count); ++step) {
            const PathRun::State before = PathDrift::instance->Run().state;
            game.Run();
            count += before != PathRun::Left && PathDrift::instance->Run().state == PathRun::Left;
        }
        return count;
    };
    CHECK(countLeaving([](int count) { return count == 3; }) == 3);
    // This is the time at which the path was left for the third time, because the counting stopped
    // in that very frame.
    const float end = session.CurrentTime;
    WatchReplay(game);
    session.speed = 1;
    // Stopping 0.2 seconds before the end leaves out the third leaving, so a faithful replay shows
    // two.
    CHECK(countLeaving([&](int) { return session.CurrentTime >= end - 0.2f; }) == 2);
}

TEST_CASE("a path's fire is silent in a pause, and a replay may begin while it burns") {
    const TestFolder folder;
    TestGame game;
    Begin(game, "Easy");
    GameSession& session = *GameSession::instance;
    session.playerCar->Add<PathPlayer>().isExpert = true;
    const auto burns = [] { return !PlayerPathMeshFlame::Instance->Flames().empty(); };
    for (int step = 0; step < 50 * 60 && !burns(); ++step) game.Run();
    REQUIRE(burns());
    const AudioSource& fire = *PathDrift::instance->object.Get<AudioSource>();
    session.TogglePause();
    game.Run(2);
    // The pause silences the fire by its pitch. After it the pitch is 1 again and the source must
    // still be playing.
    CHECK(fire.pitch == 0);
    session.TogglePause();
    game.Run(2);
    CHECK(fire.pitch == 1);
    CHECK(fire.IsPlaying());
    // No check follows: it is enough that a replay can start while flames are alight.
    WatchReplay(game);
}

TEST_CASE("a newcomer drives the first path, which opens the next, and a replay shows it") {
    const TestFolder folder;
    TestGame game;
    Begin(game, "Easy");
    const DriftPath &first = *DriftPaths::GetDataOf("Easy"), &second = *DriftPaths::GetDataOf("Medium");
    CHECK(PathProgress::IsOpen(first));
    CHECK_FALSE(PathProgress::IsOpen(second));

    GameSession& session = *GameSession::instance;
    const PathDrift& drift = *PathDrift::instance;
    session.playerCar->Add<PathPlayer>().bendSpeed = 15.5f; // fast enough to slide
    // The first drive counts as a try, and each return from Left to Waiting adds one.
    int tries = 1;
    for (int step = 0; step < 50 * 100 && !session.isGameOver; ++step) {
        const PathRun::State before = drift.Run().state;
        game.Run();
        // Only the frame in which Left turns into Waiting gets past this line. The car has just
        // been put back, so that is when its place and height are checked.
        if (before != PathRun::Left || drift.Run().state != PathRun::Waiting) continue;
        ++tries;
        CHECK(Distance(session.playerCar->Position(), drift.Start().position) < 2);
        CHECK(session.playerCar->Position().y < 0.1f); // on its wheels
    }
    REQUIRE(session.isGameOver);
    game.Run(60); // until the result has its buttons
    CHECK(UICamera::Selected() == Object::FindAnywhere("NextPath"));
    CHECK(Object::FindAnywhere("Buttons/Restart")->GetInChildren<UIPlate>()->look == "waiting"); // one button shines
    CHECK(tries <= 5);
    const int points = drift.Points();
    CHECK(points >= first.goal);
    CHECK(PathProgress::Best(first) == points);
    CHECK(PathProgress::IsOpen(second));
    CHECK(&PathProgress::Newest() == &second);
    // One path reached opens one more: the path after the second stays shut until the second has
    // been driven well enough, too.
    CHECK_FALSE(PathProgress::IsOpen(*PathProgress::After(second)));

    // The record is filled before the click on NextPath, because the same session then goes on
    // with the second path. end is the start time of the last recorded action.
    GameSessionData replay;
    replay.FillFrom(session);
    const float end = replay.actions.back()->TimeStart;
    Object::FindAnywhere("NextPath")->Send("OnClick");
    game.Run(5);
    CHECK_FALSE(session.isGameOver);
    CHECK(&drift.Path() == &second);
    CHECK(drift.Run().state == PathRun::Waiting);
    CHECK(Distance(session.playerCar->Position(), drift.Start().position) < 2);

    // Writing the record and reading it back makes the replay run from the stored form, so
    // whatever that form loses would show in the checks below.
    ReplayPlayer::Instance().ShowFullReplay(GameSessionData::Read(replay.Write()));
    game.Run(100);
    REQUIRE(GameSession::instance->IsReplay);
    CHECK_FALSE(Object::FindAnywhere("PathHint")->IsActiveItself()); // the countdown stands there
    GameSession::instance->speed = 0;                                // it rests, and the player drags its slider
    game.Run(2);
    // The jump goes from the countdown right to the end, with the speed at 0. The path, the state
    // and the points must be right although none of the drive between has been played.
    ReplayPlayer::Seek(end);
    game.Run(2);
    CHECK(&PathDrift::instance->Path() == &first);
    CHECK(PathDrift::instance->Run().state == PathRun::Finished);
    CHECK(PathDrift::instance->Points() == points);
    ReplayPlayer::Seek(2);
    session.speed = 1; // once more, from the start to the end
    // This plays one second longer than the record: with an end at 40 s it is 2050 frames, or 41
    // s, for the 38 s that remain after the seek to 2.
    game.Run(int(end * 50) + 50);
    CHECK(session.isGameOver);
    CHECK(PathDrift::instance->Points() == points);
    CHECK(PathDrift::instance->GetRanking().size() == 2);
    CHECK(PathDrift::instance->GetRanking().front().score > 30);
    // The flag is static, so without this the next case would start with it still set.
    GameManager::IsFullReplay = false;
}

TEST_CASE("an opponent slides along each path ahead of the player, and stays at its end") {
    Content::Open(CONTENT);
    // The loop runs over its own copy of the paths, as Begin opens the content anew in each round
    // and path has to stay valid meanwhile.
    for (const DriftPath& path : std::vector(DriftPaths::All())) {
        CAPTURE(path.name);
        const TestFolder folder;
        TestGame game;
        Begin(game, path.name.c_str());
        const PathDrift& drift = *PathDrift::instance;
        REQUIRE(FollowCone::allInstances.size() == 1);
        const Object& car = FollowCone::allInstances[0]->object;
        int sideways = 0;
        for (int step = 0; step < 50 * 45; ++step) { // the player only watches
            game.Run();
            const CarControl& control = *car.Get<CarControl>();
            // Counts the frames in which she is both fast and at an angle to her way. More than
            // 150 of them, three seconds in all, must come together.
            sideways += control.Speed() > 8 && std::abs(control.SlipAngle()) > 12;
        }
        CHECK(sideways > 50 * 3);
        const auto ranking = drift.GetRanking();
        CHECK(ranking.front().car == 0);
        // The opponent is the last entry of the ranking. The cases below read her score through
        // back(), so they depend on this order.
        CHECK(ranking.back().name == "Layla");
        CHECK(std::abs(ranking.back().score - path.goal) <= 6);
        CHECK(car.Get<CarControl>()->Speed() < 0.1f);
        const Vector3 end = path.marks.back(), way = (end - path.marks[path.marks.size() - 2]).Normalized();
        CHECK(Distance(car.Position(), end) < 25);
        // The cross product with a vector of length 1 gives the distance from the line through the
        // path's end: on level ground, 20 further along and 4 to the side gives 4.
        CHECK(Cross(car.Position() - end, way).Length() > 3.5f); // who comes behind her rolls past

        // Who leaves the path begins anew with her.
        const DriftPath::Line& line = drift.Lines()[4];
        NetworkRigidbody& player = *GameSession::instance->rigidPlayer;
        player.Teleport(drift.Lines()[0].from, drift.Start().rotation);
        game.Run(5);
        // Two metres beyond the width beside the fifth line is off the path. First the car had to
        // stand on the first line, so that there was a run to leave.
        player.Teleport(line.from + drift.Start().rotation * Vector3(path.width + 2, 0, 0), drift.Start().rotation);
        game.Run(5);
        CHECK(drift.Run().state == PathRun::Left);
        CHECK(Distance(car.Position(), drift.RivalsStart().position) < 1);
        game.Run(50 * 4);
        CHECK(drift.GetRanking().back().score > 0);

        // A new game must list the opponent before the way is free, and list her once, not a
        // second time.
        GameSession::instance->StartGamePlay();
        game.Run(5);
        REQUIRE_FALSE(GameSession::instance->isWayFree);
        CHECK(drift.GetRanking().size() == 2);
    }
}

TEST_CASE("an opponent who is pushed off the path keeps the points that she had, also in the replay") {
    const TestFolder folder;
    TestGame game;
    Begin(game, "Easy");
    const PathDrift& drift = *PathDrift::instance;
    const auto score = [&] { return drift.GetRanking().back().score; };
    NetworkRigidbody& car = *FollowCone::allInstances[0]->object.Get<NetworkRigidbody>();
    // Waits until she has enough points for a loss to show, but at most 30 seconds.
    for (int step = 0; step < 50 * 30 && score() < 25; ++step) game.Run();
    const int before = score();
    REQUIRE(before >= 25);
    const Pose place = car.object.WorldPose();
    // The push goes sideways in the car's own axes, by the path's width and 3 metres more, so it
    // ends off the path wherever she was on it.
    car.Teleport(place.position + place.rotation * Vector3(drift.Path().width + 3, 0, 0), place.rotation);
    game.Run(50 * 10);
    CHECK(std::abs(score() - before) <= 3);
    const float end = GameSession::instance->CurrentTime;
    WatchReplay(game);
    GameSession::instance->speed = 1;
    // Stops one second before the end of the record, so that the score is read while the replay
    // still runs.
    for (int step = 0; step < 50 * 60 && GameSession::instance->CurrentTime < end - 1; ++step) game.Run();
    CHECK(std::abs(score() - before) <= 3);
}

TEST_CASE("an opponent gets as many points in a replay that is watched from its start") {
    const TestFolder folder;
    TestGame game;
    Begin(game, "Easy");
    game.Run(50 * 25);
    const int score = PathDrift::instance->GetRanking().back().score;
    GameSessionData replay;
    replay.FillFrom(*GameSession::instance);
    ReplayPlayer::Instance().ShowFullReplay(GameSessionData::Read(replay.Write()));
    // As many frames as in the live drive, so both scores are taken at about the same moment of
    // the race.
    game.Run(50 * 25);
    REQUIRE(GameSession::instance->IsReplay);
    CHECK(PathDrift::instance->GetRanking().back().name == "Layla");
    CHECK(std::abs(PathDrift::instance->GetRanking().back().score - score) <= 3);
    GameManager::IsFullReplay = false;
}

TEST_CASE("free flames burn down where they were lit") {
    TestGame game;
    Content::Open(CONTENT);
    auto& trails = Object::Create("trails").Add<PlayerPathMeshFlame>();
    trails.life = 1;
    const auto quads = [&] {
        DrawList list;
        trails.AddTo(list);
        // Six corners make one quad, as it is drawn as two triangles. With nothing alight the list
        // has no loose part at all, so that is asked first.
        return list.loose.empty() ? 0 : int(list.loose[0].corners.size()) / 6;
    };
    game.Run();
    trails.FireItUp(0, {0, 0, 0});
    CHECK(quads() == 0); // a flame is a line
    game.Run(25);
    trails.FireItUp(0, {0, 0, 1});
    trails.FireItUp(0, {0, 0, 2});
    trails.FireItUp(1, {9, 0, 0});
    CHECK(quads() == 4); // two walls for each part of the line
    // By now the first flame is 1.1 s old and gone, while the others are 0.6 s old. Trail 0 keeps
    // two points, so one part with two walls; trail 1 has a single point and draws nothing, but
    // still counts among the Flames.
    game.Run(30);
    CHECK(trails.Flames().size() == 2);
    CHECK(quads() == 2);
    game.Run(25);
    CHECK(trails.Flames().empty());
}

TEST_CASE("who drives freely finds the first path, and may drive it as often as he likes") {
    PlayedLevel level("free");
    GameManager::choice.gameDifficulty = "Hard"; // of the match that he has just left
    PlayerPrefsWrapper::SetString("car_body_model", "StreetComet");
    GameSession& session = level.Begin();
    const PathDrift& drift = *PathDrift::instance;
    const DriftPath &first = *DriftPaths::GetDataOf("Easy"), &second = *DriftPaths::GetDataOf("Medium");
    // Current() gives nothing in free driving, although instance exists and is used throughout
    // this case.
    CHECK_FALSE(PathDrift::Current());
    session.playerCar->Add<PathPlayer>();
    const auto goToStart = [&] { session.rigidPlayer->Teleport(drift.Start().position, drift.Start().rotation); };
    for (const bool isAgain : {false, true}) {
        CAPTURE(isAgain);
        goToStart();
        for (int step = 0; step < 50 * 100 && drift.Run().state != PathRun::Finished; ++step) {
            level.game.Run();
            // Free driving doesn't put the car back at the start, so the test does it for each new
            // try.
            if (drift.Run().state == PathRun::Left) goToStart();
        }
        REQUIRE(drift.Run().state == PathRun::Finished);
        CHECK_FALSE(session.isGameOver);
        CHECK(Tricks::instance->styleGui->label->text == std::to_string(drift.Points()));
        CHECK(PathProgress::Best(first) >= drift.Points());
        // The points may or may not reach the goal here. What must hold is that the second path is
        // open exactly if the best result reaches it.
        CHECK(PathProgress::IsOpen(second) == (PathProgress::Best(first) >= first.goal));
        level.game.Run(50 * 10);
        // The path has to be ready again ten seconds after a finish, or the second round couldn't
        // drive it.
        CHECK(drift.Run().state == PathRun::Waiting);
    }
    session.rigidPlayer->Teleport(drift.Lines()[0].from, drift.Start().rotation);
    level.game.Run(5);
    CHECK(drift.Run().state == PathRun::Driving);
    session.rigidPlayer->Teleport(drift.Lines()[0].from + drift.Start().rotation * Vector3(12, 1, 0), {});
    level.game.Run(5);
    // Taken after a few frames off the path, so that the check at the end can tell whether the car
    // was later moved to the start.
    const Vector3 aside = session.playerCar->Position();
    level.game.Run(50 * 2);
    CHECK(drift.Run().state == PathRun::Waiting);
    CHECK(Distance(session.playerCar->Position(), aside) < 12); // nobody puts him back
}

TEST_CASE("who drives about with friends finds the path as well") {
    PlayedLevel level("multiplayer");
    GameManager::choice.roomType = "Free";
    const GameSession& session = level.Begin();
    // The choice is static and needed only while the level begins; clearing it at once keeps it
    // out of the cases that follow.
    GameManager::choice.roomType.clear();
    const PathDrift& drift = *PathDrift::instance;
    DrawList list;
    PathDrift::instance->AddTo(list);
    CHECK(list.loose.size() == 1);
    session.rigidPlayer->Teleport(drift.Lines()[0].from, drift.Start().rotation);
    level.game.Run(5);
    CHECK(drift.Run().state == PathRun::Driving);
}
