#include "game/cars/NetworkRigidbody.h"
#include "game/world/effects/FlickerLight.h"
#include "game/world/effects/TallGrass.h"
#include "game/world/effects/UnderwaterPostEffects.h"
#include "game/world/effects/Weather.h"
#include "platform/render/Camera.h"
#include "platform/render/LightCone.h"
#include "platform/render/Sky.h"
#include "tests/support/Folders.h"
#include "tests/support/TestGame.h"
#include "tests/support/WideGround.h"

static DrawList Seen(Visible& visible) {
    DrawList list;
    visible.AddTo(list);
    return list;
}

namespace {

struct Snowfall {
    Snowfall() {
        Content::Open(CONTENT);
        eye.Add<Camera>();
        snow.picture = FindTexture("effects/glow");
    }

    TestGame game;
    Object& eye = Object::Create("eye");
    Weather& snow = Object::Create("snow").Add<Weather>();
};

} // namespace

TEST_CASE("what drifts along the ground fades into it also in simple pictures, instead of being cut off in a line") {
    Snowfall fall;
    fall.snow.hugsGround = true;
    fall.eye.SetPosition({0, 5, 0});
    fall.game.Run();
    DrawList list;
    list.isSimple = true;
    fall.snow.AddTo(list);
    CHECK(list.billboards.at(0).billboards.at(0).ground == doctest::Approx(3)); // where none is found: below the eye
}

TEST_CASE("snow is everywhere round the eye and doesn't travel with it") {
    Snowfall fall;
    auto& [game, eye, snow] = fall;
    snow.wind = {};
    snow.sway = 0;
    game.Run();

    const auto places = [&](const Vector3& from) {
        eye.SetPosition(from);
        std::vector<Vector3> all;
        const DrawList list = Seen(snow);
        for (const Billboard& flake : list.billboards.at(0).billboards) all.push_back(flake.position);
        REQUIRE(int(all.size()) == snow.count);
        Bounds bounds;
        for (const Vector3& at : all) bounds.Add(at - from);
        const Vector3 size = bounds.high - bounds.low, middle = bounds.Middle();
        CHECK(Distance(size, snow.box) < 1);
        CHECK(middle.Length() < 1);
        return all;
    };
    const std::vector<Vector3> before = places({500, 10, -300}), after = places({504, 10, -300});
    int stayed = 0, rightOfEye = 0;
    for (int i = 0; i < snow.count; ++i) {
        stayed += Distance(before[i], after[i]) < 0.01f;
        rightOfEye += after[i].x > 504;
    }
    CHECK(stayed == doctest::Approx(snow.count * 0.9).epsilon(0.05)); // a tenth was left behind
    CHECK(rightOfEye == doctest::Approx(snow.count * 0.5).epsilon(0.1));
}

TEST_CASE("no snow falls under a roof") {
    Snowfall fall;
    auto& [game, eye, snow] = fall;
    Object& roof = Object::Create("roof");
    roof.SetWorldPose({{3, 0, 0}, Quaternion::Euler({0, 90, 0})});
    roof.Add<Shelter>().size = {4, 6, 10};
    game.Run();
    const DrawList list = Seen(snow);
    const auto& flakes = list.billboards.at(0).billboards;
    CHECK(int(flakes.size()) < snow.count);
    const auto isUnder = [](const Billboard& flake) {
        const Vector3& at = flake.position;
        return std::abs(at.x - 3) < 4.9f && std::abs(at.y) < 2.9f && std::abs(at.z) < 1.9f;
    };
    CHECK(std::ranges::none_of(flakes, isUnder));
}

TEST_CASE("no snow falls below the water") {
    Snowfall fall;
    auto& [game, eye, snow] = fall;
    Object::Create("sky").Add<Sky>();
    Object::Create("surface").Add<UnderwaterPostEffects>();
    for (const int height : {1, -1, 1}) {
        eye.SetPosition({0, float(height), 0});
        game.Run();
        CHECK(Seen(snow).billboards.empty() == (height < 0));
    }
}

TEST_CASE("high grass stands in lawns only, the same whenever one comes back, and lies flat below cars") {
    TestGame game;
    Content::Open(CONTENT);
    MakeWideGround();
    Object& lawn = Object::Create("lawn");
    auto& box = lawn.Add<BoxCollider>();
    box.size = {200, 2, 400}; // for x above 0
    box.center = {100, -0.9f, 0};
    box.surface = FindSurface("Grass");
    Object& eye = Object::Create("eye");
    eye.Add<Camera>();
    eye.SetPosition({0, 2, 0});
    auto& grass = Object::Create("grass").Add<TallGrass>();
    grass.tuft = FindModel("props/grassTuft");
    grass.grows = box.surface;
    game.Run();

    const DrawList first = Seen(grass);
    const std::size_t seen = first.meshes.size();
    CHECK(seen > 200);
    for (const MeshCopy& tuft : first.meshes) {
        CHECK(tuft.pose.position.x >= 0);
        CHECK(tuft.pose.position.y == doctest::Approx(0.1f));
    }
    eye.SetPosition({-100, 2, 0});
    game.Run();
    CHECK(Seen(grass).meshes.empty());
    eye.SetPosition({0, 2, 0});
    game.Run();
    CHECK(Seen(grass).meshes.size() == seen);

    const Vector3 car = first.meshes.front().pose.position;
    Object::Create("car").Add<NetworkRigidbody>().object.SetPosition(car);
    game.Run();
    for (const MeshCopy& tuft : Seen(grass).meshes) {
        const float height = tuft.scale.y / tuft.scale.x, level = (tuft.pose.rotation * Vector3::Up).y;
        CHECK((height < 0.3f) == (Distance(tuft.pose.position, car) < 1.7f));
        CHECK(level > 0.9f); // or it would turn from the sun, and be black
    }
}

TEST_CASE("two fires beside each other don't flicker as one") {
    TestGame game;
    std::array<LightCone*, 2> fires{};
    for (LightCone*& fire : fires) {
        fire = &Object::Create("fire").Add<LightCone>();
        fire->object.Add<FlickerLight>();
    }
    float apart = 0;
    for (int i = 0; i < 20; ++i) {
        game.Run(5);
        apart = std::max(apart, std::abs(fires[0]->strength - fires[1]->strength));
    }
    CHECK(apart > 0.1f * fires[0]->strength);
}
