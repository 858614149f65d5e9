#include "benchmarks/Benchmark.h"
#include "game/core/ConfigFile.h"
#include "game/social/inbox/Conversation.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/social/messaging/InboxManager.h"
#include "platform/base/Content.h"
#include "platform/scene/GameLoop.h"
#include "tests/support/Folders.h"
#include "tests/support/TestFolder.h"

namespace {

/// A player with friends who have all written to him.
struct Talks {
    Talks(int friends, int messagesOfEach) {
        Content::Open(CONTENT);
        ConfigFile::IOSUnderReview = true; // nobody has to sign in
        InboxManager::instance = &Object::Create("Inbox").Add<InboxManager>();
        for (int i = 0; i < friends; ++i) {
            const std::string id = "friend" + std::to_string(i);
            const FriendPtr known = std::make_shared<Friend>(id, id);
            known->status = IMFriendStates::STATUS_SEND_ACCEPTED;
            std::vector<IMMessage> messages;
            for (int number = 1; number <= messagesOfEach; ++number)
                messages.push_back({.shortMessage = "Rematch?",
                                    .time = std::to_string(1'700'000'000'000 + number * 60'000),
                                    .userID = number % 3 ? id : ConfigFile::UserId(),
                                    .message = std::string(std::size_t(number % 7 + 1) * 12, 'x')});
            if (i % 10) known->readTime = messages.back().time;
            Friend(*known).SaveNewMessages(messages); // so that this one still has to read them
            InboxManager::instance->allIMFriends.push_back(known);
        }
    }
    void Open() {
        InboxUIHandler::Show();
        loop.RunFrame(0.02f);
    }

    const TestFolder folder;
    GameLoop loop;
};

} // namespace

static const Benchmark opening("the inbox opens, with 500 friends who have written", [] {
    return BestMilliseconds(1, [talks = std::make_shared<Talks>(500, 20)] { talks->Open(); });
});

static const Benchmark reading("a talk of 10,000 messages opens", [] {
    Talks talks(1, 10'000);
    talks.Open();
    return BestMilliseconds(1, [&] {
        InboxUIHandler::instance->OpenChat(InboxManager::instance->allIMFriends[0]);
        talks.loop.RunFrame(0.02f);
    });
});

static const Benchmark scrolling("a frame while 10,000 messages fly past", [] {
    Talks talks(1, 10'000);
    talks.Open();
    InboxUIHandler::instance->OpenChat(InboxManager::instance->allIMFriends[0]);
    talks.loop.RunFrame(0.02f);
    double slowest = 0;
    for (int frame = 0; frame < 600; ++frame)
        slowest = std::max(slowest, BestMilliseconds(1, [&] {
                               InboxChatRoom::Instance->chatView->Drag(-500);
                               talks.loop.RunFrame(0.02f);
                           }));
    return slowest;
});

static const Benchmark hearing("a message comes from one of 500 friends while the inbox is open", [] {
    Talks talks(500, 20);
    talks.Open();
    std::int64_t time = 1'800'000'000'000;
    return BestMilliseconds(200, [&] {
        const IMMessage message{
            .shortMessage = "Again?", .time = std::to_string(++time), .userID = "friend7", .message = "Again?"};
        InboxManager& client = *InboxManager::instance;
        client.GetFriendById("friend7")->SaveNewMessages({message});
        InboxManager::OnNewNotification.Raise(client.totalNotificationCount(), true, {message});
        InboxManager::OnReceiveIMFriends.Raise(client.allIMFriends);
        talks.loop.RunFrame(0.02f);
    });
});
