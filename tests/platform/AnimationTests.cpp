#include "platform/animation/Animation.h"
#include "tests/support/TestGame.h"

namespace {

class Lamp : public Component {
public:
    float glow = 0;
    int opened = 0;

    void OnOpened() { ++opened; }
    static void Describe(Description<Lamp>& lamp) {
        lamp.Fields<&Lamp::glow>();
        lamp.Messages<&Lamp::OnOpened>();
    }
};

/// A car whose lamp can open, sway and blink. Frames last 0.02 s.
struct Show {
    Show() {
        lamp.SetLocalPosition({5, 0, 0});
        animation.clips = {
            {.name = "open",
             .length = 1,
             .tracks = {{.object = "Lamp", .rotation = {{{0, 1}, {Quaternion(), Quaternion::Euler({0, 90, 0})}}}}},
             .marks = {{0.5f, "OnOpened"}}},
            {.name = "up", .length = 1, .tracks = {{.object = "Lamp", .position = {{{0, 1}, {{5, 0, 0}, {5, 4, 0}}}}}}},
            {.name = "far",
             .length = 1,
             .loops = true,
             .tracks = {{.object = "Lamp", .position = {{{0}, {{9, 0, 0}}}}}}},
            {.name = "blink",
             .length = 0.2f,
             .loops = true,
             .tracks = {{.object = ".", .fields = {{"Lamp.glow", Curve{.keys = {{0, 1}, {0.2f, 1}}}}}}}},
        };
        animation.OnCreate();
    }

    TestGame game;
    Object& car = Object::Create("car");
    Object& lamp = Object::Create("Lamp", &car);
    Lamp& listener = car.Add<Lamp>();
    Animation& animation = car.Add<Animation>();
};

} // namespace

TEST_CASE("a clip runs to its end and back, and sends its marks") {
    Show show;
    show.animation.Play("open");
    show.game.Run(25);
    CHECK(show.lamp.LocalRotation().ToEuler().y == doctest::Approx(45).epsilon(0.05));
    show.game.Run(30);
    CHECK_FALSE(show.animation.IsPlaying("open"));
    CHECK(show.lamp.LocalRotation().ToEuler().y == doctest::Approx(90));
    CHECK(show.lamp.LocalPosition() == Vector3(5, 0, 0)); // which the clip doesn't mention
    CHECK(show.listener.opened == 1);

    show.animation["open"].speed = -1;
    show.animation.Play("open");
    show.game.Run(55);
    CHECK(AngleBetween(show.lamp.LocalRotation(), Quaternion()) < 0.1f);
    CHECK(show.listener.opened == 2);
}

TEST_CASE("a clip at speed 0 is a pose that code chooses") {
    Show show;
    show.animation.Play("up");
    show.animation["up"].speed = 0;
    for (const float time : {0.25f, 0.75f, 0.0f}) {
        show.animation["up"].time = time;
        show.game.Run();
        CHECK(show.lamp.LocalPosition().y == doctest::Approx(4 * time));
    }
}

TEST_CASE("clips fade into each other, and higher layers cover lower ones") {
    Show show;
    show.animation.Play("far");
    show.game.Run(2);
    CHECK(show.lamp.LocalPosition().x == doctest::Approx(9));
    show.animation["up"].speed = 0;
    show.animation.CrossFade("up", 0.2f);
    show.game.Run(5);
    CHECK(show.lamp.LocalPosition().x == doctest::Approx(7).epsilon(0.1));
    show.game.Run(8);
    CHECK(show.lamp.LocalPosition().x == doctest::Approx(5));
    CHECK_FALSE(show.animation.IsPlaying("far"));

    show.animation["far"].layer = 1;
    show.animation.Play("far");
    show.animation["far"].weight = 0.5f;
    show.game.Run();
    CHECK(show.animation.IsPlaying("up"));
    CHECK(show.lamp.LocalPosition().x == doctest::Approx(7));
}

TEST_CASE("clips change fields, wait their turn and may be missing") {
    Show show;
    show.animation.Play("up");
    show.animation.Queue("blink", 0);
    show.game.Run(45);
    CHECK(show.listener.glow == 0);
    show.game.Run(10);
    CHECK(show.listener.glow == 1);
    CHECK(show.animation.IsPlaying("blink"));
    show.animation.Play("no such clip");
    CHECK(show.game.Logged("car has no clip no such clip"));
}
