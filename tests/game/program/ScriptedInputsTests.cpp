#include "game/program/ScriptedInputs.h"

#include "game/cars/physics/CarControl.h"
#include "platform/physics/RigidBody.h"
#include "platform/ui/UICamera.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestGame.h"

#include <fstream>
#include <sys/stat.h>

using Kind = InputEvent::Kind;

namespace {

ScriptedInputs Script(const std::string& text) {
    const TemporaryFolder folder;
    std::ofstream(folder.path / "inputs.txt") << text;
    return ScriptedInputs(folder.path / "inputs.txt");
}

class Bell : public Component {
public:
    std::string heard;

    void Ring(int times) { heard += std::to_string(times); }
    void Name(std::string name) { heard += name; }
    void Stop() { heard += "stop"; }

    static void Describe(Description<Bell>& bell) { bell.Messages<&Bell::Ring, &Bell::Name, &Bell::Stop>(); }
};

} // namespace

TEST_CASE("inputs come at their time, and a click ends a frame after it began") {
    ScriptedInputs script = Script("# a comment\n"
                                   "0.5  key Space down\n"
                                   "0.5  text two words\n\n"
                                   "1    click 640 360\n"
                                   "2    axis Mouse X -0.5\n"
                                   "2    release 1 2 3\n"
                                   "3    picture a.png\n"
                                   "3    state\n");
    CHECK(script.NextFrame(0.49).events.empty());
    const std::vector<InputEvent> typed = script.NextFrame(0.5).events;
    REQUIRE(typed.size() == 2);
    CHECK(typed[0].kind == Kind::KeyDown);
    CHECK(typed[0].key == Key::Space);
    CHECK(typed[1].text == "two words");

    const std::vector<InputEvent> pressed = script.NextFrame(1).events, released = script.NextFrame(1.1).events;
    REQUIRE(pressed.size() == 2);
    CHECK(pressed[1].kind == Kind::PointerDown);
    CHECK(pressed[1].position == Vector2(640, 360));
    REQUIRE(released.size() == 1);
    CHECK(released[0].kind == Kind::PointerUp);

    const std::vector<InputEvent> late = script.NextFrame(2.9).events;
    REQUIRE(late.size() == 2);
    CHECK(late[0].text == "Mouse X");
    CHECK(late[0].value == -0.5f);
    CHECK(late[1].finger == 3);

    const ScriptedInputs::Frame& last = script.NextFrame(3);
    CHECK(last.pictures == std::vector<std::filesystem::path>{"a.png"});
    CHECK(last.wantsState);
    CHECK_FALSE(script.NextFrame(4).wantsState);
}

TEST_CASE("a pipe is read as far as the time has come") {
    const TemporaryFolder folder;
    const std::string pipe = folder.path / "pipe";
    REQUIRE(mkfifo(pipe.c_str(), 0600) == 0);
    std::fstream writer(pipe); // for both, so that neither end waits for the other
    writer << "0 text first\n1 text second\n" << std::flush;
    ScriptedInputs script(pipe);
    CHECK(script.NextFrame(0).events.size() == 1);
    CHECK(script.NextFrame(0.5).events.empty());
    writer << "1 text third\n2 state\n" << std::flush;
    CHECK(script.NextFrame(1).events.size() == 2);
    CHECK(script.NextFrame(2).wantsState); // without a line after it
}

TEST_CASE("messages reach objects, with a number, a text or nothing") {
    TestGame game;
    Bell& bell = Object::Create("Bell").Add<Bell>();
    ScriptedInputs script = Script("0 send Bell Ring 3\n0 send Bell Name Noura\n0 send Bell Stop\n1 send Bell Fall\n");
    script.NextFrame(0);
    CHECK(bell.heard == "3Nourastop");
    CHECK_THROWS_WITH(script.NextFrame(1), "inputs, line 4: \"Bell\" doesn't listen to \"Fall\"");
}

TEST_CASE("a script holds some inputs of the car and gives them back") {
    TestGame game;
    CarControl& car = *Object::Spawn("cars/Drifter", Pose({0, 5, 0}))->Get<CarControl>();
    ScriptedInputs script = Script("0 throttle 0.5\n0 gear -1\n1 throttle none\n");
    script.NextFrame(0);
    game.Run(2);
    CHECK(car.motorInput == 0.5f);
    CHECK(car.gearInput == -1);
    script.NextFrame(1);
    car.motorInput = 0.25f;
    car.gearInput = 1;
    game.Run(2);
    CHECK(car.motorInput == 0.25f);
    CHECK(car.gearInput == -1);
}

TEST_CASE("a script puts the car somewhere, sliding, and chooses a view for one frame") {
    TestGame game;
    Object& car = *Object::Spawn("cars/Drifter", Pose({0, 5, 0}));
    ScriptedInputs script = Script("0 place 10 2 -5 90 15 -90\n0 view 5 1 4 0 1 0 40\n");
    const ScriptedInputs::Frame& frame = script.NextFrame(0);
    CHECK(Distance(car.Position(), {10, 2, -5}) < 0.01f);
    CHECK(Distance(car.Forward(), {1, 0, 0}) < 0.01f);
    CHECK(Distance(car.Get<RigidBody>()->Velocity(), {0, 0, 15}) < 0.01f);
    REQUIRE(frame.view);
    CHECK(frame.view->from == Vector3(5, 1, 4));
    CHECK(frame.view->angle == 40);
    CHECK_FALSE(script.NextFrame(1).view);
}

TEST_CASE("times count from the scene or screen that was waited for, and widgets are tapped where they are") {
    TestGame game;
    ScriptedInputs script = Script("0 wait screen Menu\n0.5 tap Menu/OK\n");
    CHECK(script.NextFrame(10).events.empty());

    UICamera::screenSize = {1280, 720};
    Object& menu = Object::Create("Menu");
    menu.Add<UICamera>();
    Object& button = Object::Create("OK", &menu);
    button.SetLocalPosition({100, 50, 0});
    game.Run();
    CHECK(script.NextFrame(20).events.empty());
    CHECK(script.NextFrame(20.4).events.empty());
    const std::vector<InputEvent> events = script.NextFrame(20.5).events;
    REQUIRE(events.size() == 2);
    CHECK(events[1].position == Vector2(740, 310));
}

TEST_CASE("a script that can't be played ends with the line that is wrong") {
    for (const auto& [text, reason] : {
             std::pair("0 jump\n", "inputs, line 1: there is no input \"jump\""),
             {"\n0 key\n", "inputs, line 2: this is no way to write \"key\""},
             {"soon state\n", "inputs, line 1: \"soon\" is no number"},
             {"1\n", "inputs, line 1: there is only a time"},
         })
        CHECK_THROWS_WITH(Script(text), reason);

    TestGame game;
    for (const auto& [text, reason] : {
             std::pair("0 key Shout down\n", "inputs, line 1: there is no key \"Shout\""),
             {"0 throttle 1\n", "inputs, line 1: there is no car"},
             {"0 tap Nowhere\n", "inputs, line 1: there is no object \"Nowhere\""},
         })
        CHECK_THROWS_WITH(Script(text).NextFrame(0), reason);
}
