#include "game/program/Options.h"

#include "game/backend/messages/ServicesFolder.h"
#include "platform/base/Numbers.h"

namespace {

struct Option {
    std::string_view name, value; // `value` is shown in the help; an option without one is a switch
    std::string_view choices;     // separated by "|"; any text when empty
    std::string_view help;
    void (*set)(Options& options, const std::string& value);
};

template <class T>
T Number(const std::string& text) {
    const std::optional<T> number = ReadNumber<T>(text);
    if (!number || *number < T{}) throw std::runtime_error("\"" + text + "\" is no such number");
    return *number;
}

/// That servers and other players take.
const std::string& Name(const std::string& text) {
    if (text.size() > 100) throw std::runtime_error("that is too long for a name");
    return text;
}

/// "192.168.1.5", with a port if it isn't the usual one, or a whole address.
void ReadServices(Options& options, const std::string& text) {
    const std::size_t scheme = text.find("://"), host = scheme == text.npos ? 0 : scheme + 3;
    const std::string_view place = std::string_view(text).substr(host, text.find('/', host) - host);
    const std::size_t colon = std::min(place.rfind(':'), place.size());
    const bool hasPort = colon < place.size() && !place.ends_with(']');
    if (colon == 0 || text.find_first_of(" \t\n") != text.npos) throw std::runtime_error("that is no address");
    if (hasPort) Number<std::uint16_t>(std::string(place.substr(colon + 1)));
    const std::string port = hasPort ? "" : ':' + std::to_string(ServicesFolder::PortForFriends);
    options.services = scheme == text.npos ? "http://" + text + port : text;
}

void ReadSize(Options& options, const std::string& text) {
    const std::size_t x = text.find('x');
    if (x == std::string::npos) throw std::runtime_error("a size is given as in 1280x720");
    options.width = Number<int>(text.substr(0, x));
    options.height = Number<int>(text.substr(x + 1));
    if (std::clamp(options.width, 16, 8192) != options.width || std::clamp(options.height, 16, 8192) != options.height)
        throw std::runtime_error("a picture is 16 to 8192 pixels wide and high");
    options.hasSize = true;
}

constexpr Option All[] = {
    {"--scene", "NAME", "", "opens one of content/scenes; without a mode, car or room one only flies about in a level",
     [](Options& options, const std::string& value) { options.scene = value; }},
    {"--mode", "MODE", "free|time|race|path|multiplayer",
     "what is played there; the last one is a match for cones in a --room",
     [](Options& options, const std::string& value) { options.mode = value; }},
    {"--difficulty", "LEVEL", "Easy|Medium|Hard", "how hard it is",
     [](Options& options, const std::string& value) { options.difficulty = value; }},
    {"--car", "NAME", "", "the car to drive", [](Options& options, const std::string& value) { options.car = value; }},
    {"--replay", "FILE", "", "plays a replay file",
     [](Options& options, const std::string& value) { options.replay = value; }},
    {"--headless", "", "", "opens no window and runs as fast as it can; pictures are drawn only when asked for",
     [](Options& options, const std::string&) { options.headless = true; }},
    {"--seconds", "N", "", "ends after N seconds of game time",
     [](Options& options, const std::string& value) { options.seconds = Number<double>(value); }},
    {"--inputs", "FILE", "", "plays timed inputs, see below",
     [](Options& options, const std::string& value) { options.inputs = value; }},
    {"--check", "", "", "names everything in the content that doesn't resolve, or tells all of a --replay; and ends",
     [](Options& options, const std::string&) { options.check = true; }},
    {"--data", "FOLDER", "", "where the player's data and settings live",
     [](Options& options, const std::string& value) { options.data = value; }},
    {"--seed", "N", "", "the same seed and inputs give the same run",
     [](Options& options, const std::string& value) { options.seed = Number<std::uint32_t>(value); }},
    {"--log", "", "", "writes the game's log lines to the standard error stream",
     [](Options& options, const std::string&) { options.log = true; }},
    {"--quality", "LEVEL", "lowest|low|medium|high", "how rich the picture is",
     [](Options& options, const std::string& value) { options.quality = value; }},
    {"--size", "WxH", "", "of the window and of pictures; 1280x720 unless told otherwise", ReadSize},
    {"--services", "ADDRESS", "", "asks these instead of starting some here, as in 192.168.1.5", ReadServices},
    {"--host", "", "", "lets friends on your network in, as the switch among the rooms does",
     [](Options& options, const std::string&) { options.host = true; }},
    {"--player", "NAME", "", "who plays, with an account of his own; so several games can share a data folder",
     [](Options& options, const std::string& value) { options.player = Name(value); }},
    {"--room", "NAME", "", "joins others there, or makes the room with the scene and mode given here",
     [](Options& options, const std::string& value) { options.room = Name(value); }},
    {"--offline", "", "", "uses no network", [](Options& options, const std::string&) { options.offline = true; }},
    {"--help", "", "", "prints this", [](Options& options, const std::string&) { options.help = true; }},
};

constexpr std::string_view InputsHelp = R"(
An inputs file has one input a line, after its time in seconds since the first frame:
  0.5  throttle 1              the car's inputs: steer, throttle, brake, handbrake, gear; "none" gives them back
  1.0  place 10 1 -5 90 15 30  puts the car there, turned so far; its speed, and by how many degrees it slides, may follow
  1.5  cone                    puts it to the cone, as soon as there is one
  2.0  key Space down          keys and buttons by the names of the key settings; up
  2.5  text Noura              typed text
  2.6  axis LeftStickX -0.5    an axis of the controls
  2.7  scroll 1                the wheel, in notches
  3.2  click 640 360           the pointer; also press, move, release, with a finger's number at the end if not the first
  3.5  tap Panel/OKButton      the widget of that name or path, wherever it is
  4.0  send MAIN TogglePause   a named message, with an argument if there is one
  4.5  wait scene NAME         later times count from when it is there; also: wait screen NAME
  5.0  picture out.png
  5.0  view 5 1 4 0 1 0 50     pictures of this frame show the world alone, from 5 m right of the car, 1 m up and 4 m
                               ahead towards a place that is given likewise, with an angle of 50 degrees
  6.0  state                   one line of JSON on the standard output
Lines that start with # are skipped. If the file is a pipe, the game waits for each next line, so a program can drive.
)";

bool IsAmong(std::string_view choices, std::string_view value) {
    for (std::size_t from = 0; from <= choices.size();) {
        const std::size_t to = std::min(choices.find('|', from), choices.size());
        if (choices.substr(from, to - from) == value) return true;
        from = to + 1;
    }
    return false;
}

} // namespace

Options Options::Read(const std::vector<std::string>& words) {
    Options options;
    for (auto word = words.begin(); word != words.end(); ++word) {
        const auto option = std::ranges::find(All, *word, &Option::name);
        if (option == std::end(All)) throw std::runtime_error("there is no option " + *word + "; --help lists them");
        std::string value;
        if (!option->value.empty()) {
            if (++word == words.end() || word->empty())
                throw std::runtime_error(std::string(option->name) + " needs " + std::string(option->value));
            value = *word;
        }
        if (!option->choices.empty() && !IsAmong(option->choices, value))
            throw std::runtime_error(std::string(option->name) + " is one of " + std::string(option->choices));
        try {
            option->set(options, value);
        } catch (const std::exception& error) {
            throw std::runtime_error(std::string(option->name) + ": " + error.what());
        }
    }
    if (!options.room.empty() && IsAmong("time|race|path", options.mode))
        throw std::runtime_error("in a --room --mode is free or multiplayer");
    return options;
}

std::string Options::Help() {
    std::string help = "./play [options]\n";
    for (const Option& option : All) {
        const std::string_view value = option.choices.empty() ? option.value : option.choices;
        std::string line = "  " + std::string(option.name) + (value.empty() ? "" : " ") + std::string(value);
        line.resize(std::max<std::size_t>(line.size() + 2, 34), ' ');
        help += line + std::string(option.help) + '\n';
    }
    return help + std::string(InputsHelp);
}
