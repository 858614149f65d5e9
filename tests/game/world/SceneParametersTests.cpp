/*
 * Checks how things stored by name in a level reach what stands in it: parameters, materials, glow
 * maps and the pools of light below lamps. The tests build small scenes by hand and fill in the
 * components before any frame runs, so that these find their settings from the first frame on.
 * Pointers to the original materials are kept aside, to show that a thing was given a material of
 * its own and the shared one was left alone.
 */
#include "game/world/effects/LightPools.h"
#include "game/world/level/ChangeLightmap.h"
#include "game/world/level/SceneParameters.h"
#include "game/world/level/WaterMovement.h"
#include "platform/render/MeshRenderer.h"
#include "platform/render/Sky.h"
#include "platform/render/StillModel.h"
#include "tests/support/TestGame.h"

TEST_CASE("levels answer by the names of their parameters") {
    TestGame game;
    CHECK_FALSE(SceneParameters::ParamExist("Snow"));
    CHECK(SceneParameters::Instance().TurboSpeed == 0);
    // Instance() stands on an object of this name by now. It has to go at once, or there would be
    // two sets of parameters and the static calls below might not answer from the level's.
    Object::Find("Scene Parameters")->DestroyNow();

    auto& level = Object::Create("level").Add<SceneParameters>();
    level.parameters["Sun"] = "";
    level.parameters["Snow"] = "deep";
    level.colorParameter["Snow"] = Color::White;
    level.colorParameter["Sand"] = {1, 0.8f, 0.5f};
    CHECK(SceneParameters::ParamExist("Sun"));
    CHECK_FALSE(SceneParameters::ParamExist("snow"));
    CHECK(std::get<std::string>(SceneParameters::ParamValue("Snow")) == "deep"); // texts go first
    CHECK(std::get<Color>(SceneParameters::ParamValue("Sand")).b == 0.5f);
    CHECK(SceneParameters::ParamValue("Ice").index() == 0);
}

TEST_CASE("marked things wear the level's own material") {
    TestGame game;
    auto& level = Object::Create("level").Add<SceneParameters>();
    level.materialParameters["FuraiMaterial"].metal = 1;
    Object& thing = Object::Create("thing");
    const auto usual = std::make_shared<Material>();
    thing.Add<MeshRenderer>().parts = {{std::make_shared<Mesh>(), usual}, {std::make_shared<Mesh>(), usual}};
    thing.Add<LoadSceneSpecificMaterial>();
    game.Run();
    CHECK(thing.Get<MeshRenderer>()->parts[0].material->metal == 1);
    CHECK(thing.Get<MeshRenderer>()->parts[1].material == usual);
}

TEST_CASE("ripples drift over water that moves, and over no other") {
    TestGame game;
    const auto still = std::make_shared<Material>();
    Object& pond = Object::Create("pond");
    pond.Add<MeshRenderer>().parts = {{std::make_shared<Mesh>(), still}};
    pond.Add<WaterMovement>().speed = 0.5f;
    // Looks the material up anew at each call, as the pond may wear another than the one it was
    // given.
    const auto drifted = [&] { return pond.Get<MeshRenderer>()->parts[0].material->textureOffset.x; };
    game.Run();
    const float first = drifted();
    game.Run(50);
    // 50 frames at a speed of 0.5 move it by 0.5, so a frame lasts 0.02 seconds here.
    CHECK(drifted() - first == doctest::Approx(0.5));
    CHECK(still->textureOffset.x == 0);
}

TEST_CASE("in the evening a level has another sky, lit windows, and no sun") {
    TestGame game;
    Object& level = Object::Create("level");
    level.Add<SceneParameters>().parameters["Sun"] = "";
    const Sky& sky = level.Add<Sky>();
    StillModel& houses = level.Add<StillModel>();
    for (const char* name : {"wall", "roof"}) {
        const auto material = std::make_shared<Material>();
        material->name = name;
        houses.parts.push_back({"house", {std::make_shared<Mesh>(), material}, {}});
    }
    const MaterialPtr wall = houses.parts[0].shown.material;
    auto& evening = Object::Create("evening").Add<ChangeLightmap>();
    evening.daylight.sunStrength = 1;
    // The key is the material's name: both parts are called "house", so only the material tells
    // wall from roof.
    evening.newLightmap["wall"] = Texture::OneColor(Color::White);
    game.Run();
    CHECK(sky.daylight.sunStrength == 1);
    CHECK(houses.parts[0].shown.material->glowMap == evening.newLightmap["wall"]);
    CHECK_FALSE(houses.parts[1].shown.material->glowMap);
    CHECK_FALSE(wall->glowMap); // the model looks as before to who loads it next
    CHECK_FALSE(SceneParameters::ParamExist("Sun"));
}

TEST_CASE("light lies below each lamp of a level, of however many parts it consists") {
    TestGame game;
    Content::Open(CONTENT);
    StillModel& street = Object::Create("street").Add<StillModel>();
    const Model::Part part{std::make_shared<Mesh>(), std::make_shared<Material>()};
    for (const auto& [name, x] : {std::pair("lamp_1", 0.0f), {"lamp_1", 0.0f}, {"tree_1", 5.0f}, {"lamp_2", 20.0f}})
        street.parts.push_back({name, part, Pose({x, 0, 0})});
    auto& light = Object::Create("light").Add<LightPools>();
    light.lamps = "lamp_";
    light.below = {0, 0, 3};
    light.size = {4, 4};
    game.Run();
    DrawList list;
    light.AddTo(list);
    // Two pools of 6 corners each: the two parts named lamp_1 count as one lamp, and tree_1 lacks
    // the prefix.
    REQUIRE(list.loose.at(0).corners.size() == 12);
    CHECK(list.loose[0].corners[0].position == Vector3(-2, 0, 1));
    // The lamp at x 20, moved by (0, 0, 3), less half the size of 4 both ways: 20 - 2 = 18 and 3 -
    // 2 = 1.
    CHECK(list.loose[0].corners[6].position == Vector3(18, 0, 1));
}
