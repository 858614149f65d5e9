#include "game/core/WorkerThread.h"

#include "platform/base/Debug.h"
#include "platform/base/MainThread.h"

#include <condition_variable>
#include <deque>
#include <thread>

namespace {

class Worker {
public:
    Worker() {
        Debug::Log("ThreadTasks starts"); // here, so that the log outlives the thread
        workerThread = std::thread([this] { Run(); });
    }
    ~Worker() {
        Stop();
        workerThread.join();
    }

    void Add(std::shared_ptr<IThreadTask> task) {
        const std::lock_guard hold(lock);
        toDo.push_back(std::move(task));
        wake.notify_one();
    }

    void Stop() {
        const std::lock_guard hold(lock);
        run = false;
        wake.notify_one();
    }

private:
    void Run() {
        std::unique_lock hold(lock);
        while (true) {
            wake.wait(hold, [this] { return !run || !toDo.empty(); });
            if (!run) break;
            const std::shared_ptr<IThreadTask> task = std::move(toDo.front());
            toDo.pop_front();
            hold.unlock(); // a job may give further ones
            Do(*task);
            hold.lock();
        }
        Debug::Log("ThreadTasks ends");
    }

    static void Do(IThreadTask& task) {
        try {
            const std::lock_guard hold(task.lock);
            task.DoThreadJob();
        } catch (const std::exception& error) {
            Debug::LogError("a job of the worker thread: ", error.what());
        } catch (...) {
            Debug::LogError("a job of the worker thread: unknown exception");
        }
    }

    std::mutex lock; // of all below
    std::condition_variable wake;
    std::deque<std::shared_ptr<IThreadTask>> toDo;
    bool run = true;
    std::thread workerThread;
};

Worker& TheWorker() {
    static Worker worker;
    return worker;
}

} // namespace

void ThreadTasks::ScheduleTask(std::shared_ptr<IThreadTask> task) { TheWorker().Add(std::move(task)); }

void ThreadTasks::Stop() { TheWorker().Stop(); }

void TimerUtil::RunOnGameThread(std::function<void()> action) {
    if (action) MainThread::Post(std::move(action));
}
