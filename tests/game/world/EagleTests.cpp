#include "game/world/animals/Eagle.h"

#include "game/backend/gamedata/GameData.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "tests/support/Folders.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestGame.h"
#include "tests/support/WideGround.h"

TEST_CASE("the eagle comes to a car that stands still, once counts, and leaves when it drives on") {
    GameData::DestroyAll();
    TestFolder folder;
    TestGame game;
    Content::Open(CONTENT);
    MakeWideGround();
    for (int i = 1; i <= 3; ++i) {
        Object::Create("eagleLand_" + std::to_string(i)).SetPosition({i * 30.0f, -0.9f, 60});
        Object::Create("eagleFly_" + std::to_string(i)).SetPosition({i * 20.0f, 30, 20});
    }
    Object::Spawn("world/Level");
    Object::Spawn("world/Eagle");
    GameSession& session = *GameSession::instance;
    session.Drive(*Object::Spawn("StreetComet", Pose({0, 0.1f, 0})));
    game.Run(12 * 50);
    CHECK_FALSE(Eagle::instance->IsSeated()); // it waits a while
    game.Run(25 * 50);
    const Object& seat = *session.playerCar->FindChild("Falconsit");
    REQUIRE(Eagle::instance->IsSeated());
    CHECK(Distance(Eagle::instance->object.Position(), seat.Position()) < 0.1f);
    CHECK(GameData::Current().done_FalconSitsOnCarHood);

    Playing::begins.Raise(); // a new game, in which the car still stands there
    game.Run();
    CHECK_FALSE(Eagle::instance->IsSeated());
    game.Run(25 * 50);
    CHECK(Eagle::instance->IsSeated());

    Object& other = *Object::Spawn("StreetComet", Pose({8, 0.1f, 0}));
    game.Run(25 * 50);
    CHECK(Eagle::instance->WasCalledTo(*other.FindChild("Falconsit"))); // it comes to whoever called last
    session.rigidPlayer->Teleport({5, 0.1f, 0}, {});
    game.Run(100);
    CHECK(Eagle::instance->WasCalledTo(*other.FindChild("Falconsit"))); // whom the first one doesn't rob of it
    other.DestroyNow();
    game.Run(100);
    CHECK_FALSE(Eagle::instance->IsSeated());
    CHECK(Eagle::instance->object.Position().y > 2);
    session.playerCar->DestroyNow(); // nobody misses it
    game.Run(30 * 50);
    CHECK(Eagle::instance->object.Position().z == 60);
    CHECK(std::abs(Eagle::instance->object.Position().y) < 0.05f); // on the ground, not in it
    GameData::DestroyAll();
}
