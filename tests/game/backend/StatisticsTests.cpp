#include "game/backend/Statistics.h"

#include "tests/support/StartedGame.h"
#include "tests/support/TestServer.h"

TEST_CASE("what a player buys is told once, also when the servers are away at first or more comes meanwhile") {
    const NewMachine machine;
    std::mutex lock;
    std::vector<std::string> heard;
    std::atomic<bool> isAway = true;
    std::atomic<int> refused = 0;
    TestServer server([&](const std::string& request) {
        if (!request.starts_with("POST /TolvaneStats/gamelogs/")) return TestServer::Page(R"({"error":""})");
        if (isAway) return ++refused, TestServer::Page(R"({"error":"closed"})");
        const std::lock_guard hold(lock);
        heard.push_back(request.substr(request.rfind("AppEngineLogs=")));
        if (heard.size() == 1) std::this_thread::sleep_for(std::chrono::milliseconds(50));
        return TestServer::Page(R"({"error":""})");
    });
    const auto isKept = [] { return !PlayerPrefsWrapper::GetString("AppEngineLogs").empty(); };
    const auto count = [&] {
        const std::lock_guard hold(lock);
        return heard.size();
    };

    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    Object::Create("Start").Add<AppEngineUtility>();
    ann.game.Run();
    AppEngineUtility::logEvent("plate 1");
    AppEngineUtility::logEvent("plate 1"); // a second click
    CHECK(ann.RunUntil([&] { return refused > 0; }));
    CHECK(isKept());

    isAway = false;
    ann.RunUntil([&] {
        AppEngineUtility::Instance->UploadLogEvents(); // as the next start does
        return count() == 1;
    });
    AppEngineUtility::logEvent("plate 2"); // the first one is on its way
    CHECK(ann.RunUntil([&] { return !isKept(); }));
    REQUIRE(count() == 2);
    CHECK(heard[0].starts_with("AppEngineLogs=plate%201&"));
    CHECK(heard[1].starts_with("AppEngineLogs=plate%202&"));
}
