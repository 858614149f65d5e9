/*
 * Runs delayed and repeated calls as routines of one shared component, which is made at the first
 * use and kept across scenes.
 */
#include "game/core/scene/TimerUtil.h"

TimerUtil& TimerUtil::Instance() {
    static Ref<TimerUtil> instance;
    // Asked at every call, so a new object is made if the reference has become empty.
    if (!instance) {
        instance = Object::Create("TimerUtil").Add<TimerUtil>();
        instance->object.KeepAcrossScenes();
    }
    return *instance;
}

// Takes the action by value, because the routine outlives its caller's arguments. With 0 frames it
// calls without waiting.
static Routine AfterFrames(int frames, TimerUtil::Action call) {
    for (; frames > 0; --frames) co_await NextFrame();
    call();
}

static Routine InEveryFrame(TimerUtil::Action call) {
    while (true) {
        call();
        co_await NextFrame();
    }
}

RoutineHandle TimerUtil::DelayCall(float seconds, Action call) {
    return seconds > 0 ? Instance().CallLater(seconds, std::move(call)) : DelayFramesCall(0, std::move(call));
}

RoutineHandle TimerUtil::DelayFramesCall(int frames, Action call) {
    return CallRoutine(AfterFrames(frames, std::move(call)));
}

RoutineHandle TimerUtil::IntervalUpdate(Action call) { return CallRoutine(InEveryFrame(std::move(call))); }
