#include "platform/base/BinaryStream.h"
#include "platform/device/Preferences.h"
#include "tests/support/KillWhileSaving.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestGame.h"

#include <future>
#include <set>
#include <unistd.h>

TEST_CASE("binary records come back as they were, and cut ones don't") {
    BinaryWriter writer;
    writer.Write<std::uint16_t>(0xABCD);
    writer.Write<bool>(true);
    writer.Write<float>(-1.5f);
    writer.WriteText("Zoë");
    writer.WriteText(std::string(300, 'x'));
    writer.Write({1, 2, 3});
    writer.Write<std::uint32_t>(2);
    writer.Write<double>(7);
    writer.Write<double>(8);
    CHECK(writer.Bytes().substr(0, 3) == "\xCD\xAB\x01");
    CHECK(writer.Bytes().substr(7, 5) == "\x04Zo\xC3\xAB");

    const auto isAsWritten = [](std::string_view bytes) {
        BinaryReader reader(bytes);
        bool isSame = reader.Read<std::uint16_t>() == 0xABCD && reader.Read<bool>() && reader.Read<float>() == -1.5f;
        isSame = isSame && reader.ReadText() == "Zoë" && reader.ReadText().size() == 300;
        isSame = isSame && reader.ReadVector3() == Vector3(1, 2, 3) && reader.ReadCount(sizeof(double)) == 2;
        return isSame && reader.Read<double>() == 7 && reader.Read<double>() == 8 && reader.AtEnd();
    };
    CHECK(isAsWritten(writer.Bytes()));
    for (std::size_t length = 0; length < writer.Bytes().size(); ++length)
        CHECK_THROWS(isAsWritten(std::string_view(writer.Bytes()).substr(0, length)));
    CHECK_THROWS(BinaryReader("\xFF\xFF\xFF\xFF\xFF\xFF").ReadText());
}

TEST_CASE("a user's files stay in the data folder, each his own") {
    const TestFolder folder;
    std::set<std::filesystem::path> files;
    for (const std::string& id :
         {std::string("g123"), std::string("G123"), std::string("../../etc/passwd"), std::string(""),
          std::string("a:b"), std::string("a%3Ab"), std::string("a/b"), std::string("."), std::string("a\0b", 3),
          std::string(500, 'x'), std::string(501, 'x')}) {
        const std::filesystem::path file = Files::ForUser(id, ".data");
        CHECK(file.parent_path() == Files::Data());
        CHECK(files.insert(file).second);
        CHECK(Files::Replace(file, id));
        CHECK(Files::Read(file) == id);
    }
}

TEST_CASE("preferences keep one value a key, of the kind it was given") {
    const TestFolder folder;
    TestGame game;
    CHECK(Preferences::Get("level", 3) == 3);
    Preferences::Set("level", 4);
    Preferences::Set("volume", 1.0f);
    Preferences::Set("name", "Zoë \"Z\"");
    CHECK(Preferences::Get("level", 3) == 4);
    CHECK(Preferences::Get("level", "none") == "none");
    Preferences::Set("level", "five");
    CHECK(Preferences::Get("level", 3) == 3);
    Preferences::Remove("nothing");
    Preferences::Save();

    const std::filesystem::path other = folder.path / "other";
    Files::SetFolder(other); // reads anew
    CHECK_FALSE(Preferences::Has("level"));
    Files::SetFolder(folder.path);
    CHECK(Preferences::Get("level", "") == "five");
    CHECK(Preferences::Get("volume", 0.0f) == 1);
    CHECK(Preferences::Get("name", "") == "Zoë \"Z\"");

    const auto beginAnew = [&] {
        Files::SetFolder(other);
        Preferences::Has("level");
        Files::SetFolder(folder.path);
    };
    const auto damage = [&](std::initializer_list<const char*> names) {
        for (const char* name : names) Files::Replace(Files::Data() / name, "{ \"level\": ");
        beginAnew();
    };
    damage({"preferences.json"});
    CHECK(Preferences::Get("level", "") == "five"); // as it was when a game last began
    CHECK(game.Logged("is damaged"));
    CHECK(Files::Read(Files::Data() / "preferences.json.damaged"));
    for (const bool isInTheWay : {false, true}) { // lost, or nobody can read it
        std::filesystem::remove(Files::Data() / "preferences.json");
        if (isInTheWay) std::filesystem::create_directory(Files::Data() / "preferences.json");
        beginAnew();
        CHECK(Preferences::Get("level", "") == "five");
        CHECK(game.Logged("can't be read") == isInTheWay);
    }
    damage({"preferences.json", "preferences.json.copy"});
    CHECK_FALSE(Preferences::Has("level"));
    CHECK(game.Logged("is damaged"));
}

TEST_CASE("what can't be read is kept aside, each time") {
    const TestFolder folder;
    TestGame game;
    const std::filesystem::path file = Files::Data() / "preferences.json";
    std::filesystem::create_directories(file / "somebody's"); // no file at all
    Preferences::Set("level", 1);
    Preferences::Set("cars", 7);
    CHECK(game.Logged("can't be read; it is kept as"));
    CHECK(std::filesystem::exists(file.string() + ".damaged/somebody's"));
    Preferences::Save();
    Files::Replace(file, "nonsense"); // while the game runs
    Preferences::Set("level", 2);
    Preferences::Save();
    CHECK(game.Logged("is damaged; it is kept as"));
    CHECK(Files::Read(file.string() + ".damaged2") == "nonsense");
    CHECK(Files::Read(file) == "{\n \"cars\": 7,\n \"level\": 2\n}");
}

TEST_CASE("two games share their preferences, and nothing of either is lost") {
    const TestFolder folder;
    const std::filesystem::path file = Files::Data() / "preferences.json";
    Preferences::Set("mine", 1);
    Preferences::Set("old", 1);
    Preferences::Set("count", 5);
    Preferences::Save();
    const auto otherGame = [&](const char* text) {
        Files::Change(file, [&](const auto& before) {
            return before->substr(0, before->rfind('}') - 1) + ',' + text + '}'; // the last of two equal keys counts
        });
    };
    otherGame(R"("theirs": 7, "count": 9)");
    Preferences::Set("mine", 2);
    Preferences::Remove("old");
    Preferences::Save();
    CHECK(Preferences::Get("count", 0) == 5); // nothing changes under a running game
    Preferences::ChangeNewest({"count"}, [] { Preferences::Set("count", Preferences::Get("count", 0) + 1); });
    CHECK(Preferences::Get("count", 0) == 10);

    const std::filesystem::path elsewhere = folder.path / "other";
    Files::SetFolder(elsewhere); // reads anew
    Preferences::Has("mine");
    Files::SetFolder(folder.path);
    CHECK(Preferences::Get("mine", 0) == 2);
    CHECK(Preferences::Get("theirs", 0) == 7);
    CHECK(Preferences::Get("count", 0) == 10);
    CHECK_FALSE(Preferences::Has("old"));
}

TEST_CASE("games that start together agree on what is made only once") {
    const TestFolder folder;
    std::vector<std::future<std::string>> games;
    for (int game = 0; game < 8; ++game)
        games.push_back(std::async(std::launch::async, [&folder, game] {
            return Files::ReadOrMake(folder.path / "once", [game] { return std::to_string(game); });
        }));
    std::set<std::string> found;
    for (std::future<std::string>& game : games) found.insert(game.get());
    CHECK(found.size() == 1);
}

TEST_CASE("what another user of the machine keeps to himself stays his") {
    const TestFolder folder;
    TestGame game;
    const std::filesystem::path file = Files::Data() / "secret";
    CHECK(Files::Replace(file, "mine"));
    using Rights = std::filesystem::perms;
    std::filesystem::permissions(file, Rights::none);
    std::filesystem::permissions(Files::Data(), Rights::all);
    std::filesystem::permissions(folder.path, Rights::all);
    const uid_t me = geteuid();
    if (me == 0) REQUIRE(seteuid(65534) == 0); // root may read everything
    const bool isReplaced = Files::Replace(file, "another's");
    const std::string made = Files::ReadOrMake(file, [] { return "made"; });
    REQUIRE(seteuid(me) == 0);
    std::filesystem::permissions(file, Rights::owner_all);
    CHECK_FALSE(isReplaced);
    CHECK(made == "made");
    CHECK(Files::Read(file) == "mine");
    for (int tries = 0; tries < 2; ++tries) CHECK(game.Logged("Permission denied"));
}

TEST_CASE("a killed game leaves whole files") {
    const TestFolder folder;
    const std::filesystem::path file = Files::Data() / "preferences.json";
    for (int i = 0; i < 100; ++i) {
        int value = 0;
        KillWhileSaving(
            [&] {
                for (int key = 0; key < 200; ++key) Preferences::Set("key" + std::to_string(key), value);
                Preferences::Save();
                ++value;
            },
            i * 37);
        const std::optional<std::string> text = Files::Read(file);
        REQUIRE(text);
        REQUIRE(text->ends_with("}"));
    }
}
