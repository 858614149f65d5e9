#include "game/backend/DownloadManager.h"

#include "platform/device/Network.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TestServer.h"

TEST_CASE("pictures come once for all who ask, in spite of failures and breaks") {
    const NewMachine machine;
    std::mutex lock;
    std::map<std::string, int> asked; // by path
    TestServer server([&](const std::string& request) {
        const std::string path = request.substr(4, request.find(' ', 4) - 4);
        const std::lock_guard hold(lock);
        const int times = ++asked[path];
        if (path == "/gone") return TestServer::Page("", "404 Not Found");
        if (path == "/text") return TestServer::Page("no picture");
        if (path == "/weak" && times < 3) return std::string(); // the line breaks
        return TestServer::Page(Image(2, 2).ToPng());
    });
    const auto timesAsked = [&](const char* path) {
        const std::lock_guard hold(lock);
        return asked[path];
    };

    StartedGame ann("ann", server.Address(""));
    auto& downloads = Object::Create("Downloads").Add<DownloadManager>();
    auto& page = Object::Create("Page").Add<DownloadManager>(); // any component can listen
    int pictures = 0, failures = 0;
    const auto get = [&](const char* path) {
        downloads.Download(server.Address(path), page,
                           [&](const TexturePtr& picture) { ++(picture ? pictures : failures); });
    };

    for (const char* path : {"/a", "/a", "/weak", "/gone", "/text"}) get(path);
    CHECK(ann.RunUntil([&] { return pictures == 3 && failures == 2; }));
    CHECK(timesAsked("/a") == 1);
    CHECK(timesAsked("/weak") == 3);
    CHECK(timesAsked("/gone") == 1); // it won't be there the next time either
    get("/a");
    CHECK(pictures == 4); // at once

    const auto before = std::exchange(Network::setting, Network::Setting::Off);
    get("/b");
    ann.game.Run(600);
    CHECK(timesAsked("/b") == 0);
    Network::setting = before;
    CHECK(ann.RunUntil([&] { return pictures == 5; }));

    get("/c");
    page.object.Destroy(); // the player has left it
    CHECK(ann.RunUntil([&] { return timesAsked("/c") == 1; }));
    ann.game.Run(50);
    CHECK(pictures == 5);
    ann.ExpectErrors();
}
