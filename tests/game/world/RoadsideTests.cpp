#include "game/cars/NetworkRigidbody.h"
#include "game/session/actions/ActionLog.h"
#include "game/session/actions/SessionActions.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/world/breaking/Breakables.h"
#include "game/world/breaking/Destructibles.h"
#include "game/world/breaking/Explosions.h"
#include "game/world/breaking/LampPosts.h"
#include "game/world/cones/Pickable.h"
#include "game/world/effects/LightPools.h"
#include "game/world/level/Adboard.h"
#include "game/world/level/DepartureBoard.h"
#include "game/world/level/SceneTriggers.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/MeshRenderer.h"
#include "platform/render/ParticleSystem.h"
#include "tests/support/Folders.h"
#include "tests/support/PlayedLevel.h"
#include "tests/support/WideGround.h"

#include <doctest/doctest.h>
#include <set>

TEST_CASE("bowls of fire blaze up before a car that drives through, for a moment") {
    TestGame game;
    Content::Open(CONTENT);
    MakeWideGround();
    const Object& gate = *Object::Spawn("world/FireGate", Pose({0, 0, 60}));
    NetworkRigidbody& car = *Object::Spawn("StreetComet", Pose({0, 0.1f, 0}))->Get<NetworkRigidbody>();
    const Object& blaze = *gate.FindChild("Left/Blaze");
    game.Run(30);
    CHECK_FALSE(blaze.IsActive());
    car.rigidbody()->SetVelocity({0, 0, 30});
    for (int frame = 0; frame < 120 && !blaze.IsActive(); ++frame) game.Run();
    REQUIRE(blaze.IsActive());
    CHECK(car.object.Position().z < 50);
    game.Run(180);
    CHECK_FALSE(blaze.IsActive());
}

TEST_CASE("who follows close behind finds the blaze of the first car") {
    TestGame game;
    Content::Open(CONTENT);
    MakeWideGround();
    const Object& gate = *Object::Spawn("world/FireGate");
    const Object& blaze = *gate.FindChild("Left/Blaze");
    const auto drive = [](float from) {
        NetworkRigidbody& car = *Object::Spawn("StreetComet", Pose({0, 1, from}))->Get<NetworkRigidbody>();
        car.rigidbody()->SetVelocity({0, 0, 30});
    };
    drive(-30);
    drive(-75);
    game.Run(60);
    REQUIRE(blaze.IsActive());
    game.Run(100);
    CHECK_FALSE(blaze.IsActive());
}

TEST_CASE("a replay that rests elsewhere shows no blaze of a later moment") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("SandDuneDrift");
    EnableByTrigger& gate = *Object::FindFirst<EnableByTrigger>();
    const Object& blaze = *gate.gos[0];
    session.rigidPlayer->Teleport(gate.object.Position() + Vector3::Up - gate.object.Forward() * 28,
                                  gate.object.Rotation());
    session.rigidPlayer->rigidbody()->SetVelocity(gate.object.Forward() * 15);
    level.game.Run(60);
    REQUIRE(blaze.IsActive());
    WatchReplay(level.game);
    CHECK_FALSE(blaze.IsActive());
}

TEST_CASE("a new game brings back what the last one burst") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("SkiVarnoRizid");
    const auto areThere = [](const Vector3& place) {
        const auto stands = [&](const auto* thing) { return Distance(thing->object.Position(), place) < 1; };
        return std::ranges::any_of(Object::FindAll<CollidableFXObject>(), stands) ||
               std::ranges::any_of(Object::FindAll<pickableObject>(), stands);
    };
    const Vector3 bulb(201, 0, 198), snowman(-14, 0.4f, 262);
    for (const Vector3& place : {bulb, snowman}) {
        REQUIRE(areThere(place));
        session.rigidPlayer->Teleport(place - Vector3(0, -0.3f, 8), {});
        session.rigidPlayer->rigidbody()->SetVelocity({0, 0, 15});
        level.game.Run(60);
        CHECK_FALSE(areThere(place));
    }
    session.StartGamePlay();
    level.RunToStart();
    CHECK(areThere(bulb));
    CHECK(areThere(snowman));
}

TEST_CASE("a replay that runs back breaks nothing on its way") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("Emirates");
    const auto areLeft = [] {
        return Object::FindAll<CollidableFXObject>().size() + Object::FindAll<CrateDamageHandler>().size();
    };
    const Vector3 bulb(-14, 0, 14), crates(3.4f, 0, 36);
    for (const float speed : {-1.0f, 1.0f}) {
        session.speed = speed;
        for (const Vector3& place : {bulb, crates}) {
            const std::size_t before = areLeft();
            session.rigidPlayer->Teleport(place - Vector3(0, -0.3f, 8), {});
            session.rigidPlayer->rigidbody()->SetVelocity({0, 0, 15});
            level.game.Run(60);
            CHECK((areLeft() < before) == (speed > 0));
        }
        session.StartGamePlay(); // in which all stands in its place again
        level.RunToStart();
    }
}

TEST_CASE("a replay that jumps back plays on with what was broken later, and without its smoke") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("Emirates");
    const auto crates = [] { return Object::FindAll<CrateDamageHandler>().size(); };
    const auto isSmoky = [] {
        const auto hangs = [](const ParticleSystem* cloud) { return cloud->rate == 0 && cloud->Count() > 0; };
        return std::ranges::any_of(Object::FindAll<ParticleSystem>(), hangs);
    };
    const std::size_t all = crates();
    session.rigidPlayer->Teleport({3.4f, 0.3f, 28}, {});
    session.rigidPlayer->rigidbody()->SetVelocity({0, 0, 15});
    level.game.Run(60);
    CHECK(crates() < all);
    CHECK(isSmoky());
    CHECK(Object::Find("CrateBroken"));
    const float end = session.CurrentTime;
    WatchReplay(level.game);
    session.speed = 1;
    while (session.CurrentTime < end - 0.1f) level.game.Run();
    CHECK(crates() < all);
    CHECK(isSmoky());
    CHECK(Object::Find("CrateBroken"));
    ReplayPlayer::Seek(end - 2);
    CHECK_FALSE(isSmoky());
    level.game.Run(1);
    CHECK(crates() == all);
    CHECK_FALSE(Object::Find("CrateBroken")); // no planks hang in the air
}

TEST_CASE("a replay breaks what broke in the drive, and nothing else, however its cars touch it") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("Emirates");
    const auto crates = [] { return Object::FindAll<CrateDamageHandler>(); };
    const std::size_t all = crates().size();
    for (CrateDamageHandler* const crate : crates()) crate->hitPoints = 1e6f; // a car only pushes them aside
    session.rigidPlayer->Teleport({3.4f, 0.3f, 28}, {});
    session.rigidPlayer->rigidbody()->SetVelocity({0, 0, 15});
    level.game.Run(80);
    REQUIRE(crates().size() == all);
    const float pushed = session.CurrentTime - 0.1f;
    crates().front()->Detonate();
    level.game.Run(20);
    const float broken = session.CurrentTime - 0.1f;
    WatchReplay(level.game);
    session.speed = 1;
    while (session.CurrentTime < pushed) level.game.Run();
    CHECK(crates().size() == all);
    while (session.CurrentTime < broken) level.game.Run();
    CHECK(crates().size() == all - 1);
    session.speed = -1;
    while (session.CurrentTime > pushed) level.game.Run();
    CHECK(crates().size() == all);
    session.speed = 0;
    for (const float time : {broken, pushed}) {
        ReplayPlayer::Seek(time);
        level.game.Run(2);
        CHECK(crates().size() == all - (time == broken ? 1 : 0));
    }
}

TEST_CASE("a barrel that only burst into flames in a replay goes out again") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("Emirates");
    level.game.Run(150);
    const float driven = session.CurrentTime - 2;
    WatchReplay(level.game);
    session.speed = 1;
    while (session.CurrentTime < driven) level.game.Run();
    const Ref<BarrelWreckage> barrel = Object::FindFirst<BarrelWreckage>();
    REQUIRE(barrel);
    barrel->ApplyDamage(100);
    level.game.Run(2);
    CHECK(barrel->object.FindChild("Fire")->IsActive());
    level.game.Run(60);
    REQUIRE(barrel);
    CHECK_FALSE(barrel->object.FindChild("Fire")->IsActive());
}

TEST_CASE("what explodes at the end of a drive breaks nothing in the next one, nor in its replay") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("Emirates");
    const auto crates = [] { return Object::FindAll<CrateDamageHandler>(); };
    const std::size_t all = crates().size();
    const auto explode = [&] {
        Object::Spawn("effects/Explosion", Pose(crates().front()->object.Position() + Vector3(1.5f, 0.5f, 0)));
        level.game.Run(2);
    };
    explode();
    session.StartGamePlay();
    level.RunToStart();
    CHECK(crates().size() == all);
    explode();
    WatchReplay(level.game);
    session.speed = 1;
    level.game.Run(100);
    CHECK(crates().size() == all);
}

TEST_CASE("a lamp post gives way to a car, and stands again in a new game, or where a replay goes back before that") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("Emirates");
    const Vector3 place(-111.6f, 0.14f, 30);
    const auto posts = Object::FindAll<LampPost>();
    const auto post = std::ranges::find_if(
        posts, [&](const LampPost* lamp) { return Distance(lamp->object.Position(), place) < 0.1f; });
    REQUIRE(post != posts.end());
    const Object& lamp = (*post)->object;
    auto& light = Object::Create("light").Add<LightPools>();
    light.lamps = lamp.name;
    const auto isLit = [&] {
        DrawList list;
        light.AddTo(list);
        return !list.loose.at(0).corners.empty();
    };
    level.game.Run(1);
    CHECK(isLit());
    RigidBody& car = *session.rigidPlayer->rigidbody();
    session.rigidPlayer->Teleport(place - Vector3(0, -0.3f, 8), {});
    car.SetVelocity({0, 0, 15});
    level.game.Run(90);
    CHECK(car.object.Position().z > place.z + 3);
    CHECK(lamp.Up().y < 0.1f);
    CHECK_FALSE(isLit());
    session.IsReplay = true;
    session.CurrentTime -= 0.1f;
    level.game.Run(1);
    CHECK(lamp.Up().y < 0.1f);
    session.CurrentTime -= 1.5f;
    level.game.Run(1);
    CHECK(lamp.Up().y == doctest::Approx(1));
    CHECK(isLit());
    session.IsReplay = false;
    for (const bool isHitAsItBegins : {false, true}) {
        session.rigidPlayer->Teleport(place - Vector3(0, -0.3f, isHitAsItBegins ? 1 : 8), {});
        car.SetVelocity({0, 0, 15});
        if (!isHitAsItBegins) level.game.Run(90);
        CHECK((lamp.Up().y < 0.1f) != isHitAsItBegins);
        session.StartGamePlay();
        level.RunToStart();
        CHECK(lamp.Up().y == doctest::Approx(1));
    }
}

TEST_CASE("what a car knocks over keeps its size, and its top comes down to the ground, also on a slope") {
    PlayedLevel level("free");
    const auto knockOver = [&](const char* place, const char* name) -> const Object& {
        GameSession& session = level.Begin(place);
        const Object* const post = Object::FindAnywhere(name);
        REQUIRE(post);
        const auto start = Physics::Raycast(post->Position() + Vector3(0, 10, -4), -Vector3::Up, 20);
        session.rigidPlayer->Teleport(start->point + Vector3::Up * 0.6f, {});
        session.rigidPlayer->rigidbody()->SetVelocity({0, 0, 12});
        level.game.Run(100);
        REQUIRE(post->Up().y < 0.7f);
        return *post;
    };
    CHECK(knockOver("Emirates", "parkingTree_0_-134").WorldScale().y == doctest::Approx(0.9f));
    for (const char* const name : {"lantern_40", "duneFlag_10"}) {
        CAPTURE(name);
        const Object& post = knockOver("SandDuneDriftNight", name);
        const Vector3 top = post.ToWorld({0, 2.2f, 0});
        const auto ground =
            Physics::Raycast(top + Vector3::Up * 5, -Vector3::Up, 20, {.layers = MaskOf("ground", "race")});
        REQUIRE(ground);
        CHECK(std::abs(top.y - ground->point.y) < 0.3f);
    }
}

TEST_CASE("no car drives through what stands beside the road: it knocks it over, and drives on") {
    PlayedLevel level("free");
    const std::pair<const char*, std::vector<const char*>> places[] = {
        {"Emirates",
         {"signal_-120_-120_-1-1", "speed_115", "hydrant_10", "bin_100", "bench_105", "parkingTree_0_-134",
          "islandPalm_0"}},
        {"SkiVarnoRizid", {"lantern_36_5"}},
        {"AirportRizid", {"cone_0"}},
        {"ParkingRizid", {"cone_2"}},
        {"track1", {"board_103", "speedCamera_1"}},
        {"SoccerRizid", {"cornerFlag_1_1"}},
    };
    for (const auto& [place, names] : places) {
        GameSession& session = level.Begin(place);
        for (const char* const name : names) {
            CAPTURE(std::string(name));
            const Object* const thing = Object::FindAnywhere(name);
            REQUIRE(thing);
            const Vector3 foot = thing->Position();
            session.rigidPlayer->Teleport(foot + Vector3(0, 0.4f, -4), {});
            session.rigidPlayer->rigidbody()->SetVelocity({0, 0, 12});
            level.game.Run(60);
            CHECK(thing->Up().y < 0.7f);
            CHECK(session.playerCar->Position().z > foot.z);
        }
    }
}

TEST_CASE("a goal's net stops a car") {
    PlayedLevel level("free");
    const std::pair<const char*, Vector3> goals[] = {{"Emirates", {53.5f, 0, -180}}, {"SoccerRizid", {57.9f, 0, 0}}};
    for (const auto& [place, goal] : goals) {
        CAPTURE(std::string(place));
        GameSession& session = level.Begin(place);
        session.rigidPlayer->Teleport(goal + Vector3(0, 0.4f, -15), {}); // beside it
        session.rigidPlayer->rigidbody()->SetVelocity({0, 0, 12});
        level.game.Run(120);
        CHECK(session.playerCar->Position().z < goal.z - 6);
    }
}

TEST_CASE("a car lands on the watchtower's terrace, where the night's climb leads, and not below it") {
    PlayedLevel level("free");
    const GameSession& session = level.Begin("SandDuneDriftNight");
    session.rigidPlayer->Teleport({323, 57, -416}, {});
    level.game.Run(100);
    CHECK(session.playerCar->Position().y > 55);
}

TEST_CASE("one can drive into the open garages of the pits, and not into the closed ones") {
    PlayedLevel level("free");
    level.Begin("track1");
    for (const auto& [x, depth] : {std::pair(53.0f, 4.8f), std::pair(42.0f, 0.0f)}) {
        const auto wall = Physics::Raycast({x, 3, 131}, -Vector3::Forward, 20);
        REQUIRE(wall);
        CHECK(std::abs(wall->distance - 5 - depth) < 0.3f);
    }
}

TEST_CASE("a lantern never lies on its lamp") {
    PlayedLevel level("free");
    level.Begin("SandDuneDriftNight");
    const Object& lantern = *Object::FindAnywhere("lantern_40");
    LampPost& post = *lantern.Get<LampPost>();
    for (const float side : {-1.0f, 1.0f}) {
        post.LieDown(lantern.Right() * side, 0);
        level.game.Run(2);
        const Vector3 middle = lantern.Get<MeshRenderer>()->LocalBounds().Middle();
        const Vector3 arm = lantern.Rotation() * Horizontal(middle).Normalized();
        CHECK(arm.y > -0.3f);
        post.StandUp(-1);
    }
}

TEST_CASE("a replay that jumps shows lamp posts and trees as they were then, also those that it passes over") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("Emirates");
    const auto fallen = [] {
        std::set<std::string> names;
        for (const LampPost* const post : Object::FindAll<LampPost>())
            if (post->object.Up().y < 0.9f) names.insert(post->object.name);
        return names;
    };
    session.rigidPlayer->Teleport({-111.6f, 0.44f, 18}, {}); // before a lamp post
    level.game.Run(30);
    const float before = session.CurrentTime;
    session.rigidPlayer->rigidbody()->SetVelocity({0, 0, 15});
    level.game.Run(90);
    const float after = session.CurrentTime;
    const std::set<std::string> hit = fallen(), none;
    REQUIRE_FALSE(hit.empty());
    WatchReplay(level.game);
    CHECK(fallen().empty());
    for (const float time : {after, before, after}) {
        ReplayPlayer::Seek(time);
        level.game.Run(2);
        CHECK(fallen() == (time == after ? hit : none));
    }
}

TEST_CASE("a replay that jumps shows crates as they were then, also those that it passes over") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("Emirates");
    const auto crates = [] { return Object::FindAll<CrateDamageHandler>().size(); };
    const std::size_t all = crates();
    const float before = session.CurrentTime;
    session.rigidPlayer->Teleport({3.4f, 0.3f, 28}, {});
    session.rigidPlayer->rigidbody()->SetVelocity({0, 0, 15});
    level.game.Run(90);
    const float after = session.CurrentTime;
    REQUIRE(crates() < all);
    WatchReplay(level.game);
    for (const float time : {after, before, after}) {
        ReplayPlayer::Seek(time);
        level.game.Run(2);
        CHECK((crates() < all) == (time == after));
    }
    for (const float speed : {-1.0f, 1.0f}) { // back for a moment, and on
        session.speed = speed;
        level.game.Run(6);
    }
    CHECK(crates() < all);
}

TEST_CASE("snowmen that a car bursts, or only grazes, burst in its replay as well, however one gets there") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("SkiVarnoRizid");
    const auto snowmen = [] { return Object::FindAll<pickableObject>().size(); };
    const std::size_t all = snowmen();
    const float before = session.CurrentTime;
    for (const float aside : {0.0f, 1.3f}) {
        const Vector3 place = Object::FindFirst<pickableObject>()->object.Position();
        session.rigidPlayer->Teleport(place + Vector3(aside, 0.3f, -8), {});
        session.rigidPlayer->rigidbody()->SetVelocity({0, 0, 15});
        level.game.Run(60);
    }
    REQUIRE(snowmen() == all - 2);
    const float after = session.CurrentTime - 0.1f;
    WatchReplay(level.game);
    ReplayPlayer::Seek(before);
    session.speed = 1;
    level.game.Run(int((after - before) * 50));
    CHECK(snowmen() == all - 2);
    session.speed = 0;
    for (const float time : {before, after}) {
        ReplayPlayer::Seek(time);
        level.game.Run(60);
        CHECK(snowmen() == (time == before ? all : all - 2));
        CHECK(Object::FindAll<HatTrigger>().size() == snowmen()); // no hat hangs in the air
    }
}

TEST_CASE("a pickup full of fuel that a car rammed explodes in its replay as well, and only then") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("AirportRizid");
    const Object& pickup = Object::FindFirst<CarExploder>()->object;
    const Vector3 way = pickup.Right();
    session.rigidPlayer->Teleport(pickup.Position() - way * 12 + Vector3::Up * 0.3f, Quaternion::Look(way));
    session.rigidPlayer->rigidbody()->SetVelocity(way * 18);
    const auto isBurning = [] { return Object::Find("BarrelExplosion") != nullptr; };
    while (!isBurning() && session.CurrentTime < 20) level.game.Run();
    const float exploded = session.CurrentTime;
    level.game.Run(50);
    WatchReplay(level.game);
    CHECK_FALSE(isBurning());
    session.speed = 1;
    while (!isBurning() && session.CurrentTime < exploded + 0.5f) level.game.Run();
    CHECK(isBurning());
    CHECK(std::abs(session.CurrentTime - exploded) < 0.2f);
}

TEST_CASE("in a drum a lamp post falls to the ground that it stands on") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("StarDrum");
    const auto posts = Object::FindAll<LampPost>();
    const auto post = std::ranges::min_element(posts, {}, [](const LampPost* one) { return one->object.Up().x; });
    const Object& lamp = (*post)->object; // a quarter of the way round
    const Vector3 up = lamp.Up(), along = Cross(up, Vector3::Forward);
    REQUIRE(up.x < -0.9f);
    session.rigidPlayer->Teleport(lamp.Position() + up * 0.3f - along * 8, Quaternion::Look(along, up));
    session.rigidPlayer->rigidbody()->SetVelocity(along * 15);
    level.game.Run(90);
    CHECK(Dot(lamp.Up(), along) > 0.9f);
    CHECK(session.rigidPlayer->rigidbody()->Velocity().Length() > 5);
}

TEST_CASE("a board asks a server only for files that lie there") {
    for (const char* there : {"picture.php?number=3", "adboard_images/summer.jpg"}) {
        CAPTURE(there);
        CHECK(CustomAdboard::IsPathThere(there));
    }
    for (const char* elsewhere : {"", "/etc/passwd", "//other.example/a.jpg", "http://other.example/a.jpg",
                                  "@other.example/a.jpg", "../secret.jpg", "a b.jpg", "<html>"}) {
        CAPTURE(elsewhere);
        CHECK_FALSE(CustomAdboard::IsPathThere(elsewhere));
    }
}

TEST_CASE("the ripples of a fountain are a film, whose pictures follow row by row and begin anew") {
    TestGame game;
    Content::Open(CONTENT);
    MeshRenderer& water = *Object::Spawn("world/FountainWater")->GetInChildren<MeshRenderer>();
    const auto pictureAfter = [&](double seconds) {
        while (Time::Now() < seconds) game.Run();
        DrawList list;
        water.AddTo(list);
        const Material& look = *list.meshes.at(0).material;
        CHECK(look.normalMap == FindTexture("effects/ripples"));
        CHECK(look.glowMap == nullptr);
        return look.textureOffset * 4;
    };
    const double picture = 1.0 / 12; // seconds
    CHECK(pictureAfter(0.5 * picture) == Vector2(0, 0));
    CHECK(pictureAfter(3.5 * picture) == Vector2(3, 0));
    CHECK(pictureAfter(5.5 * picture) == Vector2(1, 1));
    CHECK(pictureAfter(16.5 * picture) == Vector2(0, 0));
}

TEST_CASE("a room opens up for the player who is in it, and for nobody else") {
    TestGame game;
    Content::Open(CONTENT);
    MakeWideGround();
    const Object& room = *Object::Spawn("world/MysteryRoom", Pose({0, 0, 100}));
    NetworkRigidbody& car = *Object::Spawn("StreetComet", Pose({0, 0.1f, 0}))->Get<NetworkRigidbody>();
    const auto isOpenAt = [&](float z) {
        car.Teleport({0, 0.1f, z}, {});
        game.Run(10);
        CHECK(room.FindChild("Outside")->IsActive() != room.FindChild("Inside")->IsActive());
        return room.FindChild("Inside")->IsActive();
    };
    CHECK_FALSE(isOpenAt(100));
    CHECK_FALSE(isOpenAt(0));
    car.IsPlayer = true;
    CHECK(isOpenAt(100));
    CHECK_FALSE(isOpenAt(0));
    CHECK(isOpenAt(100));
    car.object.DestroyNow(); // as a replay does that is shown in the same level
    Playing::begins.Raise();
    CHECK(room.FindChild("Outside")->IsActive());
}

TEST_CASE("a replay that rests shows a room from the side on which the player was then") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("SandDuneDrift");
    const Object& inside = *Object::FindFirst<MysteryRoom>()->bottom;
    const float before = session.CurrentTime;
    session.rigidPlayer->Teleport({-100, 0.3f, 172}, {});
    level.game.Run(60);
    REQUIRE(inside.IsActive());
    const float after = session.CurrentTime;
    WatchReplay(level.game);
    for (const float time : {after, before, after}) {
        ReplayPlayer::Seek(time);
        level.game.Run(2);
        CHECK(inside.IsActive() == (time == after));
    }
}

TEST_CASE("a replay shows the time of the day at which it was driven") {
    PlayedLevel level("free");
    GameSessionData drive;
    drive.FillFrom(level.Begin("SandDuneDriftNight"));
    Scene::Load("EmptyScene");
    level.game.Run(2);
    for (const bool isEvening : {true, false, true}) { // the others are chosen where the last one played
        GameSessionData replay = GameSessionData::Read(drive.Write());
        GetFirstAction<SessionInitializeAction>(replay.actions)->Date = isEvening ? 45000.9 : 45000.4;
        ReplayPlayer::Instance().ShowFullReplay(std::move(replay));
        level.game.Run(5);
        const auto plays = [] { return GameSession::instance && GameSession::instance->gameStarted; };
        const auto isRight = [&] { return plays() && Object::FindAnywhere("Evening/Fires")->IsActive() == isEvening; };
        CHECK(level.game.RunUntil(isRight));
    }
}

TEST_CASE("parts of the day begin and end with their minutes, and don't reach past midnight") {
    const struct {
        const char *from, *to;
        float hour;
        bool isWithin;
    } cases[] = {{"20:00", "22:30", 20, true},      {"20:00", "22:30", 22.5f, true}, {"20:00", "22:30", 22.52f, false},
                 {"20:00", "22:30", 19.99f, false}, {" 8:05 ", "9:00", 8.1f, true},  {"22:00", "02:00", 23, false}};
    for (const auto& [from, to, hour, isWithin] : cases) {
        CAPTURE(from);
        CAPTURE(hour);
        CHECK(EnableInDuration::IsWithin(from, to, hour) == isWithin);
    }
    CHECK_THROWS(EnableInDuration::IsWithin("evening", "22:00", 21));
}

TEST_CASE("a gap in the snow banks leads from the ski village's road to the lift and its snowmen") {
    PlayedLevel level("free");
    level.Begin("SkiVarnoRizid");
    const Vector3 road(-160, 3, 214), snowman(-150, 3, 258);
    const LayerMask banks = MaskOf("Ignore Collision Sparks", "wall");
    CHECK_FALSE(Physics::SphereCast(road, 1, snowman - road, Distance(road, snowman), {.layers = banks}));
}

TEST_CASE("what lies behind the board of flights doesn't shine through between its flaps") {
    TestGame game;
    Content::Open(CONTENT);
    DepartureBoard& board = Object::Create("board").Add<DepartureBoard>();
    game.Run();
    DrawList list;
    board.AddTo(list);
    const std::vector<LooseBatch::Corner>& corners = list.loose.at(0).corners;
    const auto isHidden = [&](float x, float y) {
        for (std::size_t quad = 0; quad < corners.size(); quad += 6) {
            const Vector3 &from = corners[quad].position, &to = corners[quad + 2].position;
            if (from.x <= x && x <= to.x && from.y <= y && y <= to.y) return true;
        }
        return false;
    };
    CHECK(isHidden(0, board.flap.y / 2)); // between two columns
    CHECK(isHidden(board.flap.x / 2, 0)); // between two rows
}
