/*
 * Asks MarkingManager for texts with vowel marks, against a small local server that plays the
 * service. A request takes the server's address and the model from ApplicationConfig and the key
 * from the environment, runs as a routine over several frames and hands its result to a callback.
 * Results are kept in MarkedTextList, which the whole program shares, so the tests empty it before
 * they count requests.
 */
#include "game/core/ApplicationConfig.h"
#include "game/core/text/TextMarking.h"

#include "platform/scene/Scene.h"
#include "platform/ui/UILabel.h"
#include "tests/support/Folders.h"
#include "tests/support/HappensSoon.h"
#include "tests/support/TestScreen.h"
#include "tests/support/TestServer.h"

#include <cstdlib>

using Models = ApplicationConfig::MarkingModels;

TEST_CASE("a text goes to the marking service with its prompt, and only once") {
    struct Case {
        Models model;
        const char *prompt, *sent, *reply;
    };
    // The fragments show where a prompt goes. The known "Vowels" adds an instruction for the
    // system, while the unknown one adds nothing, as the list of messages closes after the user's.
    // All cases share one text and differ in their prompt, so each has to reach the server.
    const Case cases[] = {
        {Models::Gemini, "", R"({"contents":[{"parts":[{"text":"نص"}]}]})",
         R"({"candidates":[{"content":{"parts":[{"text":" نَصّ\n"}]}}]})"},
        {Models::Gemini, "Vowels", R"(Add the vowel marks to this text:\nنص"}]}],"system_instruction":{"parts":[)",
         R"({"candidates":[{"content":{"parts":[{"text":"نَصّ"}]}}]})"},
        {Models::ChatGPT, "Unknown", R"("messages":[{"content":[{"text":"نص","type":"text"}],"role":"user"}])",
         R"({"choices":[{"message":{"role":"assistant","content":"نَصّ"}}]})"},
    };
    TestScreen screen;
    MarkingManager::MarkedTextList().clear();
    std::string request, reply;
    // The server may answer on another thread, so the counter is atomic. The reply is set before
    // the request is made, and the request is read only after its answer has arrived.
    std::atomic<int> count = 0;
    const TestServer server([&](const std::string& heard) {
        request = heard;
        ++count;
        return TestServer::Page(reply);
    });
    setenv("TOLVANE_MARKING_KEY", "secret", 1);
    ApplicationConfig::Instance().markingServer = server.Address("");
    int asked = 0;
    for (const Case& now : cases) {
        CAPTURE(now.prompt);
        ApplicationConfig::Instance().markingModel = now.model;
        reply = now.reply;
        std::string marked;
        const auto get = [&](const std::string& text) { marked = text; };
        MarkingManager::GetMarked("نص", now.prompt, get);
        // The routine moves on only while frames run, so the waiting has to run them itself.
        CHECK(HappensSoon([&] {
            screen.game.Run();
            return marked != "";
        }));
        // The first reply has a space before the text and a line end after it, and both must be
        // gone.
        CHECK(marked == "نَصّ");
        CHECK(request.find(now.sent) != request.npos);
        CHECK(request.find("Content-Type: application/json") != request.npos);
        // One service takes the key in a header and the other in the address. It must be in the
        // right place and not in both.
        const bool isInHeader = request.find("Authorization: Bearer secret") != request.npos;
        CHECK(isInHeader == (now.model == Models::ChatGPT));
        CHECK((request.find("?key=secret") != request.npos) == !isInHeader);
        CHECK(count == ++asked);
        // The second request is answered from the list before GetMarked returns, as no frame runs
        // in between.
        marked.clear();
        MarkingManager::GetMarked("نص", now.prompt, get);
        CHECK(marked == "نَصّ"); // at once
    }
    // Counting once more at the end catches a request that was sent for an answer already known.
    CHECK(count == asked);
    unsetenv("TOLVANE_MARKING_KEY");
    MarkingManager::MarkedTextList().clear();
}

TEST_CASE("a text that is known with its marks needs no service") {
    TestScreen screen;
    Content::Open(CONTENT);
    Scene::Load("Texts");
    screen.game.Run(2);
    const UILabel& headline = *Object::Find("Columns/Arabic/Head")->Get<UILabel>();
    // The marked text has to be there right after the click, without a frame or an answer from a
    // server.
    Object::Find("Vowels")->Send("OnClick");
    CHECK(headline.text == "بَقِيَتْ ثَلَاثُ لَفَّاتٍ");
}

TEST_CASE("a marking that fails is logged without its key, and can be tried again") {
    struct Case {
        const char *key, *status, *body;
        std::vector<const char*> errors;
    };
    TestScreen screen;
    MarkingManager::MarkedTextList().clear();
    std::string status, body;
    std::atomic<int> count = 0;
    const TestServer server([&](const std::string&) {
        ++count;
        return TestServer::Page(body, status);
    });
    ApplicationConfig::Instance().markingServer = server.Address("");
    // The last case is a proper answer without any text in it. It isn't held to a message, but it
    // must not call the callback either.
    for (const Case& now :
         {Case{"", "200 OK", "{}", {"there is no key"}},
          {"secret", "400 Bad Request", "too long", {"Bad Request Response: too long", "Request failed: "}},
          {"secret", "500 Oops", "", {"Request failed: "}},
          {"secret", "200 OK", "{\"candidates\":[]}", {}}}) {
        CAPTURE(now.status);
        setenv("TOLVANE_MARKING_KEY", now.key, 1);
        status = now.status;
        body = now.body;
        // The callback must never run here, so the end of the routine is the only sign that the
        // request is over.
        const RoutineHandle asking =
            MarkingManager::GetMarked("نص", "", [](const std::string&) { FAIL("there is no text"); });
        CHECK(HappensSoon([&] {
            screen.game.Run();
            return !asking.IsRunning();
        }));
        CHECK(screen.game.errors.find("secret") == std::string::npos);
        for (const char* error : now.errors) CHECK(screen.game.Logged(error));
        // A failure must leave nothing in the list. All four cases ask for the same text and
        // prompt, so a stored result would keep the next one from being tried.
        CHECK(MarkingManager::MarkedTextList().empty());
    }
    // Without a key no request is sent, so four cases give three.
    CHECK(count == 3);
    unsetenv("TOLVANE_MARKING_KEY");
}
