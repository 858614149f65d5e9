#include "game/world/objects/Portals.h"

#include "game/multiplayer/match/NetworkRigidbody.h"
#include "platform/physics/RigidBody.h"
#include "tests/support/Folders.h"
#include "tests/support/TestGame.h"
#include "tests/support/WideGround.h"

#include <doctest/doctest.h>

TEST_CASE("a car that drives into a gate comes out of the other one, and back again") {
    TestGame game;
    Content::Open(CONTENT);
    MakeWideGround();
    Object& here = *Object::Spawn("world/Portal", Pose({0, 0, 30}, Quaternion::Euler({0, 180, 0})));
    Object& there = *Object::Spawn("world/Portal", Pose({200, 0, 0}, Quaternion::Euler({0, 90, 0})));
    here.Get<PortalMirror>()->destinationPortal = there.Get<PortalMirror>();
    there.Get<PortalMirror>()->destinationPortal = here.Get<PortalMirror>();
    NetworkRigidbody& car = *Object::Spawn("StreetComet", Pose({0, 0.1f, 0}))->Get<NetworkRigidbody>();
    game.Run(10);

    const auto driveInto = [&](const Object& gate, const Object& exit) {
        car.Teleport(gate.Position() + gate.Forward() * 8 + Vector3::Up * 0.1f, Quaternion::Look(-gate.Forward()));
        car.rigidbody()->SetVelocity(-gate.Forward() * 20);
        for (int frame = 0; frame < 60 && Distance(car.object.Position(), exit.Position()) > 20; ++frame) game.Run();
        const Vector3 place = exit.ToLocal(car.object.Position());
        CHECK(std::abs(place.x) < 0.5f);
        CHECK((place.z > 4 && place.z < 7));
        const Vector3 velocity = car.rigidbody()->Velocity();
        CHECK(Dot(velocity, exit.Forward()) == doctest::Approx(10).epsilon(0.1));
        CHECK(Dot(car.object.Forward(), exit.Forward()) > 0.99f);
    };
    driveInto(here, there);
    driveInto(there, here);

    car.IsMine = false; // another player's: he tells where it is
    car.Teleport(here.Position() + Vector3(0, 0.1f, 0), {});
    game.Run(5);
    CHECK(Distance(car.object.Position(), here.Position()) < 5);
}
