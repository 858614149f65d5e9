/*
 * Follows supplies from the call to the taking, in a game alone, in replays and in a room with
 * others. SupplyButtonClicked makes the crate at once, but its fall takes time, so tests run some
 * hundred frames before they look at one on the ground. Crates are held as Ref, which turns empty
 * when the object goes; that is how a test sees that one was taken or ran out. Replays come after
 * the play they show, and are sought by session times noted on the way.
 */
#include "game/world/level/SupplyCrate.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/session/Abilities.h"
#include "game/session/abilities/SupplyAbility.h"
#include "game/session/hud/Hud.h"
#include "game/session/hud/ProgressButton.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/world/level/SupplyPlace.h"
#include "platform/base/Calendar.h"
#include "platform/net/NetworkView.h"
#include "platform/net/Rooms.h"
#include "platform/physics/Collider.h"
#include "platform/physics/Gravity.h"
#include "platform/physics/Physics.h"
#include "platform/physics/RigidBody.h"
#include "platform/ui/WorldText.h"
#include "tests/support/Block.h"
#include "tests/support/Folders.h"
#include "tests/support/GameWithAnn.h"
#include "tests/support/PlayedLevel.h"
#include "tests/support/RoomGuests.h"
#include "tests/support/WideGround.h"

namespace {

/// A newcomer who roams the harbour.
struct Newcomer : PlayedLevel {
    Newcomer() : PlayedLevel("free") { Begin(); }

    // Runs frames until the condition holds, and ends the test if 3000 of them don't bring it
    // about. The condition is tried before the first frame and once more at the end, so it must
    // not change anything.
    template <class Condition>
    void Until(const Condition& isTrue) {
        for (int frame = 0; frame < 3000 && !isTrue(); ++frame) game.Run();
        REQUIRE(isTrue());
    }
};

// Looked up at each call, so it still works after a restart. The result isn't checked: a level
// that has the component must be there already.
SupplyAbility& Supplies() { return *Object::FindFirst<SupplyAbility>(); }

// A crate can be there and yet hidden, as another player's is once it has been taken here, so the
// view decides and not the object alone. An empty reference counts as not seen.
bool IsSeen(const Ref<Object>& crate) { return crate && crate->FindChild("View")->IsActive(); }

// Only sets the car down, 0.1 above the crate. The taking happens in the frames that follow, so
// callers have to run some.
void DriveTo(GameSession& session, const Object& crate) {
    session.rigidPlayer->Teleport(crate.Position() + Vector3::Up * 0.1f, {});
}

} // namespace

TEST_CASE("supplies come when they are called, once, and a replay shows it at any moment") {
    Newcomer player;
    GameSession* session = GameSession::instance.Get();
    player.game.Run(1500);
    CHECK_FALSE(Supplies().supplyCrate);
    Supplies().SupplyButtonClicked();
    REQUIRE(Supplies().supplyCrate);
    // The crate's object stands where the supplies will land, and only its child "Crate" comes
    // down from above. That is why the heights below are read from the child.
    const Vector3 place = Supplies().supplyCrate->Position();
    CHECK(Distance(place, session->playerCar->Position()) > 10);
    const float called = session->CurrentTime;

    // A pause has to stop the fall, too: 400 frames are enough to land, yet after these 200 the
    // crate must still be above 15.
    session->TogglePause();
    player.game.Run(200);
    CHECK(Supplies().supplyCrate->FindChild("Crate")->Position().y > 15);
    session->TogglePause();

    player.game.Run(400);
    CHECK(Supplies().supplyCrate->FindChild("Crate")->Position().y == doctest::Approx(place.y));
    DriveTo(*session, *Supplies().supplyCrate);
    player.Until([&] { return !Supplies().supplyCrate; });
    const float taken = session->CurrentTime;
    CHECK((session->abilities->nos.available == 30 && session->abilities->smoke.available == 30));
    Supplies().SupplyButtonClicked(); // too early
    player.game.Run(10);
    CHECK_FALSE(Supplies().supplyCrate);
    CHECK(Supplies().button->look == ProgressButton::Recovering);

    WatchReplay(player.game);
    // The order matters: after the first three moments it jumps back over the call, forward over
    // the crate's whole life, and back over the taking. A crate that only followed the recording
    // as it plays on would be wrong after one of these jumps.
    const struct {
        float time;
        bool isSeen;
    } moments[] = {{called - 1, false}, {called + 2, true}, {taken - 0.5f, true},
                   {called - 1, false}, {taken + 1, false}, {called + 1, true}};
    for (const auto& [time, isSeen] : moments) {
        CAPTURE(time);
        ReplayPlayer::Seek(time);
        player.game.Run(2);
        CHECK(IsSeen(Supplies().supplyCrate) == isSeen);
        if (isSeen) CHECK(Distance(Supplies().supplyCrate->Position(), place) < 1);
    }
    ReplayPlayer::Seek(taken - 0.5f);
    player.game.Run();
    CHECK_FALSE(Object::Find("Landed")); // the dust has settled
    // From half a second before the taking, 60 frames at speed 1 carry the replay over that
    // moment, so here the crate goes by playing on and not by a jump.
    session->speed = 1;
    player.game.Run(60);
    CHECK_FALSE(IsSeen(Supplies().supplyCrate));
    CHECK(session->abilities->nos.available == 20); // as the game began
}

TEST_CASE("crates at the level's own places hold one thing each, and cost the caller no more") {
    Newcomer player;
    GameSession& session = *GameSession::instance;
    player.game.Run(60);
    Supplies().SupplyButtonClicked();
    player.game.Run(2);
    std::vector<Ref<Object>> crates;
    for (SupplyCrate* const crate : Object::FindAll<SupplyCrate>())
        if (&crate->object != Supplies().supplyCrate.Get()) crates.emplace_back(&crate->object);
    REQUIRE(crates.size() == 3);
    // A reference into the crate's label, so it shows the new language without being fetched
    // again. It must not be read once that crate has been taken.
    const std::string& word = crates[0]->Get<SupplyCrate>()->name->text;
    const std::string before = word;
    Translations::SwitchLanguageTo(LanguageCode::AR);
    player.game.Run();
    CHECK(word != before);
    Translations::SwitchLanguageTo(LanguageCode::EN);
    player.game.Run(400);
    const int nos = session.abilities->nos.available, smoke = session.abilities->smoke.available;
    for (const Ref<Object>& crate : crates) {
        DriveTo(session, *crate);
        player.Until([&] { return !crate; });
    }
    // Three crates, but only 10 more of each of these: one holds nos, one smoke, and the third
    // something else.
    CHECK(session.abilities->nos.available == nos + 10);
    CHECK(session.abilities->smoke.available == smoke + 10);
    CHECK(Supplies().SupplyShare() < 1);
}

TEST_CASE("no crate goes to a car that isn't there, as when its driver has left in a replay") {
    Newcomer player;
    player.game.Run(60);
    Supplies().SupplyButtonClicked();
    player.game.Run(400);
    const Ref<Object> crate = Supplies().supplyCrate;
    // The same car at the same spot is tried twice, first switched off and then on, so that
    // nothing but its being active can decide.
    NetworkRigidbody* const gone = NetworkRigidbody::Make("WindRacer", Pose(crate->Position() + Vector3::Up * 0.1f));
    gone->object.SetActive(false);
    player.game.Run(5);
    CHECK(IsSeen(crate));
    gone->object.SetActive(true);
    player.game.Run(5);
    CHECK_FALSE(IsSeen(crate));
}

TEST_CASE("a replay that jumps over the moment when a crate was taken doesn't show it any more") {
    Newcomer player;
    GameSession& session = *GameSession::instance;
    player.game.Run(60);
    Supplies().SupplyButtonClicked();
    player.game.Run(400);
    const auto crates = [] {
        std::vector<Ref<Object>> seen;
        for (SupplyCrate* const crate : Object::FindAll<SupplyCrate>())
            if (IsSeen(&crate->object)) seen.emplace_back(&crate->object);
        return seen;
    };
    const std::vector<Ref<Object>> all = crates();
    REQUIRE(all.size() == 4);
    // An iterator into all, whose references turn empty when their crates go; by this *first tells
    // below that its crate has been taken.
    const auto first = std::ranges::find_if(all, [](const auto& one) { return one != Supplies().supplyCrate; });
    const float before = session.CurrentTime;
    DriveTo(session, **first);
    player.Until([&] { return !*first; });
    // Puts time between the taking and the moment noted next, so that after - 0.5 still lies
    // behind the taking, while before - 0.5 lies ahead of it.
    player.game.Run(100);
    const float after = session.CurrentTime;

    WatchReplay(player.game);
    const float end = ReplayPlayer::Instance().lastTime;
    for (const auto& [time, count] :
         {std::pair(after - 0.5f, 3u), {before - 0.5f, 4u}, {after - 0.5f, 3u}, {end, 3u}}) {
        CAPTURE(time);
        ReplayPlayer::Seek(time);
        player.game.Run(2);
        CHECK(crates().size() == count);
        CHECK_FALSE(Object::Find("SuppliesTaken")); // nor that it is being taken
    }
}

TEST_CASE("a replay that goes back from the second supplies to the first ones shows those") {
    Newcomer player;
    GameSession& session = *GameSession::instance;
    float called[2];
    for (float& time : called) {
        player.game.Run(100);
        Supplies().SupplyButtonClicked();
        REQUIRE(Supplies().supplyCrate);
        time = session.CurrentTime;
        // Short enough to wait for, yet longer than the 5 after each call at which the replay
        // looks.
        Supplies().supplyCrate->Get<SupplyCrate>()->lasts = 8;
        player.Until([] { return !Supplies().supplyCrate; }); // nobody takes them
    }
    WatchReplay(player.game);
    for (const float time : {called[0] + 5, called[1] + 5, called[0] + 5, called[0] - 1}) {
        CAPTURE(time);
        ReplayPlayer::Seek(time);
        player.game.Run(2);
        const auto crates = Object::FindAll<SupplyCrate>();
        const auto seen = std::ranges::count_if(crates, [](SupplyCrate* crate) { return IsSeen(&crate->object); });
        // Four are the called crate and the three at the level's own places, which come with the
        // call. More would mean that the first set had stayed on beside the second.
        CHECK(seen == (time > called[0] ? 4 : 0));
    }
}

TEST_CASE("supplies land before a car that has left the road, too") {
    PlayedLevel level("free");
    const GameSession& session = level.Begin("track1");
    session.rigidPlayer->Teleport({200, 5.5f, -237}, Quaternion::Euler({0, 310, 0}));
    level.game.Run(30);
    Supplies().SupplyButtonClicked();
    REQUIRE(Supplies().supplyCrate);
    CHECK(Distance(Supplies().supplyCrate->Position(), session.playerCar->Position()) > 15);
}

TEST_CASE("supplies land before a car that hangs overhead, too") {
    PlayedLevel level("free");
    const GameSession& session = level.Begin("StarDrum");
    // Looks up from inside the drum for the ground overhead. The car is then put 0.3 below the hit
    // and turned upright by the gravity there, so that it hangs from the ceiling as if it drove on
    // it.
    const auto ceiling = Physics::Raycast({0, 150, 10}, Vector3::Up, 200, {.layers = MaskOf("ground")});
    REQUIRE(ceiling);
    session.rigidPlayer->Teleport(ceiling->point - Vector3::Up * 0.3f, Gravity::UprightAt(ceiling->point));
    level.game.Run(30);
    Supplies().SupplyButtonClicked();
    REQUIRE(Supplies().supplyCrate);
    CHECK(Distance(Supplies().supplyCrate->Position(), session.playerCar->Position()) > 15);
}

TEST_CASE("who calls supplies at speed finds them before him, also where the road bends away") {
    PlayedLevel level("free");
    GameSession& session = level.Begin("AirportRizid");
    const Object& car = *session.playerCar;
    MakeBlock(car.ToWorld({0, 0, 40}), {10, 20, 1}, "wall").SetRotation(car.Rotation()); // the road bends there
    session.rigidPlayer->rigidbody()->SetVelocity(car.Forward() * 40);
    level.game.Run(20);
    Supplies().SupplyButtonClicked();
    REQUIRE(Supplies().supplyCrate);
    // Farther than the wall, which stood 40 ahead at the start: an obstacle must not bring the
    // supplies close to a fast car.
    CHECK(Distance(Supplies().supplyCrate->Position(), car.Position()) > 60);
}

TEST_CASE("who calls supplies at speed finds them before him in a drum, too") {
    PlayedLevel level("free");
    const GameSession& session = level.Begin("StarDrum");
    const Object& car = *session.playerCar;
    session.rigidPlayer->rigidbody()->SetVelocity(car.Forward() * 40);
    level.game.Run(20);
    Supplies().SupplyButtonClicked();
    REQUIRE(Supplies().supplyCrate);
    // Measured along the car's own axes: z is the way ahead, x the offset to the side. The height
    // is left open, since the ground of a drum curves up ahead.
    const Vector3 way = car.ToLocal(Supplies().supplyCrate->Position());
    CHECK(way.z > 60);
    CHECK(std::abs(way.x) < 5);
}

TEST_CASE("who calls supplies at full speed and drives straight on takes them, and doesn't pass below them") {
    const Pose straight({168, 2.1f, 149.3f}, Quaternion::Euler({0, 270, 0}));
    const struct {
        const char* place;
        float speed;
        std::optional<Pose> start;
    } drives[] = {{"AirportRizid", 42, {}}, {"SkiVarnoRizid", 42, {}}, {"track1", 70, straight}};
    for (const auto& [place, speed, start] : drives) {
        CAPTURE(place);
        PlayedLevel level("free");
        const GameSession& session = level.Begin(place);
        if (start) session.rigidPlayer->Teleport(start->position, start->rotation);
        const auto drive = [&, metresPerSecond = speed](int frames) {
            for (; frames > 0; --frames) {
                // Set anew before each frame, so that neither friction nor a bump slows the car
                // for long. The direction is taken anew as well and follows wherever the car
                // points.
                session.rigidPlayer->rigidbody()->SetVelocity(session.playerCar->Forward() * metresPerSecond);
                level.game.Run();
            }
        };
        drive(10);
        Supplies().SupplyButtonClicked();
        REQUIRE(Supplies().supplyCrate);
        drive(150);
        CHECK_FALSE(Supplies().supplyCrate);
        // Tells taking from mere vanishing: a crate that had run out would be gone as well, but
        // would have added nothing.
        CHECK(session.abilities->nos.available == 30);
    }
}

TEST_CASE("who calls supplies before a place of the level's own gets all of them, not only what that one has") {
    PlayedLevel level("free");
    const GameSession& session = level.Begin("SoccerRizid");
    // Turned by 180 degrees, the car at z 12 looks towards -z, so the level's place at -30 lies 42
    // straight ahead.
    session.rigidPlayer->Teleport({0, 0.1f, 12}, Quaternion::Euler({0, 180, 0}));
    level.game.Run(30);
    REQUIRE(SupplySpawnPoint::At({0, 0, -30}));
    Supplies().SupplyButtonClicked();
    REQUIRE(Supplies().supplyCrate);
    CHECK_FALSE(SupplySpawnPoint::At(Supplies().supplyCrate->Position(), 5));
}

TEST_CASE("the supplies' button tells how long the next ones take, by the servers' clock") {
    Newcomer player;
    NetworkLobby::SetServerTime(std::to_string(Calendar::Milliseconds() + 100'000'000)); // his own is a day behind
    const SupplyAbility& supplies = Supplies();
    // 3:20 hours of a wait of 8 are over, which leaves 4:40. By the player's own clock,
    // 100,000,000 ms or 27:46:40 hours behind, the last use would still lie in the future.
    const std::int64_t then = NetworkLobby::ServerTime() - (3 * 60 + 20) * 60 * 1000;
    PlayerPrefsWrapper::SetString("supply_last_use", std::to_string(then));
    CHECK(supplies.SupplyTimeLeft() == "4:40:0");
    player.game.Run();
    CHECK(supplies.button->label->object.IsActive());
    PlayerPrefsWrapper::SetString("supply_last_use", "0");
    player.game.Run();
    CHECK_FALSE(supplies.button->label->object.IsActive());
    // The servers' time is set through a static call and would otherwise stay ahead for tests that
    // run later in the same process.
    NetworkLobby::SetServerTime(std::to_string(Calendar::Milliseconds()));
}

TEST_CASE("who begins again before he has reached his supplies can call them again") {
    Newcomer player;
    GameSession& session = *GameSession::instance;
    player.game.Run(60);
    Supplies().SupplyButtonClicked();
    const Ref<Object> first = Supplies().supplyCrate;
    REQUIRE(first);
    GUIManager::instance->Restart();
    // The old crate has to be gone as well, since gameStarted alone could still be true from the
    // run before.
    player.Until([&] { return session.gameStarted && !first; });
    player.game.Run(60);
    Supplies().SupplyButtonClicked();
    CHECK(Supplies().supplyCrate);
}

TEST_CASE("all in a room see supplies, and whoever reaches them first has them") {
    TestFolder folder;
    TestGame game;
    RunningRooms rooms;
    Company company{rooms.server.Address(), {"ann"}};
    RoomGuest& ann = company[0];
    // The guests and the game have to move on together, so each round of waiting also runs a frame
    // on this side.
    const auto until = [&](const auto& isTrue) {
        return company.Until([&] {
            game.Run();
            return isTrue();
        });
    };
    Content::Open(CONTENT);
    MakeWideGround();
    Rooms::Client().Connect(rooms.server.Address(), {"game", "3.0", PassOf("game")});
    REQUIRE(until([] { return Rooms::AreConnected(); }));
    Rooms::Client().JoinRoom("house");
    REQUIRE(until([] { return Rooms::AreWeInside(); }));
    Object::Spawn("world/Level");
    GameSession& session = *GameSession::instance;
    session.isFreeMode = true;
    GameManager::Instance(); // keeps the log
    session.Drive(*Object::Spawn("StreetComet", Pose({0, 0.1f, 0})));
    game.Run(30);

    Supplies().SupplyButtonClicked();
    REQUIRE(Supplies().supplyCrate);
    const int own = Supplies().supplyCrate->Get<NetworkView>()->id;
    CHECK(until([&] { return ann.Heard(Text("SupplyCrate ", own)); }));

    const int view = ann.client.NewView();
    ann.client.Create(view, "SupplyCrate", Pose({0, 0, -60}));
    // The id is the same on both sides, so Ann's crate is found here by the number she made it
    // with.
    REQUIRE(until([&] { return NetworkView::Find(view); }));
    const Ref<Object> anns = &NetworkView::Find(view)->object;
    game.Run(300);
    CHECK(IsSeen(anns));
    DriveTo(session, *anns);
    CHECK(until([&] { return session.abilities->nos.available == 10; }));
    CHECK(Supplies().SupplyShare() == 1); // who has called them waits for the next
    game.Run(5);
    CHECK((anns && !IsSeen(anns))); // it is hers to end
    ann.client.Destroy(view);
    CHECK(until([&] { return !anns; }));
}

TEST_CASE("another player takes supplies where he drives, not where his copy does") {
    GameWithAnn both;
    MakeWideGround();
    Object::Spawn("world/Level");
    GameSession& session = *GameSession::instance;
    session.isFreeMode = true;
    GameManager::Instance(); // keeps the log
    session.Drive(*Object::Spawn("StreetComet", Pose({30, 0.1f, 0})));
    both.game.Run(30);
    Supplies().SupplyButtonClicked();
    const Ref<Object> crate = Supplies().supplyCrate;
    REQUIRE(crate);
    both.game.Run(300);

    // This moves Ann's car only as it is shown here. It stands on the crate for 30 frames and
    // takes nothing, because a copy's place doesn't count.
    both.ShowCar().Teleport(crate->Position() + Vector3::Up * 0.1f, {});
    both.game.Run(30);
    CHECK(IsSeen(crate));
    CHECK(Supplies().SupplyShare() == 1);
    // Her own side decides, and its call names the crate by the view's id. Only then does the
    // crate go, and the share, which stayed at 1 while it stood there, falls below 1.
    both.Call<&Supplysupport::TakeCrate>(crate->Get<NetworkView>()->id);
    CHECK(both.Until([&] { return !crate; }));
    CHECK(Supplies().SupplyShare() < 1);
}
