#include "game/program/ScriptedInputs.h"

#include "game/core/Playing.h"
#include "game/program/HeldCarInputs.h"
#include "platform/base/Numbers.h"
#include "platform/input/Input.h"
#include "platform/physics/RigidBody.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"

#include <iterator>
#include <sstream>

namespace {

using Words = std::vector<std::string>;
using Frame = ScriptedInputs::Frame;
using Kind = InputEvent::Kind;

float Number(const std::string& text) {
    if (const auto number = ParseNumber(text)) return float(*number);
    throw std::runtime_error(Text('"', text, "\" is no number"));
}

/// Texts and names may have spaces.
std::string Joined(std::span<const std::string> words) {
    std::string text = words[0];
    for (const std::string& word : words.subspan(1)) text += ' ' + word;
    return text;
}

Object& FindObject(const std::string& nameOrPath) {
    if (Object* found = Object::Find(nameOrPath)) return *found;
    throw std::runtime_error(Text("there is no object \"", nameOrPath, '"'));
}

CarControl& Car() {
    if (CarControl* const car = PlayersCar()) return *car;
    throw std::runtime_error("there is no car");
}

// ---- The commands. Each gets the words of its line, itself first; false lets the script wait ----

bool HoldCarInput(Frame&, const Words& words) {
    Car().object.GetOrAdd<HeldCarInputs>().Hold(words[0],
                                                words[1] == "none" ? std::nullopt : std::optional(Number(words[1])));
    return true;
}

bool PlaceCar(Frame&, const Words& words) {
    CarControl& car = Car();
    const auto number = [&](std::size_t i) { return i < words.size() ? Number(words[i]) : 0; };
    const float turn = number(4);
    car.MoveTo({{number(1), number(2), number(3)}, Quaternion::Euler({0, turn, 0})});
    car.rigidbody()->SetVelocity(Quaternion::Euler({0, turn + number(6), 0}) * Vector3::Forward * number(5));
    return true;
}

bool GoToCone(Frame&, const Words&) {
    const Object* const cone = Playing::Now().StandingCone();
    if (!cone) return false;
    Car().object.SetWorldPose(Pose(cone->Position()));
    return true;
}

bool PressKey(Frame& frame, const Words& words) {
    const Key key = KeyNamed(words[1]);
    if (key == Key::None) throw std::runtime_error(Text("there is no key \"", words[1], '"'));
    if (words[2] != "down" && words[2] != "up") throw std::runtime_error("a key goes down or up");
    frame.events.push_back({.kind = words[2] == "down" ? Kind::KeyDown : Kind::KeyUp, .key = key});
    return true;
}

bool TypeText(Frame& frame, const Words& words) {
    frame.events.push_back({.kind = Kind::Text, .text = Joined(std::span(words).subspan(1))});
    return true;
}

bool SetAxis(Frame& frame, const Words& words) {
    const std::string name = Joined(std::span(words).subspan(1, words.size() - 2));
    frame.events.push_back({.kind = Kind::Axis, .text = name, .value = Number(words.back())});
    return true;
}

bool Scroll(Frame& frame, const Words& words) {
    InputEvent wheel{.kind = Kind::Scroll, .value = Number(words[1])};
    wheel.position = {Input::Pointer().x, UICamera::screenSize.y - Input::Pointer().y};
    frame.events.push_back(wheel);
    return true;
}

void Point(Frame& frame, std::string_view how, const Vector2& position, int finger = 0) {
    const auto add = [&](std::vector<InputEvent>& events, Kind kind) {
        events.push_back({.kind = kind, .finger = finger, .position = position});
    };
    if (how != "release") add(frame.events, Kind::PointerMove);
    if (how == "press" || how == "click") add(frame.events, Kind::PointerDown);
    if (how == "release") add(frame.events, Kind::PointerUp);
    if (how == "click") add(frame.releases, Kind::PointerUp);
}

bool MovePointer(Frame& frame, const Words& words) {
    Point(frame, words[0], {Number(words[1]), Number(words[2])}, words.size() > 3 ? int(Number(words[3])) : 0);
    return true;
}

bool Tap(Frame& frame, const Words& words) {
    const Object& widget = FindObject(words[1]);
    const UICamera* const camera = UICamera::Of(widget);
    if (!camera) throw std::runtime_error(Text('"', words[1], "\" is not shown"));
    const Vector2 middle = UIBoxOf(widget).Middle();
    const Vector2 pixel = camera->ToScreen(widget.ToWorld({middle.x, middle.y, 0}));
    Point(frame, "click", {pixel.x, UICamera::screenSize.y - pixel.y});
    return true;
}

bool Send(Frame&, const Words& words) {
    const auto argument = [&]() -> MessageArgument {
        if (words.size() < 4) return {};
        if (words[3] == "true" || words[3] == "false") return words[3] == "true";
        if (const auto number = ParseNumber(words[3])) return float(*number);
        return words[3];
    };
    if (FindObject(words[1]).Send(words[2], argument())) return true;
    throw std::runtime_error(Text('"', words[1], "\" doesn't listen to \"", words[2], '"'));
}

bool Wait(Frame&, const Words& words) {
    const std::string& name = words[2];
    if (words[1] == "scene") return Scene::Name() == name;
    if (words[1] != "screen") throw std::runtime_error("only a scene or a screen can be waited for");
    const Object* const screen = Object::Find(name);
    return screen && UICamera::Of(*screen);
}

bool TakePicture(Frame& frame, const Words& words) {
    frame.pictures.emplace_back(words[1]);
    return true;
}

bool ChooseView(Frame& frame, const Words& words) {
    const auto place = [&](std::size_t i) {
        return Vector3(Number(words[i]), Number(words[i + 1]), Number(words[i + 2]));
    };
    frame.view = {place(1), place(4), Number(words[7])};
    return true;
}

bool PrintState(Frame& frame, const Words&) { return frame.wantsState = true; }

struct Command {
    std::string_view name;
    std::size_t fewest, most; // words, with the name
    bool (*play)(Frame& frame, const Words& words);
};
constexpr std::size_t Any = 1000;
constexpr Command Commands[] = {
    {"steer", 2, 2, HoldCarInput},  {"throttle", 2, 2, HoldCarInput},
    {"brake", 2, 2, HoldCarInput},  {"handbrake", 2, 2, HoldCarInput},
    {"gear", 2, 2, HoldCarInput},   {"place", 5, 7, PlaceCar},
    {"cone", 1, 1, GoToCone},       {"key", 3, 3, PressKey},
    {"text", 2, Any, TypeText},     {"axis", 3, Any, SetAxis},
    {"scroll", 2, 2, Scroll},       {"click", 3, 4, MovePointer},
    {"press", 3, 4, MovePointer},   {"move", 3, 4, MovePointer},
    {"release", 3, 4, MovePointer}, {"tap", 2, 2, Tap},
    {"send", 3, 4, Send},           {"wait", 3, 3, Wait},
    {"picture", 2, 2, TakePicture}, {"view", 8, 8, ChooseView},
    {"state", 1, 1, PrintState},
};

const Command& CommandOf(const Words& words) {
    const auto command = std::ranges::find(Commands, words.front(), &Command::name);
    if (command == std::end(Commands)) throw std::runtime_error(Text("there is no input \"", words.front(), '"'));
    if (words.size() < command->fewest || words.size() > command->most)
        throw std::runtime_error(Text("this is no way to write \"", words.front(), '"'));
    return *command;
}

/// Runs the call and adds the line's number to what it complains about.
template <class Call>
auto InLine(int number, const Call& call) {
    try {
        return call();
    } catch (const std::exception& error) {
        throw std::runtime_error(Text("inputs, line ", number, ": ", error.what()));
    }
}

} // namespace

ScriptedInputs::ScriptedInputs(const std::filesystem::path& file) : stream(file) {
    if (!stream) throw std::runtime_error(Text("can't read the inputs ", file.string()));
    if (std::filesystem::is_regular_file(file))
        while (ReadLine()) continue;
}

bool ScriptedInputs::ReadLine() {
    for (std::string text; std::getline(stream, text);) {
        ++linesRead;
        std::istringstream words(text);
        const Words all(std::istream_iterator<std::string>(words), {});
        if (all.empty() || all.front().starts_with('#')) continue;
        InLine(linesRead, [&] {
            const Line line{linesRead, Number(all.front()), Words(all.begin() + 1, all.end())};
            if (line.words.empty()) throw std::runtime_error("there is only a time");
            CommandOf(line.words);
            lines.push_back(line);
        });
        return true;
    }
    return false;
}

const ScriptedInputs::Frame& ScriptedInputs::NextFrame(double time) {
    frame = {.events = std::move(frame.releases), .pictures = {}, .view = {}, .releases = {}};
    const auto hasLine = [this] { return next < lines.size() || (!frame.wantsState && ReadLine()); };
    for (; hasLine() && start + lines[next].time <= time; ++next) {
        const Line& line = lines[next];
        if (!InLine(line.number, [&] { return CommandOf(line.words).play(frame, line.words); })) break;
        if (line.words.front() == "wait") start = time;
    }
    return frame;
}
