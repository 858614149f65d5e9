#include "game/world/level/SceneParameters.h"
#include "tests/support/TestGame.h"

TEST_CASE("levels answer by the names of their parameters") {
    TestGame game;
    CHECK_FALSE(SceneParameters::ParamExist("Snow"));
    CHECK(SceneParameters::Instance().TurboSpeed == 0);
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
