#include "game/program/PerformanceMenu.h"

#include "game/cars/ai/OpponentDriver.h"
#include "platform/render/StillModel.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UILabel.h"
#include "tests/support/TestScreen.h"

namespace {

/// A level of a road and its service cars, and the menu before it.
struct Level {
    Level() {
        const auto ground = std::make_shared<Material>();
        ground->isGround = true;
        ground->textureScale = {60, 60};
        const auto mesh = std::make_shared<Mesh>();
        for (const char* name : {"road_1", "service", "road_2"}) model.parts.push_back({name, {mesh, ground}, {}});
        RacingPerformanceChecker::OpenOrClose();
        screen.game.Run(2);
        menu = Object::FindFirst<RacingPerformanceChecker>();
    }

    /// Returns what the button says then.
    std::string Press(const char* button) {
        Object* const row = menu->object.FindChild(button);
        row->Send("OnClick");
        screen.game.Run();
        return row->GetInChildren<UILabel>()->text;
    }

    TestScreen screen;
    StillModel& model = Object::Create("level").Add<StillModel>();
    RacingPerformanceChecker* menu;
};

} // namespace

TEST_CASE("each button of the performance menu takes something away and gives back just that") {
    Level level;
    CHECK(level.menu->buttons->Children().size() == 18);
    CHECK(level.Press("HideRoad") == "Show Road");
    CHECK(level.model.parts.size() == 1);
    CHECK(level.Press("HideRoad") == "Hide Road");
    CHECK(level.model.parts.size() == 3);
    CHECK(level.Press("HideShowWater") == "Hide Water"); // there is none

    Object& racer = Object::Create("racer");
    racer.Add<AI4OrvikVehiclePhysics>().SetEnabled(false);
    CHECK(level.Press("HideAICars") == "Activate Cars");
    Object& late = Object::Create("late");
    late.Add<AI4OrvikVehiclePhysics>().SetEnabled(false);
    late.SetActive(false);
    CHECK(level.Press("HideAICars") == "DeActivate Cars");
    CHECK(racer.IsActive());
    CHECK_FALSE(late.IsActive());

    CHECK(level.Press("changeTexturesScale") == "Texture Scale is 150");
    CHECK(level.Press("changeTexturesScale") == "Texture Scale is 1");
}

TEST_CASE("the interface comes back by itself after the performance menu has hidden it") {
    Level level;
    UICamera& other = Object::Create("page").Add<UICamera>();
    level.Press("HideAllGUI");
    CHECK_FALSE(other.IsEnabled());
    CHECK_FALSE(level.menu->object.Get<UICamera>()->IsEnabled());
    level.screen.game.Run(int(10.1f / Time::PhysicsStep));
    CHECK(other.IsEnabled());
    CHECK(level.menu->object.Get<UICamera>()->IsEnabled());
}

TEST_CASE("frames are counted for a second before their number is shown") {
    TestScreen screen;
    screen.game.Run(60);
    UILabel& label = Object::Create("frames").Add<UILabel>();
    label.object.Add<FpsCounterLabel>();
    screen.game.Run(45);
    CHECK(label.text.empty());
    screen.game.Run(10);
    CHECK(std::abs(std::stoi(label.text) - 51) <= 1);
}
