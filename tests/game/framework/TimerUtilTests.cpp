#include "game/framework/services/TimerUtil.h"

#include "tests/support/TestGame.h"

#include <thread>

using framework::TimerUtil;

TEST_CASE("the timer calls once or again, after seconds or frames, until cancelled") {
    struct Case {
        const char* name;
        int (*start)(TimerUtil::Action);
        int atOnce, afterOne, afterTen; // calls after so many frames of 0.02 s
        bool isValidAtOnce, isValidAfterTen;
    };
    const Case cases[] = {
        {"no delay", [](auto call) { return TimerUtil::DelayCall(0, call); }, 1, 1, 1, false, false},
        {"delay", [](auto call) { return TimerUtil::DelayCall(0.09f, call); }, 0, 0, 1, true, false},
        {"no frames", [](auto call) { return TimerUtil::DelayFramesCall(0, call); }, 1, 1, 1, false, false},
        {"one frame", [](auto call) { return TimerUtil::DelayFramesCall(1, call); }, 0, 1, 1, true, false},
        {"eleven frames", [](auto call) { return TimerUtil::DelayFramesCall(11, call); }, 0, 0, 0, true, true},
        {"interval", [](auto call) { return TimerUtil::IntervalCall(0.05f, call); }, 0, 0, 3, true, true},
        {"every frame", [](auto call) { return TimerUtil::IntervalUpdate(call); }, 1, 2, 11, true, true},
    };
    TestGame game;
    int lastID = TimerUtil::DelayCall(0, [] {});
    for (const Case& now : cases) {
        CAPTURE(now.name);
        int calls = 0;
        const int id = now.start([&] { ++calls; });
        CHECK(id == ++lastID);
        CHECK(calls == now.atOnce);
        CHECK(TimerUtil::Valid(id) == now.isValidAtOnce);
        game.Run();
        CHECK(calls == now.afterOne);
        game.Run(9);
        CHECK(calls == now.afterTen);
        CHECK(TimerUtil::Valid(id) == now.isValidAfterTen);
        TimerUtil::Cancel(id);
        CHECK(!TimerUtil::Valid(id));
        game.Run(10);
        CHECK(calls == now.afterTen);
    }
}

TEST_CASE("a delayed call that fails frees its number, a repeated one ends and keeps it") {
    TestGame game;
    const auto fail = [] { throw std::runtime_error("no fuel"); };
    const int once = TimerUtil::DelayFramesCall(1, fail), again = TimerUtil::IntervalCall(0.01f, fail);
    game.Run(5);
    CHECK(game.Logged("no fuel"));
    CHECK(game.Logged("no fuel"));
    CHECK(!TimerUtil::Valid(once));
    CHECK(TimerUtil::Valid(again));
    TimerUtil::CancelAll();
    CHECK(!TimerUtil::Valid(again));
}

TEST_CASE("a call may cancel itself, or all") {
    TestGame game;
    int id = 0, calls = 0, others = 0;
    std::string lives; // as long as the call that holds it
    id = TimerUtil::IntervalCall(0.01f, [&, word = std::string(40, 'a')] {
        if (++calls == 3) TimerUtil::Cancel(id);
        lives = word;
    });
    game.Run(10);
    CHECK(calls == 3);
    CHECK(lives == std::string(40, 'a'));
    TimerUtil::IntervalUpdate([&] { ++others; });
    TimerUtil::DelayFramesCall(2, [] { TimerUtil::CancelAll(); });
    game.Run(10);
    CHECK(others <= 3);
}

TEST_CASE("calls queued by other threads run in their order, with all that they queue, before the next frame") {
    TestGame game;
    std::string order;
    std::thread([&] {
        TimerUtil::QueueOnMainThread([&] {
            order += 'a';
            TimerUtil::QueueOnMainThread([&] { order += 'c'; });
        });
        TimerUtil::QueueOnMainThread({});
        TimerUtil::QueueOnMainThread([] { throw std::runtime_error("flat tyre"); });
        TimerUtil::QueueOnMainThread([&] { order += 'b'; });
    }).join();
    CHECK(order == "");
    game.Run();
    CHECK(order == "abc");
    CHECK(game.Logged("flat tyre"));
}

TEST_CASE("a value is held between limits, also when they are the wrong way round") {
    struct Case {
        int value, min, max, result;
    };
    for (const Case& now : {Case{5, 1, 9, 5}, {0, 1, 9, 1}, {10, 1, 9, 9}, {9, 1, 9, 9}, {3, 9, 1, 9}, {9, 9, 1, 1}}) {
        CAPTURE(now.value);
        CHECK(framework::Clamp(now.value, now.min, now.max) == now.result);
    }
}
