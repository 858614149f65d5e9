#include "game/social/support/Support.h"

#include "game/core/storage/Stored.h"
#include "game/social/inbox/Conversation.h"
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
    Object& page = *Object::Spawn("Support");
    SupportChatView& support = *page.Get<SupportChatView>();
    const auto seen = [&] {
        std::map<float, std::string, std::greater<>> rows;
        for (const MessageBubble* row : page.GetAllInChildren<MessageBubble>(Object::Include::OnlyActive))
            rows[row->object.Get<UIArea>()->offset.y] = row->text->text;
        std::string all;
        for (const auto& [place, text] : rows) all += text + '|';
        return all;
    };
    for (const char* text : {"My car is gone", "  ", "Hello?"}) {
        support.userInput->SetText(text);
        support.DoSend();
    }
    ann.game.Run(50);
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
    Object& label = Object::Create("Last");
    label.Add<UILabel>();
    label.Add<UILabelSupport>().OnFrame();
    CHECK(label.Get<UILabel>()->text == "Behind you");

    Object::Create("servers").Add<NetworkChecker>();
    Account::SignOut();
    support.userInput->SetText("Thanks");
    support.DoSend();
    CHECK(support.userInput->text == "Thanks"); // nobody would have got it
}
