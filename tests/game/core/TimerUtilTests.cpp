#include "game/core/scene/TimerUtil.h"

#include "tests/support/TestGame.h"

TEST_CASE("code without a component has things called once or again, after seconds or frames, until cancelled") {
    struct Case {
        const char* name;
        RoutineHandle (*start)(TimerUtil::Action);
        int atOnce, afterOne, afterTen; // calls after so many frames of 0.02 s
    };
    const Case cases[] = {
        {"no delay", [](auto call) { return TimerUtil::DelayCall(0, call); }, 1, 1, 1},
        {"delay", [](auto call) { return TimerUtil::DelayCall(0.09f, call); }, 0, 0, 1},
        {"one frame", [](auto call) { return TimerUtil::DelayFramesCall(1, call); }, 0, 1, 1},
        {"eleven frames", [](auto call) { return TimerUtil::DelayFramesCall(11, call); }, 0, 0, 0},
        {"interval", [](auto call) { return TimerUtil::IntervalCall(0.05f, call); }, 0, 0, 3},
        {"every frame", [](auto call) { return TimerUtil::IntervalUpdate(call); }, 1, 2, 11},
    };
    TestGame game;
    for (const Case& now : cases) {
        CAPTURE(now.name);
        int calls = 0;
        const RoutineHandle timer = now.start([&] { ++calls; });
        CHECK(calls == now.atOnce);
        game.Run();
        CHECK(calls == now.afterOne);
        game.Run(9);
        CHECK(calls == now.afterTen);
        TimerUtil::Cancel(timer);
        game.Run(10);
        CHECK(calls == now.afterTen);
    }
    int calls = 0;
    TimerUtil::IntervalUpdate([&] { ++calls; });
    TimerUtil::CancelAll();
    game.Run(2);
    CHECK(calls == 1);
}
