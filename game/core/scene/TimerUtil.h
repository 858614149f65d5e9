#pragma once

#include "platform/scene/Object.h"

/// Calls things later or again and again for code that has no component of its own; they go on from scene to scene. A
/// component has CallLater(), CallEvery() and StartRoutine() itself.
class TimerUtil final : public Component {
public:
    using Action = std::function<void()>;

    static RoutineHandle DelayCall(float seconds, Action call); // of game time; without a wait at once
    static RoutineHandle DelayFramesCall(int frames, Action call);
    static RoutineHandle IntervalCall(float seconds, Action call) { return Instance().CallEvery(seconds, call); }
    static RoutineHandle IntervalUpdate(Action call); // now and in every frame
    static RoutineHandle CallRoutine(Routine routine) { return Instance().StartRoutine(std::move(routine)); }

    static void Cancel(RoutineHandle timer) { Instance().StopRoutine(timer); }
    static void CancelAll() { Instance().StopAllRoutines(); }

    static void Describe(Description<TimerUtil>&) {}

private:
    static TimerUtil& Instance();
};
