#pragma once

#include <algorithm>
#include <chrono>
#include <map>
#include <string>

/// So much somebody may do at once, and then so much a second.
class Allowance {
public:
    Allowance(double atOnce, double perSecond) : atOnce(atOnce), perSecond(perSecond), left(atOnce) {}

    /// False when it is too early for that; then it costs nothing.
    bool Spend(double amount = 1) {
        left = Left();
        latest = std::chrono::steady_clock::now();
        if (left < amount) return false;
        left -= amount;
        return true;
    }

    bool IsWhole() const { return Left() >= atOnce; }

private:
    double Left() const {
        const std::chrono::duration<double> since = std::chrono::steady_clock::now() - latest;
        return std::min(atOnce, left + perSecond * since.count());
    }

    double atOnce, perSecond, left;
    std::chrono::steady_clock::time_point latest = std::chrono::steady_clock::now();
};

/// One for each player, or for each address: whoever comes anew goes on with what he has left.
class Allowances {
public:
    Allowances(double atOnce, double perSecond) : fresh(atOnce, perSecond) {}

    bool Spend(const std::string& who) {
        if (all.size() >= most) {
            std::erase_if(all, [](const auto& one) { return one.second.IsWhole(); });
            most = std::max<std::size_t>(1000, 2 * all.size());
        }
        return all.try_emplace(who, fresh).first->second.Spend();
    }

private:
    const Allowance fresh;
    std::map<std::string, Allowance> all;
    std::size_t most = 1000; // until it is worth forgetting those that are whole again
};
