#include "game/cars/physics/CarControl.h"
#include "game/garage/looks/BodyTexture.h"
#include "game/program/HeldCarInputs.h"
#include "game/program/Program.h"
#include "game/session/GameManager.h"
#include "platform/scene/Scene.h"
#include "tests/support/StartedGame.h"

#include <fstream>

namespace {

/// Remembers how fast the player's car has been.
class Witness : public Component {
public:
    float fastest = 0; // m/s

    void OnFrame() override {
        if (const CarControl* const car = PlayersCar()) fastest = std::max(fastest, car->Speed());
    }
};

// Each is all that a player does from the first start of the game until he is back in the garage.
constexpr const char* Mouse = R"(
    0.4 tap Languages/English
    0.8 tap Continue
    0.9 wait scene MainmenuGarage
    1   tap gamePlayButtones/SinglePlayer
    1.5 tap Cards/FreeRoam
    2   tap GoOn
    2.5 tap GoOn
    2.6 wait scene SkiVarnoRizid
    1.5 tap Begin
    6   click 640 400
    6.5 press 190 550
    6.6 move 190 480
    8.6 release 190 480
    8.8 click 58 50
    9.4 tap PauseMenu/Garage
    9.5 wait scene MainmenuGarage
)";
constexpr const char* Keyboard = R"(
    0.4 key Return down
    0.5 key Return up
    0.6 wait scene MainmenuGarage
    1   key Return down
    1.1 key Return up
    1.6 key RightArrow down
    1.7 key RightArrow up
    1.8 key RightArrow down
    1.9 key RightArrow up
    2.2 key Return down
    2.3 key Return up
    2.8 key Return down
    2.9 key Return up
    3   wait scene SkiVarnoRizid
    1.5 key Return down
    1.6 key Return up
    6   key UpArrow down
    8   key UpArrow up
    8.1 key Escape down
    8.2 key Escape up
    8.3 key DownArrow down
    8.35 key DownArrow up
    8.4 key DownArrow down
    8.45 key DownArrow up
    8.5 key DownArrow down
    8.55 key DownArrow up
    8.6 key DownArrow down
    8.65 key DownArrow up
    8.7 key DownArrow down
    8.75 key DownArrow up
    8.8 key DownArrow down
    8.85 key DownArrow up
    9.5 key Return down
    9.6 key Return up
    9.7 wait scene MainmenuGarage
)";
constexpr const char* Gamepad = R"(
    0.4 key JoystickButton0 down
    0.5 key JoystickButton0 up
    0.6 wait scene MainmenuGarage
    1   key JoystickButton0 down
    1.1 key JoystickButton0 up
    1.6 key JoystickButton14 down
    1.7 key JoystickButton14 up
    1.8 key JoystickButton14 down
    1.9 key JoystickButton14 up
    2.2 key JoystickButton0 down
    2.3 key JoystickButton0 up
    2.8 key JoystickButton0 down
    2.9 key JoystickButton0 up
    3   wait scene SkiVarnoRizid
    1.5 key JoystickButton0 down
    1.6 key JoystickButton0 up
    6   axis RightTrigger 1
    8   axis RightTrigger 0
    8.1 key Menu down
    8.2 key Menu up
    8.3 key JoystickButton12 down
    9.3 key JoystickButton12 up
    9.5 key JoystickButton0 down
    9.6 key JoystickButton0 up
    9.7 wait scene MainmenuGarage
)";

constexpr const char* DressUp = R"(
    0.4 key Return down
    0.5 key Return up
    0.6 wait scene MainmenuGarage
    1.8 tap Tools/Paint
    2.4 tap Tools/Plates
    3   tap Places/Doha
    3.4 tap Done
    4.4 tap Tools/Driver
    5   tap ghutra
    5.4 tap Suit
)";

/// The game as it is after so many seconds of play.
std::unique_ptr<Program> Play(const NewMachine& machine, const std::string& inputs, float seconds,
                              const std::string& scene = {}) {
    std::ofstream(machine.folder.path / "inputs.txt") << inputs;
    Options options;
    options.inputs = machine.folder.path / "inputs.txt";
    options.data = machine.folder.path;
    options.headless = options.offline = true;
    options.seconds = seconds;
    options.scene = scene;
    options.mode = scene.empty() ? "" : "free";
    auto program = std::make_unique<Program>(options);
    Object& everywhere = Object::Create("witness");
    everywhere.KeepAcrossScenes();
    everywhere.Add<Witness>();
    program->Run();
    return program;
}

} // namespace

TEST_CASE("a newcomer needs only one device to get from the first start into a level, and back") {
    for (const char* inputs : {Mouse, Keyboard, Gamepad}) {
        CAPTURE(inputs);
        const NewMachine machine;
        const auto program = Play(machine, inputs, 30);
        CHECK(Scene::Name() == "MainmenuGarage");
        CHECK(Object::FindFirst<Witness>()->fastest > 8);
    }
}

TEST_CASE("what a player has chosen is there the next day, in a level, too") {
    const NewMachine machine;
    Play(machine, DressUp, 9);
    const auto nextDay = Play(machine, "", 1, "ParkingRizid");
    CHECK(GameManager::choice.gameMode == "Free Mode"); // as the menus call it, and lists of results
    REQUIRE(PlayersCar());
    const Object& car = PlayersCar()->object;
    CHECK(car.name == "StreetComet");
    CHECK(car.GetInChildren<SetTextureFromPlayerPref>()->tex == "color_f0f0f0");
    CHECK(car.FindChild("NumplateFW")->Children()[0]->name == "QA");
    CHECK(car.FindChild("Racer/helmet")->Children()[0]->name == "ghutra");
    const auto wears = [](MeshRenderer* part) {
        const Material* const suit = part->OwnMaterial("suit");
        return suit && suit->colorMap->name == "Body/racerDiff2";
    };
    CHECK(std::ranges::any_of(car.FindChild("Racer")->GetAllInChildren<MeshRenderer>(), wears));
}
