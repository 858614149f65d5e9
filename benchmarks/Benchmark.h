#pragma once

#include <algorithm>
#include <chrono>
#include <string>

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
