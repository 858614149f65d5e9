/*
 * Moves people on foot by simulated input and checks where they end up. The Walk fixture opens the
 * content, lays the ground and clears the input; a case then spawns a figure, hands keys or
 * pointer events to Input and runs frames before it measures. Input is shared by the whole
 * program, so Walk resets it both before and after a case. The follower's case needs no world and
 * calls the smoothing alone.
 */
#include "game/world/people/FollowCamera.h"
#include "game/world/people/OnFootPlayer.h"
#include "game/world/people/Rope.h"
#include "game/world/people/WalkAtClick.h"
#include "platform/animation/Animation.h"
#include "platform/input/Input.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/Camera.h"
#include "platform/ui/UICamera.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestGame.h"
#include "tests/support/WideGround.h"

namespace {

using Kind = InputEvent::Kind;

struct Walk {
    Walk() {
        Content::Open(CONTENT);
        MakeWideGround();
        Input::Reset();
    }
    ~Walk() { Input::Reset(); }

    // No frame runs after the release, so the game first meets it in the caller's next Run or
    // Hold.
    void Hold(Key key, int frames) {
        Input::Handle({.kind = Kind::KeyDown, .key = key});
        game.Run(frames);
        Input::BeginFrame();
        Input::Handle({.kind = Kind::KeyUp, .key = key});
    }

    TestFolder folder;
    TestGame game;
};

} // namespace

TEST_CASE("a figure walks, turns and jumps by its keys") {
    Walk walk;
    Object& figure = *Object::Spawn("world/Person");
    figure.Add<playerControlScript>();
    const Animation& anim = *figure.GetInChildren<Animation>();
    walk.game.Run(10);
    CHECK(anim.IsPlaying("idle"));
    walk.Hold(Key::D, 50);
    CHECK(AngleBetween(figure.Forward(), Vector3::Right) < 3);
    walk.Hold(Key::W, 50);
    // The figure faces along x after the turn, so W must raise x and leave z almost at 0.
    CHECK(figure.Position().x > 2);
    CHECK(std::abs(figure.Position().z) < 0.2f);
    CHECK(anim.IsPlaying("walk"));
    walk.Hold(Key::Space, 5);
    CHECK(anim.IsPlaying("leap"));
    walk.game.Run(100);
    CHECK(anim.IsPlaying("idle"));
    CHECK(std::abs(figure.Position().y) < 0.1f);
}

TEST_CASE("a drag leads the figure, but not along one axis only") {
    Walk walk;
    Object& figure = *Object::Spawn("world/Person");
    figure.Add<playerControlScript>();
    walk.game.Run();
    Input::Handle({.kind = Kind::PointerDown, .position = {400, 400}});
    walk.game.Run(2);
    const Vector3 before = figure.Forward();
    Input::Handle({.kind = Kind::PointerMove, .position = {400, 300}});
    walk.game.Run(2);
    CHECK(AngleBetween(figure.Forward(), before) < 1);
    Input::Handle({.kind = Kind::PointerMove, .position = {500, 299}}); // right and up, by half each
    walk.game.Run(50);
    CHECK(figure.Position().x > 0.5f);
    CHECK(figure.Position().z > 0.5f);
}

TEST_CASE("a figure swings on a rope, and flies on when it lets go") {
    Walk walk;
    Object& hook = Object::Create("hook");
    // With a length of 5 the rope's end hangs at height 2, within reach of a leaping figure whose
    // grip lies 2.1 above its feet.
    hook.SetPosition({0, 7, 2.2f});
    Rope& rope = hook.Add<Rope>();
    rope.length = 5;
    Object& figure = *Object::Spawn("world/Person");
    figure.Add<playerControlScript>();
    walk.game.Run(5);
    // W stays down through the leap, the swing and the second Space, and is let go at the end.
    Input::Handle({.kind = Kind::KeyDown, .key = Key::W});
    walk.game.Run(20);
    walk.Hold(Key::Space, 40);
    const auto hangs = [&] { return Distance(figure.Position() + Vector3::Up * 2.1f, rope.End()) < 0.2f; };
    CHECK(hangs());
    CHECK(figure.Position().y > 0.05f);
    walk.game.Run(100);
    // Waits up to 200 frames for a forward swing past the hook, which is at z 2.2, since letting
    // go at that moment must carry the figure further along z.
    for (int frame = 0; frame < 200 && !(rope.Velocity().z > 2 && rope.End().z > 2.4f); ++frame) walk.game.Run();
    REQUIRE(hangs());
    const float place = figure.Position().z;
    walk.Hold(Key::Space, 3);
    Input::Handle({.kind = Kind::KeyUp, .key = Key::W});
    walk.game.Run(100);
    CHECK_FALSE(hangs());
    CHECK(figure.Position().z > place + 0.05f);
    CHECK(std::abs(figure.Position().y) < 0.1f);
}

TEST_CASE("a follower catches up with a steady target") {
    SmoothFollower follower;
    // The target moves 0.1 per 0.02 s, so 5 a second for 10 s; its last place is 499 * 0.1 = 49.9.
    for (int i = 0; i < 500; ++i) follower.Update({0, 0, float(i) * 0.1f}, 0.02f);
    CHECK(std::abs(follower.position.z - 49.9f) < 0.3f);
}

TEST_CASE("a walker goes to where one taps, unless that is no ground") {
    Walk walk;
    Object& eye = Object::Create("eye");
    eye.SetWorldPose({{0, 20, 0}, Quaternion::Euler({90, 0, 0})});
    eye.Add<Camera>();
    Object& man = *Object::Spawn("world/Person");
    auto& walker = man.Add<WalkAtClick>();
    walker.pointObject = &Object::Create("goal");
    walker.locomotionObject = &man.GetInChildren<Animation>()->object;
    walker.excludeObjectsHasComponent = {"RigidBody"};
    walk.game.Run();
    Object& crate = *Object::Spawn("world/Crate", Pose({-4, 0, 0}));
    walk.game.Run(5);
    const auto tap = [&](const Vector3& place) {
        const Vector3 pixel = eye.Get<Camera>()->ToScreen(place);
        // ToScreen counts y from the bottom and pointer events from the top: in a window 600 high,
        // 100 becomes 500.
        const Vector2 fromTop{pixel.x, Input::windowHeight - pixel.y};
        Input::BeginFrame();
        Input::Handle({.kind = Kind::PointerDown, .position = fromTop});
        walk.game.Run();
        Input::BeginFrame();
        Input::Handle({.kind = Kind::PointerUp, .position = fromTop});
        walk.game.Run(200);
    };
    // The crate stands for a thing with an excluded component: a tap on it must leave the man
    // where he is.
    tap(crate.Position() + Vector3::Up);
    CHECK(man.Position().Length() < 0.2f);
    tap({3, 0, 2});
    CHECK(Distance(man.Position(), {3, 0, 2}) < 0.7f);
    CHECK(man.GetInChildren<Animation>()->IsPlaying("idle"));
}
