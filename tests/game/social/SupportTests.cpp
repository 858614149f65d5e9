#include "game/social/support/Support.h"

#include "game/core/storage/Stored.h"
#include "game/social/inbox/Conversation.h"
#include "platform/input/Input.h"
#include "services/answers/Answers.h"
#include "tests/support/RunningServices.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TemporaryFolder.h"

TEST_CASE("what a player asks is sent once, also after the servers were away, and he reads the answer") {
    const NewMachine machine;
    const TemporaryFolder folder;
    RunningServices services(folder.path);
    Services desk(folder.path / "services.sqlite"); // at which those sit who answer
    desk.moderators = {"mia"};
    StartedGame ann("ann", "http://127.0.0.1:9");
    ann.SignIn();
    Object* page = Object::Spawn("Support");
    const auto openAgain = [&] {
        page->Destroy();
        ann.game.Run();
        page = Object::Spawn("Support");
        ann.game.Run(2);
    };
    const auto seen = [&] {
        std::map<float, std::string, std::greater<>> rows;
        for (const MessageBubble* row : page->GetAllInChildren<MessageBubble>(Object::Include::OnlyActive))
            rows[row->object.Get<UIArea>()->offset.y] = row->text->text;
        std::string all;
        for (const auto& [place, text] : rows) all += text + '|';
        return all;
    };
    const auto write = [&](const char* text) {
        SupportChatView& support = *page->Get<SupportChatView>();
        support.userInput->SetText(text);
        support.DoSend();
        return support.userInput->text;
    };
    for (const char* text : {"My car is gone", "  ", "Hello?"}) write(text);
    ann.game.Run(50);
    CHECK(seen() == "My car is gone|Hello?|");
    openAgain();
    CHECK(seen() == "My car is gone|Hello?|");
    ConfigFile::localServices = services.Address();
    const auto know = [&] {
        const Form form{{"userID", "mia"}, {"accessToken", "secret of mia"}, {"to", "ann"}};
        return AnswerTo("/TolvaneInfo/answer_support.jsp", form, desk);
    };
    CHECK(ann.RunUntil([&] { return know().find("Hello?") != std::string::npos; }));
    const std::string known = know();
    CHECK(known.find("gone") == known.rfind("gone"));
    const Form answer{{"userID", "mia"}, {"accessToken", "secret of mia"}, {"to", "ann"}, {"message", "Behind you"}};
    AnswerTo("/TolvaneInfo/answer_support.jsp", answer, desk);
    CHECK(ann.RunUntil([&] { return seen() == "My car is gone|Hello?|Behind you|"; }));
    PlayerPrefsWrapper::SetString("UnsentSupportTexts", "Hello?\n"); // he left before he heard that it had arrived
    openAgain();
    CHECK(ann.RunUntil([&] { return seen() == "My car is gone|Hello?|Behind you|"; }));
    const auto hint = [&] { return page->FindChild("Hint")->Get<UILabel>()->text; };
    CHECK(hint().find("Our answer comes here") != std::string::npos);
    ConfigFile::ownServices = services.Address(); // where nobody answers
    openAgain();
    CHECK(hint().find("Nobody else reads") != std::string::npos);
    ConfigFile::ownServices.clear();
    Object& label = Object::Create("Last");
    label.Add<UILabel>();
    label.Add<UILabelSupport>().OnFrame();
    CHECK(label.Get<UILabel>()->text == "Behind you");

    Object::Create("servers").Add<NetworkChecker>();
    Account::SignOut();
    CHECK(write("Thanks") == "Thanks"); // nobody would have got it
}

TEST_CASE("the first lines of a long talk with the support come back by Page Up") {
    const NewMachine machine;
    StartedGame ann("ann", "http://127.0.0.1:9");
    ann.SignIn();
    SupportChatView& support = *Object::Spawn("Support")->Get<SupportChatView>();
    for (int i = 0; i < 30; ++i) {
        support.userInput->SetText(Text("Hello ", i));
        support.DoSend();
    }
    ann.game.Run(2);
    CHECK(support.list->IsAtEnd());
    Input::Handle({.kind = InputEvent::Kind::KeyDown, .key = Key::PageUp});
    ann.game.Run(30);
    CHECK_FALSE(support.list->IsAtEnd());
}
