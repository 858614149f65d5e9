/*
 * Checks what helps the player around the garage and the main menu: the tutorial with its pages,
 * the marks around what the camera is near, the rolling credits and the glow after a button is
 * pressed. Each test spawns or builds the objects, runs a set number of frames, 50 to a second,
 * and looks at what is shown by then. The tutorial remembers across openings which pages were seen
 * and whether it has ended, so the tests about it spawn it more than once.
 */
#include "game/core/ApplicationConfig.h"
#include "game/ui/loading/Shutter.h"
#include "game/ui/menus/FocusBrackets.h"
#include "game/ui/menus/GarageTutorial.h"
#include "game/ui/menus/HeartBeat.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/render/Camera.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UILabel.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

TEST_CASE("the garage's tutorial ends when all its pages were seen, and doesn't come back") {
    const TestFolder folder;
    TestScreen screen;
    const auto open = [&] {
        const Ref<Object> tutorial = Object::Spawn("garage/Tutorial");
        // A little over three seconds, by which time the tutorial is expected to be on the screen
        // or to have removed itself.
        screen.game.Run(3 * 50 + 5);
        return tutorial;
    };
    const Ref<Object> tutorial = open();
    REQUIRE(ShowTutorial::IsVisible);
    const Ref<Object> goOn = tutorial->FindChild("Panel/Continue");
    const auto& pages = tutorial->Get<ShowTutorial>()->Pages;
    // Pages may be seen in any order. The first counts without being selected, so the way on
    // appears with the second of these two messages and not before.
    pages[2]->object.Send("OnSelectItem"); // the first one is in front
    CHECK_FALSE(goOn->IsActive());
    pages[1]->object.Send("OnSelectItem");
    CHECK(goOn->IsActive());
    goOn->Send("OnClick");
    screen.game.Run(2);
    CHECK_FALSE(tutorial);
    CHECK_FALSE(ShowTutorial::IsVisible);
    // A new tutorial is spawned, but it has destroyed itself by the time the frames have run.
    CHECK_FALSE(open());
}

TEST_CASE("who drives off before the last page of the garage's tutorial goes on there") {
    const TestFolder folder;
    TestScreen screen;
    // Each visit is broken off after five seconds, with one page seen, and the next one opens at
    // the page after it.
    for (const std::size_t page : {0, 1, 2}) {
        const Ref<Object> tutorial = Object::Spawn("garage/Tutorial");
        screen.game.Run(5 * 50);
        const ShowTutorial& pages = *tutorial->Get<ShowTutorial>();
        CHECK(pages.grid->Selected() == &pages.Pages[page]->object);
        tutorial->DestroyNow();
    }
}

TEST_CASE("the servers can do without the garage's tutorial also when they answer after the garage has opened") {
    const TestFolder folder;
    TestScreen screen;
    const Ref<Object> tutorial = Object::Spawn("garage/Tutorial");
    screen.game.Run(50);
    // The tutorial has been there for a second when the answer comes, so it has to look at this
    // setting again and not only at its start.
    ApplicationConfig::Instance().showInGameHelp = false;
    screen.game.Run(3 * 50);
    CHECK_FALSE(tutorial);
    // The configuration is shared by all tests, and the others need the tutorial.
    ApplicationConfig::Instance().showInGameHelp = true;
}

TEST_CASE("Escape ends the garage's tutorial for good") {
    const TestFolder folder;
    TestScreen screen;
    Object::Create("Screens").Add<GuiManager>();
    for (const bool isFirst : {true, false}) {
        const Ref<Object> tutorial = Object::Spawn("garage/Tutorial");
        screen.game.Run(3 * 50 + 5);
        // The second round spawns it again after Escape, and it never becomes visible.
        CHECK(ShowTutorial::IsVisible == isFirst);
        if (isFirst) GuiManager::OnEscape();
        screen.game.Run(2);
        CHECK_FALSE(tutorial);
    }
    CHECK_FALSE(GuiManager::IsOpen()); // nobody was asked whether he wants to leave
}

TEST_CASE("the garage's tutorial waits until a new car has come in, which doesn't take for ever") {
    const TestFolder folder;
    TestScreen screen;
    // Has to be there before the tutorial, which otherwise would find nothing to wait for.
    Object::Spawn("garage/NewCar");
    const Object& panel = *Object::Spawn("garage/Tutorial")->FindChild("Panel");
    screen.game.Run(3 * 50 + 5);
    const Ref<SilderShutter> shutter = Object::FindFirst<SilderShutter>();
    REQUIRE(shutter);
    CHECK(UICamera::Selected() == &shutter->object); // the player may open it
    CHECK_FALSE(panel.IsActive());
    screen.game.Run(3 * 50 + 5);
    // Nobody has pressed anything: the shutter goes by itself within about six seconds, and only
    // then does the panel come.
    CHECK_FALSE(shutter);
    CHECK(panel.IsActive());
}

TEST_CASE("credits roll by, and come again from below") {
    const TestFolder folder;
    TestScreen screen;
    const Object& credits = *Object::Spawn("AboutPage")->FindChild("Credits");
    const Object &view = *credits.FindChild("View"), &firstRow = *credits.FindChild("Rows")->Children().front();
    const auto height = [&] { return firstRow.Position().y - view.Position().y; }; // above the window's middle
    screen.game.Run(2);
    const float first = height();
    CHECK(first > 200);
    // Together with the 2 frames above this makes three seconds, in which the rows stand still.
    screen.game.Run(3 * 50 - 2); // they can be read first
    CHECK(height() == doctest::Approx(first).epsilon(0.01));
    screen.game.Run(50);
    // One second of rolling, so the speed is 36 units a second.
    CHECK(height() == doctest::Approx(first + 36).epsilon(0.02));
    // Rows climb until they are out of sight and then start below the middle, where the height
    // turns negative and the loop ends. One round moves them by only 36 units, so the first row is
    // still far down when that is noticed. The limit of 60 rounds ends the test if they never come
    // round.
    for (int second = 0; second < 60 && height() > 0; ++second) screen.game.Run(50);
    CHECK(height() < -200);
}

TEST_CASE("marks close in on the thing that the garage's camera is nearest to") {
    TestScreen screen;
    Object& eye = Object::Create("Eye");
    eye.Add<Camera>();
    const auto addThing = [](const char* name, float x) {
        Object& thing = Object::Create(name);
        thing.SetPosition({x, 0, 5});
        thing.Add<FocusAreaClass>().hintText = name;
        // The two corners, here of a square one metre wide, are children found by their names.
        Object::Create("Min", &thing).SetLocalPosition({-0.5f, -0.5f, 0});
        Object::Create("Max", &thing).SetLocalPosition({0.5f, 0.5f, 0});
    };
    addThing("Driver", 0);
    addThing("Plates", 3);
    Object* const focus = Object::Spawn("garage/Focus");
    DrawFocuseArea& drawer = *focus->Get<DrawFocuseArea>();
    drawer.cam = eye.Get<Camera>();
    // From the start Driver is 5 away and Plates about 5.8, so both are in reach and the nearer
    // one has to win.
    drawer.maxDistance = 6;

    Object* const upperLeft = focus->FindChild("UpperLeft");
    screen.game.Run(2);
    const float before = upperLeft->Position().x;
    CHECK(upperLeft->IsActive());
    screen.game.Run(20);
    // After two frames the mark is still far out to the left; it closes in over the next 20.
    CHECK(upperLeft->Position().x > before + 300);
    // Half a metre at five metres, where 50 degrees are 720 units high.
    CHECK(upperLeft->Position().x == doctest::Approx(-77.2).epsilon(0.01));
    // Half the height is 360, so 360 * 0.5 / (5 * tan 25°) gives 77.2. Both are counted from the
    // middle of the screen, with y upwards.
    CHECK(upperLeft->Position().y == doctest::Approx(77.2).epsilon(0.01));
    CHECK(drawer.textHint->text == "Driver");

    eye.SetPosition({3, 0, 0});
    screen.game.Run(2);
    CHECK(drawer.textHint->text == "Plates");
    // An open screen hides the marks, even with a thing in reach.
    GuiManager::SetGui("ui/Page");
    screen.game.Run(2);
    CHECK_FALSE(upperLeft->IsActive());
    GuiManager::ClearGui();
    // Three metres back, Driver is 8 away and Plates about 8.5, both beyond the 6 that are
    // allowed. The screen was closed first, so only the distance can hide the marks.
    eye.SetPosition({0, 0, -3});
    screen.game.Run(2);
    CHECK_FALSE(upperLeft->IsActive());
}

TEST_CASE("things glow for a moment when a button of the main menu is pressed") {
    TestScreen screen;
    Object& eye = Object::Create("Eye");
    Camera& camera = eye.Add<Camera>();
    // Taken before HeartBeat is added, so the checks also show that it changes nothing until a
    // button is pressed.
    const PictureLook before = camera.look;
    eye.Add<HeartBeat>().min = 0.1f;
    MainMenuButton& button = Object::Create("Button").Add<MainMenuButton>();
    screen.game.Run(5);
    CHECK(camera.look == before);
    // The button isn't given the camera or its HeartBeat; the press has to reach them without
    // that.
    button.OnPress(true);
    screen.game.Run(5);
    CHECK(camera.look.glowFrom < 0.5f);
    screen.game.Run(100);
    // After two seconds the look is exactly the old one, not merely close to it.
    CHECK(camera.look == before);
}
