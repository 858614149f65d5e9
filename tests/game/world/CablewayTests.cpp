#include "game/world/level/Cableway.h"

#include "tests/support/TestGame.h"

TEST_CASE("cabins go round with their rope, evenly apart, and look where they go") {
    TestGame game;
    Object& rope = Object::Create("Rope");
    for (const Vector3& place : {Vector3(0, 10, 0), Vector3(0, 30, 40), Vector3(6, 30, 40), Vector3(6, 10, 0)})
        Object::Create("Point", &rope).SetPosition(place);
    Object& lift = Object::Create("Lift");
    lift.SetActive(false);
    auto& way = lift.Add<Cableway>();
    way.cabin = "tests/Cabin", way.count = 2, way.speed = 50, way.rope = rope;
    lift.SetActive(true);
    game.Run();

    const Object &up = *lift.Children()[0], &down = *lift.Children()[1];
    game.Run(20); // 20 m
    CHECK(up.Position().x == 0);
    CHECK(up.Position().y == doctest::Approx(10 + up.Position().z / 2));
    CHECK(up.Forward().z == doctest::Approx(1));
    CHECK(down.Position().x == 6);
    CHECK(down.Forward().z == doctest::Approx(-1));
    CHECK(up.Position().y + down.Position().y == doctest::Approx(40));
}
