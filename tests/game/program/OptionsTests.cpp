#include "game/program/Options.h"

#include <doctest/doctest.h>

TEST_CASE("options say what to play and how") {
    const Options options = Options::Read({"--scene", "City", "--car", "saloon", "--mode", "time", "--headless",
                                           "--seconds", "2.5", "--seed", "7", "--size", "640x360"});
    CHECK(options.scene == "City");
    CHECK(options.car == "saloon");
    CHECK(options.mode == "time");
    CHECK(options.headless);
    CHECK(options.seconds == 2.5);
    CHECK(options.seed == 7u);
    CHECK(options.width == 640);
    CHECK(options.height == 360);
    CHECK_FALSE(Options::Read({}).HasSteadyFrames());
    CHECK(Options::Read({"--services", "192.168.1.5"}).services == "http://192.168.1.5:12008");
    for (const char* address : {"friend.example:12008", "https://tolvane.example", "http://[::1]:80/"})
        CHECK(Options::Read({"--services", address}).services.ends_with(address));
}

TEST_CASE("a wrong option is refused with one line that says why") {
    const struct {
        std::vector<std::string> words;
        const char* reason;
    } cases[] = {
        {{"--what"}, "there is no option --what; --help lists them"},
        {{"--scene"}, "--scene needs NAME"},
        {{"--mode", "flying"}, "--mode is one of free|time|race|path|multiplayer"},
        {{"--mode", "race", "--room", "yard"}, "in a --room --mode is free or multiplayer"},
        {{"--mode", "free|time"}, "--mode is one of free|time|race|path|multiplayer"},
        {{"--seconds", "ten"}, "--seconds: \"ten\" is no such number"},
        {{"--seconds", "-1"}, "--seconds: \"-1\" is no such number"},
        {{"--seed", "1x"}, "--seed: \"1x\" is no such number"},
        {{"--room", ""}, "--room needs NAME"},
        {{"--player", std::string(101, 'x')}, "--player: that is too long for a name"},
        {{"--services", "my friend"}, "--services: that is no address"},
        {{"--services", "localhost:99999"}, "--services: \"99999\" is no such number"},
        {{"--size", "1280"}, "--size: a size is given as in 1280x720"},
        {{"--size", "0x0"}, "--size: a picture is 16 to 8192 pixels wide and high"},
    };
    for (const auto& [words, reason] : cases) {
        CAPTURE(words.front());
        CHECK_THROWS_WITH(Options::Read(words), reason);
    }
}
