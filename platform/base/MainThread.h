#pragma once

#include <functional>

/// Work beside the game. Game code runs on the main thread only; workers hand their results back to it.
class MainThread {
public:
    /// Calls on the main thread before the next frame, with all that these calls post themselves. For any thread.
    static void Post(std::function<void()> call);

    /// For the frame loop.
    static void RunPosted();
};

/// Runs a job on one of a few threads, in the order in which the jobs were given. What it throws is logged; to hear of
/// it, use InBackground of a routine.
class Workers {
public:
    static void Run(std::function<void()> job);
};
