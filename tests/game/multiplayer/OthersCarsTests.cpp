/*
 * Checks how a player's car and its copy in another player's game stay alike. A GameWithAnn holds
 * the game under test and a guest, ann, who share a room. Mostly ann speaks: Tell sends a package
 * with her car's place and inputs, Call sends a single remote call, and the copy made by ShowCar
 * must follow. The last test turns this round: the game's own car acts, and the guests are asked
 * by name which calls they have heard. Messages take time, so the tests wait with Until before
 * they check.
 */
#include "game/cars/NetworkRigidbody.h"
#include "game/cars/addons/AxleSupport.h"
#include "game/cars/addons/CarDamage.h"
#include "game/cars/addons/CarDirt.h"
#include "game/cars/addons/CarLOD.h"
#include "game/cars/addons/CarSmoke.h"
#include "game/cars/addons/CarVisuals.h"
#include "game/cars/addons/VudoZiv.h"
#include "game/cars/physics/CarPhysicsController.h"
#include "game/cars/physics/CarSettings.h"
#include "game/cars/physics/CarTyrePuncher.h"
#include "game/core/DataCompressor.h"
#include "game/garage/looks/BodyTexture.h"
#include "game/garage/looks/CarLooks.h"
#include "game/session/GameSession.h"
#include "game/world/animals/Eagle.h"
#include "platform/net/NetworkView.h"
#include "platform/net/Rooms.h"
#include "platform/ui/WorldText.h"
#include "tests/support/GameWithAnn.h"
#include "tests/support/WideGround.h"

TEST_CASE("another player's car is where he says, does what he does, and goes with him") {
    GameWithAnn both;
    MakeWideGround();
    NetworkRigidbody& copy = both.ShowCar();
    const CarControl& car = *copy.object.Get<CarControl>();
    // The inner parentheses are needed: doctest splits the expression it gets and does not take a
    // bare &&.
    CHECK((!copy.IsMine && NetworkView::IsCopy(copy.object)));

    const CarPackage package{.position = {30, 0.1f, 5},
                             .rotation = DataCompressor::Compress(Quaternion()),
                             .inputs = DataCompressor::MakeInt(255, 0, 0, 0),
                             .flags = 0b110010}; // visible, siren, horn
    CHECK(both.Until([&] {
        // Ann repeats the package on each pass, as the copy may need several to come within 0.1 of
        // the place she tells.
        both.Tell(package);
        return car.honkHorn && Distance(copy.object.Position(), package.position) < 0.1f;
    }));
    // From the bytes 255, 0, 0, 0 the motor reads 1 and the steering -1: for steering, a byte of 0
    // is one end of the range, not its middle.
    CHECK((car.motorInput == 1 && car.steerInput == -1 && car.sirenOn && !car.lightsOn));

    const auto& visuals = *copy.object.Get<CarVisuals>();
    const auto& nitrous = *copy.object.Get<CarPhysicsController>();
    both.Call<&CarVisuals::Hit>(Vector3(0, 0.5f, 2), Vector3(0, 0, -9));
    CHECK(both.Until([&] { return visuals.localImpactVelocity.z == -9; }));
    both.Call<&CarPhysicsController::ChangeStateRPC>(3);
    both.Call<&CarSmoke::ApplySmokeRPC>(2.0f, std::string());
    both.Call<&CarDirt::BeAsDirty>(0.5f, Vector3(0.8f, 0.7f, 0.5f));
    both.Call<&CarTyrePuncher::carPuncher>(2);
    // Waits for the last of the four calls only. The effects of the other three are then checked
    // without waiting, which relies on calls arriving in the order in which they were sent.
    CHECK(both.Until([&] { return copy.object.Get<CarTyrePuncher>()->BurstTyres() == 1; }));
    CHECK(copy.object.Get<CarDirt>()->amount > 0.4f);
    CHECK(copy.object.Get<CarSmoke>()->IsRunning());
    CHECK(nitrous.carPhysicsState() == CarPhysicsController::CarPhysicsState::Noose);

    copy.object.Send("ChangeState", CarPhysicsController::CarPhysicsState::Normal); // only ann can end it
    CHECK(nitrous.carPhysicsState() == CarPhysicsController::CarPhysicsState::Noose);

    VudoZiv& stereo = *copy.object.GetInChildren<VudoZiv>();
    stereo.object.Send("OnPress", true); // and so is her music
    CHECK_FALSE(stereo.object.Get<AudioSource>()->IsPlaying());

    // A Ref turns empty when its object is gone, so it can still be asked after ann has left. The
    // plain references above must not be used from then on.
    const Ref<NetworkRigidbody> seen = &copy;
    both.ann.client.LeaveRoom();
    CHECK(both.Until([&] { return !seen; }));
}

TEST_CASE("another player's car drives the wheels that he has chosen") {
    GameWithAnn both;
    MakeWideGround();
    Object& copy = both.ShowCar().object;
    copy.Add<AxleSupport>();
    // The bit 0b1000 stands for the rear axle alone. It is set and then cleared again, since a car
    // that has all wheels driven from the start would meet the first round without obeying.
    for (const bool drivesAll : {true, false, true}) {
        const CarPackage package{.rotation = DataCompressor::Compress(Quaternion()), .flags = drivesAll ? 0 : 0b1000};
        const int axle = drivesAll ? CarSettings::All : CarSettings::Rear;
        REQUIRE(both.Until([&] {
            both.Tell(package);
            return copy.Get<CarSettings>()->tractionAxle == axle;
        }));
    }
}

TEST_CASE("cars that stand about have their own paint also among players") {
    // Not used again: it is here so that the pickup spawns while the game shares a room with ann.
    const GameWithAnn both;
    Object& pickup = *Object::Spawn("world/FuelPickup");
    CHECK(pickup.Get<SetTextureFromPlayerPref>()->Lacquer()->color == ColorFromLook("color_c01010"));
}

TEST_CASE("who looks on reads the others' names, until he has a seat and looks for cones") {
    GameWithAnn both;
    MakeWideGround();
    GameSession& session = Object::Create("MAIN").Add<GameSession>();
    session.isWatcher = true;
    const Ref<WorldLabel>& name = both.ShowCar().object.Get<CarLOD>()->playerName;
    REQUIRE(both.Until([&] { return name && name->text == "ann"; }));
    // The same event is raised twice and only isWatcher differs, so the label goes because of the
    // seat, not because of the start alone.
    Playing::begins.Raise();
    both.game.Run();
    CHECK(name);
    session.isWatcher = false;
    Playing::begins.Raise();
    both.game.Run();
    CHECK_FALSE(name);
}

TEST_CASE("the eagle sits on the same car for everybody") {
    GameWithAnn both;
    MakeWideGround();
    Object::Spawn("world/Level");
    Object::Spawn("world/Eagle");
    Object& own = *Object::Spawn("StreetComet", Pose({10, 0.1f, 0}));
    GameSession::instance->Drive(own);
    both.game.Run(3 * 50);
    NetworkRigidbody& copy = both.ShowCar();
    const auto isOn = [](const Object& car) { return Eagle::instance->WasCalledTo(*car.FindChild("Falconsit")); };
    both.game.Run(20 * 50);
    CHECK(isOn(own)); // ann's car has stopped later, but she must say so
    both.Call<&EagleCall::CallEagle>();
    CHECK(both.Until([&] { return isOn(copy.object); }));
    both.Call<&EagleCall::SendEagleAway>();
    CHECK(both.Until([&] { return !isOn(copy.object); }));
}

TEST_CASE("others hear what a player does with his car, and who comes later sees the damage") {
    GameWithAnn both;
    MakeWideGround();
    Object::Spawn("world/Eagle");
    NetworkRigidbody& body = *Object::Spawn("StreetComet", Pose({0, 0.1f, 0}))->Get<NetworkRigidbody>();
    both.game.Run();
    body.ShowToOthers("StreetComet", CarLooks::OfPlayer(body.CarName));
    const auto hears = [&](RoomGuest& guest, const char* name) {
        return both.Until([&] { return guest.HeardOf(name); });
    };
    CHECK(hears(both.ann, "StreetComet"));
    body.object.Get<CarSmoke>()->ApplySmoke(2);
    CHECK(hears(both.ann, "ApplySmokeRPC"));
    body.object.Send("ChangeState", CarPhysicsController::CarPhysicsState::Noose);
    CHECK(hears(both.ann, "ChangeStateRPC"));
    body.object.GetInChildren<VudoZiv>()->ChangeSong();
    CHECK(hears(both.ann, "playVudoZiv"));
    // These changes are made before bob exists, so what he hears of them below must be told to him
    // when he joins.
    body.object.Get<CarDamage>()->Dent({0, 0.5f, 2}, {0, 0, -0.2f});
    body.object.Get<CarTyrePuncher>()->carPuncher(1);
    body.object.Get<CarDirt>()->amount = 0.5f;
    body.object.Get<EagleCall>()->CallEagle();

    RoomGuest bob("bob", both.rooms.server.Address());
    REQUIRE(PlayUntil({&bob}, [&] { return bob.Heard("connected"); }));
    bob.client.JoinRoom("house");
    REQUIRE(PlayUntil({&bob}, [&] {
        // PlayUntil is given only bob, so the game has to be run by hand here to answer him.
        both.game.Run();
        return bob.HeardOf("carPuncher");
    }));
    CHECK(bob.HeardOf("Dent"));
    CHECK(bob.HeardOf("playVudoZiv"));
    CHECK(bob.HeardOf("BeAsDirty"));
    CHECK(bob.HeardOf("CallEagle"));
}
