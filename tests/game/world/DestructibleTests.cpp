#include "game/world/breaking/Destructibles.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/world/breaking/Explosions.h"
#include "game/world/breaking/Weapons.h"
#include "platform/base/Random.h"
#include "platform/physics/Collider.h"
#include "platform/physics/RigidBody.h"
#include "tests/support/Block.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestGame.h"
#include "tests/support/WideGround.h"

namespace {

/// Flat ground, on which things lie that the game's templates describe.
struct Yard {
    Yard() {
        Content::Open(CONTENT);
        MakeWideGround();
    }
    TestFolder folder;
    TestGame game;
};

} // namespace

TEST_CASE("a crate breaks when it is hit hard, and leaves splinters") {
    struct Case {
        float speed; // m/s
        bool breaks;
    };
    for (const auto& [speed, breaks] : {Case{2, false}, Case{9, true}}) {
        Yard yard;
        const Ref<Object> crate = Object::Spawn("world/Crate");
        yard.game.Run(50);
        REQUIRE(crate); // it stands there unharmed
        Object& ball = Object::Create("ball");
        ball.SetPosition({0, 0.6f, -2});
        ball.Add<SphereCollider>();
        auto& body = ball.Add<RigidBody>();
        body.mass = 20;
        body.SetVelocity({0, 0, speed});
        yard.game.Run(60);
        CHECK(bool(crate) != breaks);
        CHECK(bool(Object::Find("CrateBroken")) == breaks);
    }
}

TEST_CASE("broken crates are replaced when nobody has been near for a while") {
    Yard yard;
    Object::Spawn("world/Crates", Pose({0, 3, 0})); // a little above the ground
    Object& car = *Object::Spawn("StreetComet", Pose({0, 0.1f, -20}));
    yard.game.Run(60);
    const auto crates = [] { return Object::FindAll<CrateDamageHandler>().size(); };
    REQUIRE(crates() == 6); // the stack stands
    car.Get<RigidBody>()->SetVelocity({0, 0, 25});
    yard.game.Run(100);
    const std::size_t left = crates();
    CHECK(left < 6);
    yard.game.Run(30 * 50);
    CHECK(crates() == left);
    car.Get<NetworkRigidbody>()->Teleport({0, 0.1f, 200}, {});
    yard.game.Run(10 * 50);
    CHECK(crates() == left);
    yard.game.Run(15 * 50);
    CHECK(crates() == 6);
}

TEST_CASE("barrels of fuel stand in the bed of their pickup") {
    Yard yard;
    const Object& pickup = *Object::Spawn("world/FuelPickup");
    yard.game.Run(50);
    for (const char* barrel : {"Barrel1", "Barrel2", "Barrel3"})
        CHECK(pickup.FindChild(barrel)->Position().y == doctest::Approx(0.75).epsilon(0.03));
}

TEST_CASE("an explosion throws things, tears sheds apart and sets barrels on fire, and they explode in their turn") {
    Yard yard;
    const Ref<Object> shed = Object::Spawn("world/Shed", Pose({-3, 0, 0}));
    const Ref<Object> barrel = Object::Spawn("world/Barrel", Pose({2, 0, 0}));
    const Ref<Object> far = Object::Spawn("world/Barrel", Pose({60, 0, 0}));
    yard.game.Run(10);
    Object& bomb = *Object::Spawn("world/BombCrate");
    yard.game.Run();
    bomb.Send("ApplyDamage", 30);
    bomb.Send("ApplyDamage", 30); // nobody dies twice
    yard.game.Run(20);
    REQUIRE(barrel);
    CHECK(barrel->Position().x > 2.3f);
    CHECK(barrel->FindChild("Fire")->IsActive());
    CHECK_FALSE(Object::Find("BarrelExplosion"));
    yard.game.Run(60);
    CHECK_FALSE(shed);
    CHECK_FALSE(barrel);
    CHECK(Object::Find("BarrelExplosion"));
    CHECK(Distance(far->Position(), {60, 0, 0}) < 0.1f);
    yard.game.Run(300);
    CHECK_FALSE(Object::Find("Explosion")); // nothing stays behind
    CHECK_FALSE(Object::Find("Fireball"));
}

TEST_CASE("a wall keeps an explosion from what is behind it, unless others throw it back") {
    const auto pushed = [](bool hasWall) {
        Yard yard;
        Random::Seed(1); // the blast is made of rays in any direction
        Object& ball = Object::Create("ball");
        ball.SetPosition({0, 0.5f, 4});
        ball.Add<SphereCollider>();
        ball.Add<RigidBody>().mass = 10;
        if (hasWall) {
            MakeBlock({0, 0, 2}, {200, 200, 0.5f});
        }
        yard.game.Run(50); // it goes off in the middle of a game
        Object& bomb = Object::Create("bomb");
        bomb.SetPosition({0, 1, 0});
        bomb.Add<Exploder>();
        yard.game.Run(30);
        return ball.Position().z;
    };
    CHECK(pushed(false) > 4.4f);
    CHECK(pushed(true) < 4.1f);
}

TEST_CASE("a car that explodes on impact throws the other one, the harder the faster it is") {
    const auto thrown = [](float speed) {
        Yard yard;
        Object& other = *Object::Spawn("StreetComet", Pose({0, 0.1f, 6}));
        Object& car = *Object::Spawn("StreetComet", Pose({0, 0.1f, 0}));
        auto& exploder = car.Add<CarExploder>();
        exploder.ranges = {{5, "effects/CarCrash", 1000, 1}, {8, "effects/CarCrash", 20000, 1}};
        yard.game.Run(20);
        car.Get<RigidBody>()->SetVelocity({0, 0, speed});
        float fastest = 0;
        bool exploded = false;
        for (int i = 0; i < 60; ++i) {
            yard.game.Run();
            fastest = std::max(fastest, other.Get<RigidBody>()->Velocity().Length());
            exploded |= bool(Object::Find("CarCrash"));
        }
        CHECK(exploded);
        return fastest;
    };
    CHECK(thrown(4) < 6);
    CHECK(thrown(30) > 15);
}

TEST_CASE("a pickup full of fuel throws back whoever rams it, and loses its load") {
    Yard yard;
    Object& pickup = *Object::Spawn("world/FuelPickup");
    Object& car = *Object::Spawn("StreetComet", Pose({9, 0.1f, 0.5f}, Quaternion::Euler({0, -90, 0})));
    yard.game.Run(20);
    CHECK(pickup.GetAllInChildren<BarrelWreckage>().size() == 3);
    car.Get<RigidBody>()->SetVelocity({-15, 0, 0});
    float fastest = 0; // away from it
    for (int i = 0; i < 200; ++i) {
        yard.game.Run();
        fastest = std::max(fastest, car.Get<RigidBody>()->Velocity().x);
    }
    CHECK(fastest > 5);
    CHECK(pickup.GetAllInChildren<BarrelWreckage>().empty());
}

TEST_CASE("a machine gun empties its clip and goes on with the next") {
    Yard yard;
    Object& target = *Object::Spawn("world/Shed", Pose({0, 0, 20}));
    const Ref<Object> shed = &target;
    Object& gun = Object::Create("gun");
    gun.SetPosition({0, 1, 0});
    MachineGun& shooter = gun.Add<MachineGun>();
    shooter.bulletsPerClip = 10;
    shooter.clips = 1;
    shooter.reloadTime = 1;
    yard.game.Run();
    const auto fire = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            gun.Send("Fire");
            yard.game.Run();
        }
    };
    fire(40); // 0.8 s, 20 shots a second
    CHECK(shooter.GetBulletsLeft() == 0);
    CHECK(shed); // 50 of its 60 points
    fire(60);
    CHECK(shooter.GetBulletsLeft() < 10);
    yard.game.Run(50);
    CHECK_FALSE(shed);
    fire(100);
    CHECK(shooter.GetBulletsLeft() == 0); // and no more clips
}

TEST_CASE("a launcher needs its time between two shots") {
    Yard yard;
    Object& launcher = Object::Create("launcher");
    launcher.SetPosition({0, 2, 0});
    auto& weapon = launcher.Add<weaponProjectile>();
    weapon.projectile = "effects/Grenade";
    yard.game.Run(50);
    weapon.Fire();
    weapon.Fire();
    CHECK(Object::FindAll<Projectile>().size() == 1);
    yard.game.Run(26);
    weapon.Fire();
    CHECK(Object::FindAll<Projectile>().size() == 2);
    yard.game.Run(100);
    CHECK(Object::FindAll<Projectile>().empty()); // both have hit the ground
    CHECK_FALSE(Object::Find("Body"));            // and nothing of them hangs in the air
}
