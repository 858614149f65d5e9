#pragma once

#include <algorithm>
#include <chrono>

/// So much somebody may do at once, and then so much a second.
class Allowance {
public:
    Allowance(double atOnce, double perSecond) : atOnce(atOnce), perSecond(perSecond), left(atOnce) {}

    /// False when it is too early for that; then it costs nothing.
    bool Spend(double amount = 1) {
        const auto now = std::chrono::steady_clock::now();
        left = std::min(atOnce, left + perSecond * std::chrono::duration<double>(now - latest).count());
        latest = now;
        if (left < amount) return false;
        left -= amount;
        return true;
    }

private:
    double atOnce, perSecond, left;
    std::chrono::steady_clock::time_point latest = std::chrono::steady_clock::now();
};
