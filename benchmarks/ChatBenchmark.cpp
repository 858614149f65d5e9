#include "benchmarks/Benchmark.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/chat/ChatView.h"
#include "game/social/messaging/InboxManager.h"
#include "platform/base/Content.h"
#include "platform/scene/GameLoop.h"
#include "tests/support/Folders.h"
#include "tests/support/TestFolder.h"

namespace {

/// The chat's list on a page, in which so many lines have come.
struct LongTalk {
    explicit LongTalk(int count) {
        Content::Open(CONTENT);
        Object& always = Object::Create("Always");
        always.Add<ChatManager>();
        always.Add<InboxManager>();
        always.Add<Players>();
        Object& page = *Object::Spawn("ui/Page");
        view = Object::Spawn("ui/UnevenList", {.parent = &page,
                                               .prepare =
                                                   [](Object& made) {
                                                       UnevenList& list =
                                                           *made.FindChild("Content/Rows")->Get<UnevenList>();
                                                       list.row = "chat/Line";
                                                       made.Add<ChatView>().list = &list;
                                                   }})
                   ->Get<ChatView>();
        view->LoadChat("Global");
        loop.RunFrame(0.02f);
        std::vector<ChatMessage> lines;
        for (int i = 0; i < count; ++i)
            lines.push_back({.SenderId = std::to_string(i / 3 % 50),
                             .SenderName = "Noura",
                             .Message = std::string(std::size_t(i % 7 + 1) * 12, 'x'),
                             .Time = std::to_string(1'700'000'000'000 + i * 60'000)});
        ChatManager::OnReceiveChatMessage.Raise("Global", lines);
    }

    const TestFolder folder;
    GameLoop loop;
    ChatView* view;
};

} // namespace

static const Benchmark flood("10,000 lines of chat come at once", [] {
    return BestMilliseconds(1, [talk = std::make_shared<LongTalk>(10'000)] { talk->loop.RunFrame(0.02f); });
});

static const Benchmark scrolling("a frame while 10,000 lines of chat fly past", [] {
    LongTalk talk(10'000);
    double slowest = 0;
    for (int frame = 0; frame < 600; ++frame)
        slowest = std::max(slowest, BestMilliseconds(1, [&] {
                               talk.view->list->Drag(-500);
                               talk.loop.RunFrame(0.02f);
                           }));
    return slowest;
});
