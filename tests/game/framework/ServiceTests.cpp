/*
 * Checks two services that reach outside the game: switches fetched from a server, and speech
 * clips found by a key. ServerAppConfig holds its answer in static members and ApplicationConfig
 * is a single instance, so the switches are cleared before each round and once more at the end.
 * Answers come some frames later, so the cases step the game before they look.
 */
#include "game/framework/services/ApplicationConfig.h"
#include "game/framework/services/SpeechClips.h"
#include "game/framework/services/TimerUtil.h"
#include "game/framework/text/Localization.h"

#include "platform/device/Preferences.h"
#include "tests/support/HappensSoon.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"
#include "tests/support/TestServer.h"

using namespace framework;

TEST_CASE("switches come from the server, and what is missing keeps its default") {
    struct Case {
        const char *name, *body;
        bool isReady, showsHelp;
        const char* error;
    };
    // Until a list has arrived, the local setting of true stands. Once there is one, a switch that
    // isn't in it counts as off, and so does "True", since the match with "true" is exact. Of two
    // entries with the same name the first wins.
    const Case cases[] = {
        {"refused", R"({"Error":"who are you?"})", false, true, "who are you?"},
        {"without a list", R"({"Error":""})", false, true, "no switches"},
        {"without this one", R"({"Configs":[{"Name":"Other","Value":"true"}],"Error":""})", true, false, nullptr},
        {"not quite true", R"({"Configs":[{"Name":"ShowInGameHelp","Value":"True"}],"Error":""})", true, false,
         nullptr},
        {"twice",
         R"({"Configs":[{"Name":"ShowInGameHelp","Value":"true"},{"Name":"ShowInGameHelp","Value":"false"}],"Error":""})",
         true, true, nullptr},
    };
    const TestFolder data;
    TestScreen screen;
    // The handler refers to both, so they are declared before the server and outlive it. The
    // counter is atomic because the handler raises it while the test reads it.
    std::string body;
    std::atomic<int> asked = 0;
    const TestServer server([&](const std::string& request) {
        // Counts just the requests with the right path and application name, so a wrongly built
        // address makes the wait below fail.
        if (request.find("/near/app_config.jsp") != request.npos && request.find("app=School") != request.npos) ++asked;
        return TestServer::Page(body);
    });
    ApplicationConfig& settings = ApplicationConfig::Instance();
    settings.applicationName = "School";
    settings.localServer = server.Address("/near/");
    settings.useLocalServer = settings.showInGameHelp = true;
    int times = 0;
    for (const Case& now : cases) {
        CAPTURE(now.name);
        ServerAppConfig::IsReady = false;
        ServerAppConfig::Configs.clear();
        body = now.body;
        // The answer of the round before has been cleared, so this reads the local setting.
        CHECK(settings.ShowInGameHelp());
        Object::Create("Switches").Add<ServerAppConfig>();
        ++times;
        // Waits for the request as well as for its outcome, which is either a list or a logged
        // error.
        CHECK(HappensSoon([&] {
            screen.game.Run();
            return asked == times && (ServerAppConfig::IsReady || screen.game.errors != "");
        }));
        CHECK(ServerAppConfig::IsReady == now.isReady);
        CHECK(settings.ShowInGameHelp() == now.showsHelp);
        if (now.error) CHECK(screen.game.Logged(now.error));
    }
    CHECK(ServerAppConfig::Get("Nothing", "default") == "default");
    ServerAppConfig::IsReady = false;
    ServerAppConfig::Configs.clear();
}

TEST_CASE("recorded speech is found by voice, language and text") {
    const TestFolder data;
    TestScreen screen;
    ApplicationConfig::Instance().voiceModelName = "Narrator";
    Localization::SetCurrentLanguage(LanguageCode::EN);
    const std::string longest(100, 'a');
    // The key begins with voice and language, so the same text leads to another clip after a
    // change of either. A text of 100 characters is used as it is; with 101 it gives way to 64
    // characters, which bounds the length of the key.
    CHECK(TextToSpeech::GetKeyWLang("Turn left") == "Narrator/EN/Turn left");
    CHECK(TextToSpeech::GetKeyWLang(longest) == "Narrator/EN/" + longest);
    CHECK(TextToSpeech::GetKeyWLang(longest + 'a').size() == std::string("Narrator/EN/").size() + 64);
    Localization::SetCurrentLanguage(LanguageCode::AR);
    CHECK(TextToSpeech::GetKeyWLang("Turn left") == "Narrator/AR/Turn left");

    // The 16 bytes of the hash are written in Base64, hence 24 characters with two signs of
    // padding.
    CHECK(TextToSpeech::GetMd5Hash("abc") == "kAFQmDzST7DWlj99KOF/cg==");
    CHECK(ToJson(TextToSpeech::RequestBody{.text = "Turn left"}).find("\"eleven_multilingual_v2\"") !=
          std::string::npos);

    int calls = 0;
    const auto count = [&](const SoundPtr& clip) {
        ++calls;
        CHECK(!clip);
    };
    TextToSpeech::GetAudioClip("../../secret", count);
    // The callback doesn't run inside the call, even when there is no clip to be had; it comes in
    // a later frame with an empty pointer.
    CHECK(calls == 0);
    screen.game.Run(2);
    CHECK(calls == 1);
    TextToSpeech::GetAudioClip("Turn left", count);
    // The pending answer is dropped with the other timers, so a caller that cancels them won't be
    // called back.
    TimerUtil::CancelAll();
    screen.game.Run(2);
    CHECK(calls == 1);
    Preferences::Remove("CurrentLanguage");
}
