/*
 * Runs delayed and repeated calls as routines on a single component, which is created when it is
 * first needed. The static functions take a new number, start the matching routine and keep its
 * handle in `timers`; being in that map is what makes a number valid. A one-time call takes its
 * own entry out through Finish, while a repeating one has no end of its own and stays until
 * Cancel, CancelAll or OnDisable removes it.
 */
#include "game/framework/services/TimerUtil.h"

namespace framework {

TimerUtil& TimerUtil::Instance() {
    if (!instance) {
        Object& holder = Object::Create("TimerUtil");
        holder.KeepAcrossScenes();
        instance = &holder.Add<TimerUtil>();
    }
    return *instance;
}

int TimerUtil::Register(int timerID, Routine routine) {
    timers[timerID] = CallRoutine(std::move(routine));
    return timerID;
}

int TimerUtil::DelayCall(float seconds, Action action) {
    const int timerID = ++lastID;
    if (seconds > 0) return Register(timerID, Instance().CallAfter(seconds, timerID, std::move(action)));
    action();
    return timerID;
}

int TimerUtil::DelayFramesCall(int frames, Action action) {
    const int timerID = ++lastID;
    if (frames > 0) return Register(timerID, Instance().CallAfterFrames(frames, timerID, std::move(action)));
    action();
    return timerID;
}

int TimerUtil::IntervalCall(float seconds, Action action) {
    return Register(++lastID, Instance().CallInIntervals(seconds, std::move(action)));
}

int TimerUtil::IntervalUpdate(Action action) { return Register(++lastID, Instance().CallInFrames(std::move(action))); }

// An unknown or finished number gives an empty node, so nothing happens. `instance` is used
// directly because Instance() would create the component just to stop nothing.
void TimerUtil::Cancel(int timerID) {
    const auto timer = timers.extract(timerID);
    if (timer && instance) instance->StopRoutine(timer.mapped());
}

void TimerUtil::CancelAll() {
    timers.clear();
    if (instance) instance->StopAllRoutines();
}

RoutineHandle TimerUtil::CallRoutine(Routine routine) { return Instance().StartRoutine(std::move(routine)); }

Routine TimerUtil::CallAfter(float seconds, int timerID, Action action) {
    co_await Seconds(seconds);
    Finish(timerID, action);
}

Routine TimerUtil::CallAfterFrames(int frames, int timerID, Action action) {
    for (; frames > 0; --frames) co_await NextFrame();
    Finish(timerID, action);
}

Routine TimerUtil::CallInIntervals(float seconds, Action action) {
    while (true) {
        co_await Seconds(seconds);
        action();
    }
}

Routine TimerUtil::CallInFrames(Action action) {
    while (true) {
        action();
        co_await NextFrame();
    }
}

// The entry goes after the action has run, so Valid still holds for this number inside the action.
void TimerUtil::Finish(int timerID, const Action& action) {
    Guard("a delayed call", action);
    timers.erase(timerID);
}

} // namespace framework
