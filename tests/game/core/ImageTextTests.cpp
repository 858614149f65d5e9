#include "game/core/ImageText.h"
#include "platform/render/Image.h"
#include "tests/support/TestGame.h"

TEST_CASE("pictures travel as text") {
    TestGame game;
    Image picture(3, 2);
    for (std::size_t i = 0; i < picture.pixels.size(); ++i) picture.pixels[i] = static_cast<std::uint8_t>(i * 9);
    const std::string text = ImageToText(picture);
    CHECK(text.starts_with("3imageW2imageHiVBOR"));
    Image read;
    CHECK(ImageFromText(read, text));
    CHECK(read.pixels == picture.pixels);

    for (const auto& [damaged, complaint] : {
             std::pair<std::string, const char*>("", "empty data"),
             {"3", "no image width in data"},
             {"3imageW2", "no image height in data"},
             {"ximageW2imageH", "width in data is damaged"},
             {"9999imageW2imageH", "width in data is damaged"},
             {"3imageW2imageH****", "the image in data is damaged"},
             {"3imageW2imageHAAAA", "no readable picture"},
             {"3imageW2imageHiVBORw0KGgoAAAANSUhEUgAAPoAAAD6ACAYAAABBft/eAAAAC0lEQVR4nDMwgAAABsgBgdBLutg=",
              "the picture is too large"}, // 16,000 x 16,000
         }) {
        CAPTURE(damaged);
        CHECK_FALSE(ImageFromText(read, damaged));
        CHECK(game.Logged(complaint));
        CHECK(read.pixels == picture.pixels);
    }
}
