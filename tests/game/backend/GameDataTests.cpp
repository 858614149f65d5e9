#include "game/backend/gamedata/GameData.h"
#include "game/core/ConfigFile.h"
#include "platform/base/Calendar.h"
#include "platform/base/Files.h"
#include "tests/support/HappensSoon.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestGame.h"

#include <thread>

using Difficulty = GameData::Difficulty;
using Mode = GameData::Mode;

namespace {

/// A player who has done nothing yet, with a data folder of his own.
struct NewPlayer {
    NewPlayer() { GameData::DestroyAll(); }

    GameData& Data() { return GameData::Current(); }

    /// All records in his file, after the writer has had time for more; however busy the machine is, so many are
    /// awaited.
    std::vector<GameRecord> Written(std::size_t awaited) {
        CHECK(HappensSoon([this] { return Data().records.IsOnDisk(); }));
        std::vector<GameRecord> records;
        for (int tries = 0; tries == 0 || (records.size() < awaited && tries < 120); ++tries) {
            std::this_thread::sleep_for(std::chrono::milliseconds(250));
            records = InFile();
        }
        return records;
    }
    static std::vector<GameRecord> InFile() {
        const std::string bytes = Files::Read(Files::ForUser(ConfigFile::UserId(), ".data")).value_or("");
        ReadableRecords read = ReadRecords(bytes);
        CHECK(read.bytes == bytes.size());
        return read.records;
    }

    TestFolder folder;
    TestGame game;
};

} // namespace

TEST_CASE("records have the bytes that the server reads") {
    const auto bytesOf = [](const GameRecord& record) {
        BinaryWriter file;
        record.Write(file);
        return file.Bytes();
    };
    CHECK(bytesOf({.type = RecordType::DonutV2, .Time = 1}) == std::string("\x2E\0\0\0\0\0\0\0\xF0\x3F", 10));
    CHECK(bytesOf({.type = RecordType::WheelieV1, .period = 1}).substr(10) == std::string("\0\0\x80\x3F", 4));
    CHECK(bytesOf({.type = RecordType::DuneFinishV1}).substr(10) == std::string("\0\0", 2));
    const std::string start =
        bytesOf({.type = RecordType::SessionStartedV2, .mode = 3, .difficulty = 0, .text = "GT", .flag = true});
    CHECK(start.substr(10) == std::string("\x03\0\x02GT\x01", 6));

    const std::string track =
        bytesOf({.type = RecordType::RaceFinishV1, .positions = {{1, 2, 3}}, .velocities = {{4, 5, 6}}});
    BinaryReader whole(track);
    CHECK(GameRecord::Read(whole).velocities.front() == Vector3(4, 5, 6));
    for (const std::string& damaged : {track.substr(0, 30), std::string("\xFF\xFF\0\0\0\0\0\0\0\0", 10),
                                       track.substr(0, 10) + "\xFF\xFF" + track.substr(12)}) {
        BinaryReader file(damaged);
        CHECK_THROWS(GameRecord::Read(file));
    }
}

TEST_CASE("a record is a line for who looks for lost experience") {
    const double noon = Calendar::FromMilliseconds(1'798'113'600'000);
    CHECK(GameRecord{.type = RecordType::AirTimeV0, .Time = noon, .period = 1.5f}.Dump() ==
          "AirTimeV0 , Time = 2026-12-24 12:00:00 , 1.5");
    CHECK(GameRecord{.type = RecordType::SessionStartedV2, .Time = noon, .mode = 3, .text = "WindRacer", .flag = true}
              .Dump() == "SessionStartedV2 , Time = 2026-12-24 12:00:00 , 3 , 0 , WindRacer , 1");
    CHECK(GameRecord{.type = RecordType::DuneFinishV1, .Time = 12.5, .positions = {{}, {}}}.Dump() ==
          "DuneFinishV1 , Time = 12.5 , 2 samples");
}

TEST_CASE("tricks are worth what the rules say") {
    NewPlayer player;
    GameData& data = player.Data();
    data.done_Doughnut = data.done_BlownTire = data.done_BulbBurstSingle = true; // no first times here
    const auto worthOf = [&](int times, void (*trick)()) {
        const int before = data.MYXP;
        for (int i = 0; i < times; ++i) trick();
        return data.MYXP - before;
    };
    CHECK(worthOf(10, GameData::Donut) == 0); // nobody plays
    CHECK(data.Donut10 == 0);

    GameData::SessionStarted("LandCruiser", Mode::Free, Difficulty::None, false);
    CHECK(worthOf(100, GameData::Donut) == 2 * 5 + 5 * 1);
    CHECK(data.Donut50 == 2);
    CHECK(data.Donut10 == 10);
    CHECK(worthOf(4, GameData::TyreBurst) == 1 + 2 + 1);
    CHECK(worthOf(200, GameData::BulbBurst) == 10 + 10);
    CHECK(worthOf(1, GameData::HatsOff) == 500);
    CHECK(worthOf(1, GameData::HatsOff) == 5);
    CHECK(worthOf(1, [] { GameData::Wheelie_Front(2.5f); }) == 501);
    CHECK(worthOf(1, [] { GameData::Wheelie_Rear(0.5f); }) == 0);
    CHECK(data.WheeliePeriod == 3);
    CHECK(worthOf(1, [] { GameData::GoalAt({}); }) == 11);
    GameData::SessionFinished();

    const auto takeCone = [] { GameData::ConeCollectedAt({}); };
    for (const auto& [mode, difficulty, worth] : {std::tuple(Mode::RizidAttack, Difficulty::Easy, 3),
                                                  {Mode::RizidAttack, Difficulty::Medium, 4},
                                                  {Mode::RizidAttack, Difficulty::Hard, 7},
                                                  {Mode::Multiplayer, Difficulty::None, 21},
                                                  {Mode::Free, Difficulty::None, 0}}) {
        GameData::SessionStarted("LandCruiser", mode, difficulty, false);
        CHECK(worthOf(21, takeCone) == worth);
        GameData::SessionFinished();
    }

    GameData::Enable = false; // a replay changes nothing
    CHECK(worthOf(3, GameData::HatsOff) == 0);
    GameData::Enable = true;
}

TEST_CASE("pages tell a player what he has done also without the services") {
    NewPlayer player;
    GameData& data = player.Data();
    GameData::SessionStarted("LandCruiser", Mode::RizidAttack, Difficulty::Easy, false);
    GameData::FireRizid();
    GameData::SessionFinished();
    GameData::EndGame(GameData::EndGameType::WIN, 1, 2, 300);
    GameData::ProfilePageVisited();
    CHECK(data.FireRizidSolo == 1);
    CHECK(data.gold_medals == 1);
    CHECK(data.profile_page_visited == 1);
}

TEST_CASE("climbs pay by their time") {
    PlayerTotals totals;
    Scoring scoring(totals);
    for (const auto& [seconds, worth] : {std::pair(1.9, 7), {2.5, 4}, {3.5, 2}, {4.5, 1}, {6.0, 0}}) {
        totals.MYXP = 0;
        scoring.Count({.type = RecordType::Dune2StartV0, .Time = 10});
        scoring.Count({.type = RecordType::DuneFinishV1, .Time = 10 + seconds}); // of another dune
        scoring.Count({.type = RecordType::Dune2FinishV0, .Time = 10 + seconds});
        CHECK(totals.MYXP == worth);
    }
}

TEST_CASE("a session's records reach the file together and give the same totals to whoever reads them") {
    NewPlayer player;
    GameData::ApplicationStarted();
    CHECK(player.Written(1).size() == 1);
    GameData::SessionStarted("LandCruiser", Mode::RizidAttack, Difficulty::Hard, false);
    for (int i = 0; i < 9; ++i) GameData::ConeCollectedAt({1, 2, 3});
    GameData::Donut();
    CHECK(player.Written(1).size() == 1);
    GameData::SessionClosedByUser();
    const std::vector<GameRecord> records = player.Written(13);
    CHECK(records.size() == 13);
    CHECK(records.back().Name() == "SessionClosedByUserV0");

    PlayerTotals totals;
    Scoring scoring(totals);
    for (const GameRecord& record : records) scoring.Count(record);
    CHECK(totals.MYXP == 503);
    CHECK(totals.MYXP == player.Data().MYXP);
    CHECK(totals.ConeHardCount == 9);

    player.Data().SetData(ReplyFrom(totals)); // as the server answers
    CHECK(player.Data().MYXP == 503);
    CHECK(player.Data().ConeHardCount == 9);
    CHECK_FALSE(player.Data().done_AirTime);
}

TEST_CASE("an upload takes what is there, and a failed one loses nothing") {
    NewPlayer player;
    GameData::NosUsed();
    CHECK(player.Written(1).size() == 1);
    RecordFile& records = player.Data().records;
    CHECK(records.BeginUpload().size() == 10);
    GameData::SmokeUsed(); // meanwhile
    CHECK(player.Written(1).size() == 1);
    records.EndUpload(false);
    CHECK(player.Written(2).size() == 2);
    CHECK(records.NotSent().size() == 2);
    records.BeginUpload();
    records.EndUpload(true);
    CHECK(player.Written(0).empty());
    GameData::EffectUsed();
    CHECK(player.Written(1).size() == 1);
    CHECK(records.NotSent().size() == 1);

    records.BeginUpload();
    GameData::NosUsed();
    GameData::DestroyAll(); // the player leaves before the answer comes
    CHECK(player.Written(2).size() == 2);
}

TEST_CASE("what a drive has brought goes up also when the player has begun the next one at once") {
    NewPlayer player;
    GameData::SessionStarted("LandCruiser", Mode::RizidAttack, Difficulty::Hard, false);
    GameData::ConeCollectedAt({1, 2, 3});
    GameData::SessionFinished();
    GameData::SessionStarted("LandCruiser", Mode::RizidAttack, Difficulty::Hard, false);
    GameData::ConeCollectedAt({1, 2, 3});
    const std::vector<GameRecord> sent = ReadRecords(player.Data().records.BeginUpload()).records;
    REQUIRE(sent.size() == 3);
    CHECK(sent.back().type == RecordType::SessionFinishedV0);
}

TEST_CASE("a killed game loses nothing that it had won, not even while the disk was full") {
    NewPlayer player;
    player.game.Run(); // at 0 a clock would pass for a record without a time
    player.Data();
    const std::filesystem::path fullDisk = Files::ForUser(ConfigFile::UserId(), ".session1");
    std::filesystem::create_directory(fullDisk); // so that nothing can be written there
    GameData::SessionStarted("LandCruiser", Mode::Free, Difficulty::None, false);
    GameData::HatsOff();
    CHECK(player.Written(0).empty());
    std::filesystem::remove(fullDisk);
    GameData::ClimbStarted(GameData::Climb::Dune); // whose time is no date
    CHECK(player.Written(0).empty());
    CHECK(player.game.Logged("can't write"));
    while (player.game.Logged("can't write")) { // it has tried again and again
    }
    const std::filesystem::path later = player.folder.path / "later";
    std::filesystem::create_directory(later);
    std::filesystem::copy(Files::Data(), later / "data", std::filesystem::copy_options::recursive);
    GameData::DestroyAll();
    Files::SetFolder(later); // as the killed game has left it

    for (int start = 0; start < 2; ++start) {
        CHECK(player.Data().MYXP == 500);
        const std::vector<GameRecord> records = player.Written(4);
        REQUIRE(records.size() == 4);
        CHECK(records[1].type == RecordType::HatsOffV1);
        CHECK(records[3].type == RecordType::SessionClosedByUserV0);
        CHECK(records[3].Time == records[1].Time);
        GameData::DestroyAll();
    }
}

TEST_CASE("a game that is killed as a drive ends counts it once") {
    NewPlayer player;
    GameData::SessionStarted("LandCruiser", Mode::Free, Difficulty::None, false);
    GameData::HatsOff();
    CHECK(player.Written(0).empty());
    const std::filesystem::path file = Files::ForUser(ConfigFile::UserId(), ".session1");
    const std::string session = Files::Read(file).value_or("");
    GameData::SessionFinished();
    GameData::DestroyAll();
    Files::Replace(file, session); // which it hadn't removed yet
    player.Data();
    CHECK(player.Written(3).size() == 3);
    CHECK_FALSE(std::filesystem::exists(file));
}

TEST_CASE("what a killed game had won waits while the disk is full, also when the player drives meanwhile") {
    NewPlayer player;
    BinaryWriter hat;
    GameRecord{.type = RecordType::HatsOffV1, .Time = 1}.Write(hat);
    Files::Replace(Files::ForUser(ConfigFile::UserId(), ".session1"), hat.Bytes());
    const std::filesystem::path fullDisk = Files::ForUser(ConfigFile::UserId(), ".data.new");
    std::filesystem::create_directories(fullDisk / "something"); // so that nothing can be written there
    GameData::SessionStarted("LandCruiser", Mode::Free, Difficulty::None, false);
    CHECK(player.Written(0).empty());
    CHECK(player.game.Logged("can't write"));
    std::filesystem::remove_all(fullDisk);
    GameData::SessionFinished();
    CHECK(player.Written(2).size() == 2);
    GameData::DestroyAll();
    CHECK(player.Written(3).size() == 3);
}

TEST_CASE("two games of one player add up") {
    NewPlayer player;
    GameData::HatsOff();
    GameData::Current().SaveProfile();
    GameData other(ConfigFile::UserId()); // as another program has it
    other.snowman_hat_off += 2;
    other.MYXP += 10;
    other.SaveProfile();
    other.records.Hold(true); // it is in a session
    other.records.Add({.type = RecordType::SessionStartedV2, .Time = 1});
    GameData::HatsOff();
    GameData::Current().SaveProfile();
    CHECK(player.Written(2).size() == 2);
    CHECK(player.Data().records.BeginUpload().size() == 20);
    CHECK(other.records.BeginUpload() == ""); // one at a time
    player.Data().records.EndUpload(true);
    other.records.Add({.type = RecordType::SessionFinishedV0, .Time = 2});
    other.records.Hold(false);
    CHECK(player.Written(2).size() == 2);
    GameData::DestroyAll();
    CHECK(player.Data().MYXP == 515);
    CHECK(player.Data().snowman_hat_off == 4);

    other.SetData(ReplyFrom(player.Data())); // the servers have counted both
    GameData::DestroyAll();
    CHECK(player.Data().MYXP == 515);
    CHECK(player.Data().snowman_hat_off == 4);
}

TEST_CASE("what is won after a like for somebody with an endless id counts") {
    NewPlayer player;
    GameData::LikeUsed(std::string(300, 'x'), std::string(300, 'y')); // as his game tells them
    GameData::TigerHits();
    CHECK(player.Written(2).size() == 2);
}

TEST_CASE("records behind damage don't get lost with it") {
    BinaryWriter hat, longName; // services would refuse that one again and again
    GameRecord{.type = RecordType::HatsOffV1, .Time = 1}.Write(hat);
    longName.Write<std::uint16_t>(std::uint16_t(RecordType::JoinAreaV0));
    longName.Write<double>(1);
    longName.WriteText(std::string(20'000, 'x'));
    for (const std::string& damage : {std::string("half"), longName.Take()}) {
        NewPlayer player;
        const std::filesystem::path file = Files::ForUser(ConfigFile::UserId(), ".data");
        Files::Replace(file, hat.Bytes() + damage);
        GameData::TigerHits();
        CHECK(player.Written(2).size() == 2);
        CHECK(player.game.Logged("is damaged at its end"));
        CHECK(Files::Read(file.string() + ".damaged") == hat.Bytes() + damage);
    }
}

TEST_CASE("the profile lasts, and its older forms are read") {
    NewPlayer player;
    GameData& data = player.Data();
    data.MYXP = 42;
    data.WheeliePeriod = 1.5f;
    data.DuneTime = "0.5";
    data.done_HatsOff = true;
    data.share_clicked = {{"car4", 2}};
    data.SaveProfile();
    const std::string file = *Files::Read(Files::ForUser(ConfigFile::UserId(), ".profile"));
    GameData::DestroyAll();
    CHECK(player.Data().MYXP == 42);
    CHECK(player.Data().share_clicked.at("car4") == 2);
    CHECK(player.Data().GetFieldValue("MYXP") == "42");
    CHECK(player.Data().GetFieldValue("DuneTime") == "0.5");
    CHECK(player.Data().GetFieldValue("Nothing") == "0");
    CHECK(player.game.Logged("field Nothing is not fount in GameData"));

    BinaryWriter old; // 0.3 has neither goals, first times nor air time
    old.Write<float>(0.3f);
    for (int i = 1; i <= 4; ++i) old.Write<std::int32_t>(i); // cones
    old.Write<std::int32_t>(77);
    Files::Replace(Files::ForUser(ConfigFile::UserId(), ".profile"), old.Bytes());
    GameData::DestroyAll();
    CHECK(player.Data().ConeMultiCount == 4);
    CHECK(player.Data().MYXP == 77); // what stands before the cut
    CHECK(player.game.Logged("the data ends too early"));

    Files::Replace(Files::ForUser(ConfigFile::UserId(), ".profile"), std::string(300, '?'));
    GameData::DestroyAll();
    CHECK(player.Data().MYXP == 0);
    CHECK(player.game.Logged("is no profile; it is kept as"));
}

TEST_CASE("who loses his profile has what the servers had counted, and what he has done since") {
    for (const char* const damage : {"", "????????"}) {
        NewPlayer player;
        PlayerTotals counted;
        counted.MYXP = 700;
        counted.done_HatsOff = true;
        const bool isKnown = *damage; // to the servers
        if (isKnown) player.Data().SetData(ReplyFrom(counted));
        GameData::HatsOff();
        CHECK(player.Written(1).size() == 1);
        GameData::DestroyAll();
        Files::Replace(Files::ForUser(ConfigFile::UserId(), ".profile"), damage);
        CHECK(player.Data().MYXP == (isKnown ? 705 : 500));
        CHECK(player.game.Logged("is no profile; it is kept as"));
        GameData::DestroyAll();
        CHECK(player.Data().MYXP == (isKnown ? 705 : 500));
    }
}

TEST_CASE("what lies behind damage in a profile is as the servers had counted it") {
    NewPlayer player;
    PlayerTotals counted;
    counted.MYXP = 700;
    counted.gold_medals = 3;
    player.Data().SetData(ReplyFrom(counted));
    player.Data().MYXP = 900;
    player.Data().SaveProfile();
    GameData::DestroyAll();
    const std::filesystem::path file = Files::ForUser(ConfigFile::UserId(), ".profile");
    Files::Replace(file, Files::Read(file)->substr(0, 100));
    CHECK(player.Data().MYXP == 900);
    CHECK(player.Data().gold_medals == 3);
    CHECK(player.game.Logged("the data ends too early"));
}

TEST_CASE("a profile for which there was no room on the disk is written once there is some") {
    const TestFolder folder;
    TestGame game;
    const std::filesystem::path place = folder.path / "later a folder", path = place / "ann.profile";
    Files::Replace(place, "");
    ProfileFile profile(path);
    PlayerTotals totals;
    totals.MYXP = 500;
    profile.Keep(totals);
    profile.Write();
    CHECK(game.Logged("can't write"));
    std::filesystem::remove(place);
    std::filesystem::create_directory(place);
    profile.Write();
    PlayerTotals read;
    CHECK(ProfileFile(path).Read(read));
    CHECK(read.MYXP == 500);
}
