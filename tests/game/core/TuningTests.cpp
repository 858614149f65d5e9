#include "game/cars/physics/CarControl.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UIControls.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

TEST_CASE("a slider tunes a component while its scene runs") {
    const TestFolder data;
    TestScreen screen;
    Scene::Load("Yard");
    screen.game.Run(3);
    const Object& sliders = *Object::Find("Tuning");
    REQUIRE(sliders.Children().size() == 10); // of one component all that it has
    const float* const smoothing = Object::Find("Rig")->Get("BackFollowCamera")->FindFloat("smoothingPosTime");
    CHECK(*smoothing == doctest::Approx(0.2)); // as the scene has it
    sliders.Children()[0]->GetInChildren<UISlider>()->value = 0.75f;
    screen.game.Run();
    CHECK(*smoothing == doctest::Approx(0.75));

    const CarControl& car = *Object::Find("Driverless")->Get<CarControl>();
    sliders.Children()[8]->GetInChildren<UISlider>()->value = 1;
    screen.game.Run(2);
    CHECK(car.now.fixSideForce == 30);
}
