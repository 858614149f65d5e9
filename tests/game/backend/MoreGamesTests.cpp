#include "game/backend/MoreGames.h"

#include "game/ui/menus/MoreGamesPage.h"
#include "platform/device/Device.h"
#include "platform/render/Image.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TestScreen.h"
#include "tests/support/TestServer.h"

TEST_CASE("the makers' other games are known when all their icons are there, and then cost one question a start") {
    const NewMachine machine;
    const std::string list = R"({"data":[{"id":7,"eng_title":"../Boats","link":"https://a.example"},{"id":8}]})";
    std::atomic<bool> isBusy = true;
    std::atomic<int> icons = 0;
    TestServer server([&](const std::string& request) {
        if (request.find("getmoregames") != request.npos) return TestServer::Page(list);
        ++icons;
        if (isBusy) return TestServer::Page("", "503 Busy");
        const bool hasIcon = request.find("game_id=7") != request.npos;
        return hasIcon ? TestServer::Page(Image(3, 2).ToPng()) : TestServer::Page("", "404 Not Found");
    });
    StartedGame ann("ann", server.Address(""));
    const auto start = [&] {
        const Ref<Object> games = Object::Create("MoreGames");
        games->Add<DownloadMoreGames>();
        CHECK(ann.RunUntil([&] { return !games; }));
    };

    start();
    CHECK(MoreGames::Known().data.empty());
    isBusy = false;
    const auto icon = MoreGames::Game{.id = 7, .eng_title = "../Boats"}.IconFile();
    std::filesystem::create_directory(icon.string() + ".new"); // as if the disk were full
    start();
    CHECK(MoreGames::Known().data.empty());
    ann.ExpectErrors();
    start();
    REQUIRE(MoreGames::Known().data.size() == 2);
    CHECK(MoreGames::Known().data[0].IconFile() == icon);
    CHECK(icon.parent_path() == Files::Data());
    CHECK(Image::Load(icon).width == 3);
    icons = 0;
    start();
    CHECK(icons == 0);
}

TEST_CASE("a friend can be told of the makers' other games, once they can be had") {
    const NewMachine machine;
    TestScreen screen;
    EncryptedPlayerPrefs::SetString("more_games_data", R"({"data":[
        {"eng_title":"Boats","link":"https://a.example"},
        {"eng_title":"Trucks","link":"https://b.example","is_released":"false"}]})");
    Object::Spawn("MoreGamesPage");
    screen.game.Run(2);
    CHECK(Object::FindAll<MoreGamesRow>().size() == 2);
    int shared = 0;
    for (const MoreGamesRow* row : Object::FindAll<MoreGamesRow>())
        if (row->share->IsActive()) row->share->Send("OnClick"), ++shared;
    CHECK(shared == 1);
    CHECK(Device::Clipboard() == "Hey ... Play Boats\nhttps://a.example");
}
