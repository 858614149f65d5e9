#pragma once

#include "platform/base/MainThread.h"
#include "platform/scene/Object.h"

#include <map>

namespace framework {

/// Calls things later or again and again, for code that has no component of its own to do so. Each call gets a number
/// by which it can be cancelled; numbers are never used twice. Everything lasts from scene to scene.
class TimerUtil final : public Component {
public:
    using Action = std::function<void()>;

    // Once. Without a wait it runs at once, and its number is not valid afterwards.
    static int DelayCall(float seconds, Action action); // of game time
    static int DelayFramesCall(int frames, Action action);

    // Until it is cancelled, or throws.
    static int IntervalCall(float seconds, Action action); // of game time, first after one interval
    static int IntervalUpdate(Action action);              // now and in every frame

    static bool Valid(int timerID) { return timers.contains(timerID); }
    static void Cancel(int timerID);
    static void CancelAll(); // also what CallRoutine started

    static RoutineHandle CallRoutine(Routine routine);

    /// Calls before the next frame, in the order given; what these calls queue runs right after them. For any thread.
    static void QueueOnMainThread(Action action) {
        if (action) MainThread::Post(std::move(action));
    }

    void OnDisable() override { timers.clear(); }

private:
    static TimerUtil& Instance();
    static int Register(int timerID, Routine routine);

    Routine CallAfter(float seconds, int timerID, Action action);
    Routine CallAfterFrames(int frames, int timerID, Action action);
    Routine CallInIntervals(float seconds, Action action);
    Routine CallInFrames(Action action);
    void Finish(int timerID, const Action& action);

    static inline Ref<TimerUtil> instance;
    static inline int lastID = 0;
    static inline std::map<int, RoutineHandle> timers;
};

/// Unlike std::clamp it also has an answer when the limits are the wrong way round: `min` for what is below it, else
/// `max`.
template <class T>
constexpr T Clamp(const T& value, const T& min, const T& max) {
    if (value < min) return min;
    return value <= max ? value : max;
}

} // namespace framework
