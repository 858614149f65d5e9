/*
 * Checks that passers-by evade cars, follow ways by name and stand firmly on slopes, and that the
 * pick-up effect keeps to the camera. Each case builds a small world of its own from spawned
 * objects, runs frames and measures positions; apart from the last one, the cases hold a
 * TestFolder before the game is made.
 */
#include "game/world/people/Passerby.h"

#include "game/world/paths/PathTrigger.h"
#include "game/world/people/Footsteps.h"
#include "platform/physics/RigidBody.h"
#include "platform/physics/Walker.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestGame.h"
#include "tests/support/WideGround.h"

TEST_CASE("nobody on foot is ever hit, wherever the car comes from") {
    // heading is the way the car travels, and slide turns its body away from that way, so it can
    // arrive sideways. aside shifts its track to the side of the man.
    struct Case {
        float heading, aside, slide, speed; // degrees, metres, degrees, m/s
    };
    for (const Case& drive : {Case{0, 0, 0, 12}, Case{0, 0, 0, 45}, Case{90, 0.8f, 0, 25}, Case{200, -0.8f, 40, 20},
                              Case{270, 1.5f, 60, 15}, Case{0, -2, 0, 30}, Case{45, 0, 0, 4}}) {
        CAPTURE(drive.heading);
        CAPTURE(drive.speed);
        TestFolder folder;
        TestGame game;
        Content::Open(CONTENT);
        MakeWideGround();
        Object& man = *Object::Spawn("world/Passerby");
        const Quaternion way = Quaternion::Euler({0, drive.heading, 0});
        const Quaternion heading = Quaternion::Euler({0, drive.heading + drive.slide, 0});
        // The car starts 25 metres before the man, who stands at the origin, whatever the heading.
        Object& car = *Object::Spawn("StreetComet", {way * Vector3(drive.aside, 0, -25), heading});
        car.Get<RigidBody>()->SetVelocity(way * Vector3(0, 0, drive.speed));
        float nearest = 100;
        for (int i = 0; i < 250; ++i) {
            game.Run();
            const Vector3 beside = car.ToLocal(man.Position());
            // The gap between the man and the car's outline, in the car's own axes. 0.95 and 2.25
            // are taken as half its width and length; the larger difference counts, and it is
            // negative only inside both. A man 1.5 aside and 1 ahead gives max(0.55, -1.25) =
            // 0.55.
            nearest = std::min(nearest, std::max(std::abs(beside.x) - 0.95f, std::abs(beside.z) - 2.25f));
        }
        CHECK(nearest > 0.1f);
    }
}

TEST_CASE("nobody leaps out of the way of a car that isn't there, as when its driver has left in a replay") {
    const TestFolder folder;
    TestGame game;
    Content::Open(CONTENT);
    MakeWideGround();
    const Object& man = *Object::Spawn("world/Passerby");
    Object& car = *Object::Spawn("StreetComet", Pose({0, 0, -8}));
    // At 20 m/s the car would cover its 8 metres in 0.4 seconds, so an active one would surely
    // make him leap within the 50 frames.
    car.Get<RigidBody>()->SetVelocity({0, 0, 20});
    car.SetActive(false);
    game.Run(50);
    CHECK(Horizontal(man.Position()).Length() < 0.1f);
}

TEST_CASE("several people walk the same way by its name, each from where he is") {
    const TestFolder folder;
    TestGame game;
    Content::Open(CONTENT);
    MakeWideGround();
    PathTrigger& path = Object::Create("way").Add<PathTrigger>();
    path.pathName = "Promenade";
    path.nodes = {{0, 0, 0}, {20, 0, 0}, {20, 0, 20}};
    CHECK_FALSE(PathTrigger::GetPath("nowhere"));
    for (const Vector3& place : path.nodes) {
        // Each man starts 3 metres from another node and must soon be near that one, so he joins
        // the way where he is and not at its first node. The name is found although its capital
        // differs.
        Object& man = *Object::Spawn("world/Passerby", {place + Vector3(0, 0.2f, 3), {}});
        man.Get<Passerby>()->path = "promenade";
        game.Run(50 * 2);
        CHECK(Distance(man.Position(), place) < 2);
    }
    path.object.Destroy();
    // The name has to be gone after one frame, so a way that no longer exists can't be found.
    game.Run();
    CHECK_FALSE(PathTrigger::GetPath("Promenade"));
}

TEST_CASE("who walks on a slope stands on it, not in it, and so can't fall through") {
    const TestFolder folder;
    TestGame game;
    Content::Open(CONTENT);
    for (const float slope : {0.0f, 10.0f, 20.0f, 35.0f}) { // degrees
        CAPTURE(slope);
        Object& hill = Object::Create("hill");
        hill.SetWorldPose({{}, Quaternion::Euler({slope, 0, 0})});
        hill.Add<MeshCollider>().mesh = std::make_shared<CollisionMesh>(
            std::vector<Vector3>{{-50, 0, -50}, {50, 0, -50}, {50, 0, 50}, {-50, 0, 50}},
            std::vector<std::uint32_t>{0, 1, 2, 0, 2, 3});
        Object& man = *Object::Spawn("world/Passerby", {Vector3(0, 0.5f, 0), {}});
        man.Get<Passerby>()->way = {{20, 0, -20}};
        game.Run(50 * 4);
        CHECK(man.Position().x > 2);
        const Vector3 stood = man.Position();
        // Pushes him down by 5 metres in all. If he had sunk into the slope, he would slip through
        // the thin mesh instead of staying put.
        for (int i = 0; i < 50; ++i) man.Get<Walker>()->Move({0, -0.1f, 0});
        CHECK(Distance(man.Position(), stood) < 0.01f);
        // Man and hill go at once, so the next slope starts with an empty world.
        man.DestroyNow();
        hill.DestroyNow();
    }
}

TEST_CASE("the sparkle of what was picked up moves with the view") {
    TestGame game;
    Object& eye = Object::Create("MainCamera");
    const Object& sparkle = Object::Create("Sparkle").Add<pickEffect>().object;
    game.Run();
    eye.SetPosition({5, 0, 0});
    // No frame runs between the move and this check, so the sparkle must hang on the camera's
    // object and not catch up with it later.
    CHECK(sparkle.Position().x == 5);
}
