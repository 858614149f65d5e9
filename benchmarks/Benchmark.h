#pragma once

#include <algorithm>
#include <chrono>
#include <ctime>
#include <string>
#include <thread>

/// One line of the program `benchmark`, which runs all of them, or those whose name holds a word given to it:
///
///     static const Benchmark sort("sort 1,000 numbers", [] { return BestMilliseconds(100, [] { ... }); });
struct Benchmark {
    Benchmark(std::string name, double (*measure)());

    std::string name;
    double (*measure)(); // returns milliseconds

    /// Whether a benchmark of many things shall measure this one: a second word names the only one.
    static bool IsWanted(std::string_view thing) { return only.empty() || only == thing; }
    static inline std::string only;
};

/// How long the work takes at its quickest: other programs only ever slow it down.
template <class Work>
double BestMilliseconds(int times, const Work& work) {
    double best = 1e9;
    for (int i = 0; i < times; ++i) {
        const auto start = std::chrono::steady_clock::now();
        work();
        const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
        best = std::min(best, taken.count());
    }
    return best;
}

/// How many milliseconds an idle machine needs for work that the main thread shares with others, as drawing without a
/// graphics card is. Told by processor time, which other programs disturb less than the clock on the wall.
template <class Work>
double ProcessorMilliseconds(const Work& work) {
    const auto read = [](clockid_t clock) {
        timespec time{};
        clock_gettime(clock, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
    };
    const double mainBefore = read(CLOCK_THREAD_CPUTIME_ID), allBefore = read(CLOCK_PROCESS_CPUTIME_ID);
    work();
    const double main = read(CLOCK_THREAD_CPUTIME_ID) - mainBefore, all = read(CLOCK_PROCESS_CPUTIME_ID) - allBefore;
    return main + (all - main) / std::max(std::thread::hardware_concurrency(), 1u);
}

template <class Work>
double BestProcessorMilliseconds(int times, const Work& work) {
    double best = 1e9;
    for (int i = 0; i < times; ++i) best = std::min(best, ProcessorMilliseconds(work));
    return best;
}
