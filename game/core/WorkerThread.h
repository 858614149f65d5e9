#pragma once

#include <functional>
#include <memory>
#include <mutex>

/// A job for the worker thread. It keeps what it needs and what comes of it in fields of its own; whoever reads these
/// while it may be running holds its lock.
class IThreadTask {
public:
    virtual ~IThreadTask() = default;
    virtual void DoThreadJob() = 0;

    std::mutex lock;
};

/// One thread that does jobs one after the other, in the order in which they were given. Where the order doesn't
/// matter, use Workers or InBackground.
class ThreadTasks {
public:
    static void ScheduleTask(std::shared_ptr<IThreadTask> task); // for any thread
    static void Stop();                                          // after the job at hand; later ones stay undone
};

class TimerUtil {
public:
    /// Calls on the main thread before the next frame. For any thread.
    static void RunOnGameThread(std::function<void()> action);
};
