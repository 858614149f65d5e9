#include "game/core/DataCompressor.h"
#include "game/core/PlayerIds.h"
#include "game/core/SmokeColors.h"
#include "game/core/Splines.h"
#include "platform/base/Base64.h"
#include "tests/support/TestGame.h"

#include <limits>

using Packing = DataCompressor;

TEST_CASE("packed values are the same bytes everywhere") {
    const std::pair<float, int> shares[] = {{0.0f, 0},   {1.0f, 255}, {0.999f, 254},
                                            {0.5f, 127}, {1.5f, 255}, {-0.5f, 0}};
    for (const auto& [share, packed] : shares) CHECK(Packing::Compress(share) == packed);
    const std::pair<float, int> values[] = {{-1.0f, 0},    {-0.5f, 63}, {0.0f, 127},
                                            {0.001f, 127}, {0.5f, 191}, {1.0f, 255}};
    for (const auto& [value, packed] : values) CHECK(Packing::CompressS(value) == packed);
    CHECK(Packing::DecompressFloat(127) == 0.49803922f);
    CHECK(Packing::DecompressSFloat(63) == -0.5058824f);
    CHECK(Packing::DecompressSFloat(191) == 0.49803925f);
    CHECK(Packing::Compress(std::numeric_limits<float>::quiet_NaN()) == 0);

    CHECK(Packing::Compress(Quaternion()) == 0x7F7F7FFF);
    CHECK(Packing::DecompressQuaternion(0x7F7F7FFF).w == 1);
    CHECK(Packing::MakeInt(255, 0, 0, 0) == -16777216);
    std::uint8_t x, y, z, w;
    Packing::DecodeFromInt(Packing::MakeInt(255, 1, 2, 128), x, y, z, w);
    CHECK((x == 255 && y == 1 && z == 2 && w == 128));
}

TEST_CASE("up to 32 flags fit into a number") {
    TestGame game;
    bool flags[33];
    std::ranges::fill(flags, true);
    CHECK(Packing::MakeInt(std::span<const bool>(flags, 32)) == -1);
    CHECK(Packing::MakeInt(flags) == 0);
    CHECK(game.Logged("not supported"));
    Packing::DecodeFromBool(5, std::span(flags, 4));
    CHECK((flags[0] && !flags[1] && flags[2] && !flags[3] && flags[4]));
}

TEST_CASE("flights follow their points") {
    BezierCurve flight;
    CHECK(flight.GetInterpolatedPoint(0.5f) == Vector3());
    CHECK(flight.PathLength() == 0);
    for (const Vector3& point : {Vector3(0, 0, 0), Vector3(0, 10, 0), Vector3(10, 0, 0)}) flight.AddPoint(point);
    CHECK(flight.GetInterpolatedPoint(0.5f) == Vector3(5, 2.5f, 0));
    CHECK(flight.GetInterpolatedPoint(1) == Vector3(10, 0, 0));

    BezierCurve line;
    line.AddPoint({0, 0, 0});
    line.AddPoint({5, 0, 0});
    line.UpdatePoint(1, {10, 0, 0});
    line.UpdatePoint(2, {99, 0, 0});
    CHECK(line.PathLength() == doctest::Approx(9.98));
}

TEST_CASE("smooth paths go through their points") {
    CatmullRomSplines path;
    CHECK(path.GetInterpolatedPoint2(0.5f) == Vector3());
    for (int i = 0; i < 4; ++i) path.AddPoint({static_cast<float>(i), 0, 0});
    CHECK(path.GetInterpolatedPoint(0.25f) == Vector3(1, 0, 0));
    CHECK(path.GetInterpolatedPoint(0.375f) == Vector3(1.5f, 0, 0));
    CHECK(Distance(path.GetInterpolatedPoint2(0.5f), {1.5f, 0, 0}) < 1e-5f);
    CHECK(path.GetInterpolatedPoint2(1) == Vector3(3, 0, 0));
    path.Smooth(0);
    CHECK(path.GetSmoothedPoint(0.5f) == Vector3());
    path.Smooth(10);
    CHECK(path.GetSmoothedPoint(0) == Vector3(0, 0, 0));
    CHECK(Distance(path.GetSmoothedPoint(1), path.GetInterpolatedPoint2(0.9f)) < 1e-5f);

    CatmullRomSplines still;
    for (int i = 0; i < 3; ++i) still.AddPoint({1, 2, 3});
    for (const float t : {0.0f, 0.4f, 1.0f}) CHECK(still.GetInterpolatedPoint2(t) == Vector3(1, 2, 3));
}

TEST_CASE("player records") {
    TestGame game;
    for (const auto& [id, first] :
         {std::pair("", ""), {"g12", "g12"}, {"g12_#$_pro", "g12"}, {"a_#$_b_#$_c", "a_#$_b_#$_c"}})
        CHECK(GetFirstPartId(id) == first);
    for (const auto& [id, picture] : {std::pair("g12", "pm_rx2"),
                                      {"g12_#$_TolvaneSteam", "pm_pc"},
                                      {"TolvaneSteam_#$_com.halvex.vantrel", "pm_vt"}})
        CHECK(EditionIcon(id) == std::string(picture));
    for (const auto& [text, encoded] :
         {std::pair("", ""), {"M", "TQ=="}, {"Ma", "TWE="}, {"Man", "TWFu"}, {"é", "w6k="}})
        CHECK(ToBase64(text) == encoded);

    const std::vector<Color> colors = {{1, 0.5f, 0, 1}, {0, 0, 1, 0.25f}};
    const std::string bytes = SerializeColors(colors);
    CHECK(bytes.size() == 34);
    CHECK(bytes.starts_with(std::string("\x02\0", 2)));
    CHECK(DeserializeColors(bytes) == colors);
    CHECK(SerializeColors({}) == std::string(2, '\0'));
    CHECK(DeserializeColors(std::string(2, '\0')).empty());
    CHECK(game.errors == "");
    const std::vector<Color> wild = {{std::nanf(""), 1e30f, -std::numeric_limits<float>::infinity(), 1}};
    CHECK(DeserializeColors(SerializeColors(wild)) == std::vector<Color>{{0, 1, 0, 1}});

    const std::vector<Color> cut = DeserializeColors(std::string_view(bytes).substr(0, 20));
    CHECK(game.Logged("colours"));
    CHECK((cut.size() == 2 && cut[0] == colors[0] && cut[1] == Color::Clear));
    CHECK(DeserializeColors("x").empty());
    CHECK(game.Logged("colours"));
    CHECK(SerializeColors(std::vector<Color>(5000)).size() == 2 + 4095 * 16);
    CHECK(game.Logged("too many colours"));
}
