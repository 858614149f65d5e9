#include "game/backend/ServerAppConfig.h"

#include "game/core/ApplicationConfig.h"
#include "game/core/ConfigFile.h"
#include "tests/support/HappensSoon.h"
#include "tests/support/Meanwhile.h"
#include "tests/support/TestScreen.h"
#include "tests/support/TestServer.h"

TEST_CASE("the servers may switch off the game's help, and what they don't say keeps its default") {
    struct Case {
        const char *name, *body;
        bool isReady, showsHelp;
        const char* error;
    };
    const Case cases[] = {
        {"refused", R"({"Error":"who are you?"})", false, true, "who are you?"},
        {"without this one", R"({"Configs":[{"Name":"Other","Value":"true"}],"Error":""})", true, false, nullptr},
        {"not quite true", R"({"Configs":[{"Name":"ShowInGameHelp","Value":"True"}],"Error":""})", true, false,
         nullptr},
        {"twice",
         R"({"Configs":[{"Name":"ShowInGameHelp","Value":"true"},{"Name":"ShowInGameHelp","Value":"false"}],"Error":""})",
         true, true, nullptr},
    };
    TestScreen screen;
    std::string body;
    std::atomic<int> asked = 0;
    const TestServer server([&](const std::string& request) {
        if (request.find("app_config.jsp") != request.npos && request.find("app=Tolvane") != request.npos) ++asked;
        return TestServer::Page(body);
    });
    const Meanwhile services(ConfigFile::localServices, server.Address(""));
    bool& showsHelp = ApplicationConfig::Instance().showInGameHelp;
    int times = 0;
    for (const Case& now : cases) {
        CAPTURE(now.name);
        ServerAppConfig::Configs.reset();
        showsHelp = true;
        body = now.body;
        Object::Create("Switches").Add<ServerAppConfig>();
        ++times;
        CHECK(HappensSoon([&] {
            screen.game.Run();
            return asked == times && (ServerAppConfig::Configs || screen.game.errors != "");
        }));
        CHECK(ServerAppConfig::Configs.has_value() == now.isReady);
        CHECK(showsHelp == now.showsHelp);
        Object& tips = *Object::Spawn("pages/Tips");
        CHECK(tips.IsActive() == now.showsHelp);
        if (now.error) CHECK(screen.game.Logged(now.error));
    }
    CHECK(ServerAppConfig::Get("Nothing", "default") == "default");
    ServerAppConfig::Configs.reset();
    showsHelp = true;
}
