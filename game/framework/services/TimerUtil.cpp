#include "game/framework/services/TimerUtil.h"

#include "platform/base/Debug.h"
#include "platform/base/MainThread.h"

#include <deque>
#include <mutex>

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

void TimerUtil::Finish(int timerID, const Action& action) {
    SceneDetail::Guard(*this, "a delayed call", action);
    timers.erase(timerID);
}

// ---- From other threads ----

static std::mutex queueLock;
static std::deque<TimerUtil::Action> runQueue;

static TimerUtil::Action TakeNext() {
    const std::lock_guard hold(queueLock);
    if (runQueue.empty()) return {};
    TimerUtil::Action next = std::move(runQueue.front());
    runQueue.pop_front();
    return next;
}

/// No lock is held during the calls: they, and other threads, may queue more.
static void RunQueued() {
    while (const TimerUtil::Action action = TakeNext()) {
        try {
            action();
        } catch (const std::exception& error) {
            Debug::LogError("a queued call: ", error.what());
        } catch (...) {
            Debug::LogError("a queued call: unknown exception");
        }
    }
}

void TimerUtil::QueueOnMainThread(Action action) {
    if (!action) return;
    {
        const std::lock_guard hold(queueLock);
        runQueue.push_back(std::move(action));
    }
    MainThread::Post(&RunQueued);
}

void TimerUtil::OnDisable() {
    timers.clear();
    const std::lock_guard hold(queueLock);
    runQueue.clear();
}

} // namespace framework
