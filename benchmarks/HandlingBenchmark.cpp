#include "benchmarks/Benchmark.h"
#include "benchmarks/TestDrive.h"
#include "tests/support/CarsAndLevels.h"

#include <cstdio>

// How the cars drive, by a beginner's keys on a wide plane; the table stands above the time that it took. In a real
// drift a car slides at 30 to 50 degrees, swings over in about a second at 40 to 70 degrees a second, and keeps most of
// its speed. The game may be livelier, as long as a beginner holds it.

namespace {

struct Drive : TestDrive {
    using TestDrive::TestDrive;

    /// Runs until something is so, and returns the seconds that it took.
    template <class Condition>
    float Until(Condition condition, float longest = 12) {
        float seconds = 0;
        for (; seconds < longest && !condition(); seconds += Time::PhysicsStep) loop.RunFrame(Time::PhysicsStep);
        return seconds;
    }
    /// Runs for so long, and does this before each step.
    template <class Work>
    void Run(float seconds, const Work& work) {
        Until([&] { return work(), false; }, seconds);
    }
    void Run(float seconds) {
        Run(seconds, [] {});
    }
    float SpeedUpTo(float speed) {
        driver->Hold({.gas = true});
        return Until([&] { return car->Speed() >= speed; });
    }
    /// Slides to the right at this angle, after a pull at the handbrake.
    void Drift(float speed, float angle = 35) {
        SpeedUpTo(speed);
        driver->Hold({.steer = 1, .gas = true, .handbrake = true});
        Until([&] { return Slip() > 18; }, 3);
        driver->Drift(1, angle);
        Run(1);
    }
};

/// What a value was like over some time.
struct Range {
    float sum = 0, least = 1e9f, most = -1e9f;
    int count = 0;

    void Add(float value) {
        sum += value;
        least = std::min(least, value);
        most = std::max(most, value);
        ++count;
    }
    float Mean() const { return sum / static_cast<float>(count); }
};

/// Seconds from standing to this speed, in km/h.
float SecondsTo(float kilometresPerHour, const std::string& name, const char* surface) {
    return Drive(name, surface).SpeedUpTo(kilometresPerHour / 3.6f);
}

/// In km/h.
float TopSpeed(const std::string& name, const char* surface) {
    Drive drive(name, surface);
    drive.driver->Hold({.gas = true});
    drive.Run(25); // before the ground ends
    return drive.car->Speed() * 3.6f;
}

/// The smallest circle that somebody drives who holds an arrow and taps the throttle to keep this speed.
float Radius(float kilometresPerHour, const std::string& name, const char* surface) {
    const float wanted = kilometresPerHour / 3.6f;
    Drive drive(name, surface);
    drive.SpeedUpTo(wanted);
    Range speed, yaw;
    float seconds = 0;
    drive.Run(8, [&] {
        drive.driver->Hold({.steer = 1, .gas = drive.car->Speed() < wanted});
        if ((seconds += Time::PhysicsStep) > 2) {
            speed.Add(drive.car->Speed());
            yaw.Add(drive.YawRate());
        }
    });
    return speed.Mean() / (yaw.Mean() * DegreesToRadians);
}

/// The largest slip from one second after all keys but the throttle were let go, whenever that was in a drift.
float SlipAfterDrift(float entry, const std::string& name, const char* surface) {
    float most = 0;
    for (const float held : {0.0f, 0.3f, 0.6f, 0.9f, 1.2f, 1.5f}) {
        Drive drive(name, surface);
        drive.Drift(entry);
        drive.Run(held);
        drive.driver->Hold({.gas = true});
        drive.Run(1);
        drive.Run(2, [&] { most = std::max(most, std::abs(drive.Slip())); });
    }
    return most;
}

/// Seconds from a slide to the right to one to the left, by the arrows alone.
float SwingSeconds(const std::string& name, const char* surface) {
    Drive drive(name, surface);
    drive.Drift(*surface ? 22 : 27);
    drive.driver->Hold({.steer = -1, .gas = true});
    return drive.Until([&] { return drive.Slip() < -25; }, 6);
}

void PrintCharacter(const std::string& name, const char* surface) {
    const float entry = *surface ? 22 : 27;
    const float to100 = SecondsTo(100, name, surface), top = TopSpeed(name, surface);
    std::printf("%-14s%-8s%8.1f%8.0f%8.1f%8.1f", name.c_str(), *surface ? surface : "Asphalt", to100, top,
                Radius(30, name, surface), Radius(40, name, surface));
    {
        Drive drive(name, surface);
        drive.SpeedUpTo(entry);
        drive.driver->Hold({.steer = 1, .gas = true, .handbrake = true});
        const float begin = drive.Until([&] { return drive.Slip() > 18; }, 5);
        drive.driver->Drift(1);
        drive.Run(1);
        const float held = drive.Until([&] { return drive.Slip() < 15 || drive.Slip() > 60; }, 10);
        std::printf("%8.2f%8.1f", begin, held);
    }
    std::printf("%8.0f", SlipAfterDrift(entry, name, surface));
    if (!*surface) // what its bars in the garage say
        std::printf("   %3.0f %3.0f %3.0f", 96 - 84 * (SwingSeconds(name, surface) - 1.5f), 40 + (top - 140),
                    98 - 29 * (to100 - 2.8f));
    std::printf("\n");
}

void Print(const std::string& name, const char* surface) {
    const float entry = *surface ? 22 : 27;
    std::printf("%-14s%-8s%6.1f", name.c_str(), *surface ? surface : "Asphalt", Drive(name, surface).SpeedUpTo(20));
    {
        Drive drive(name, surface);
        drive.Drift(entry);
        Range slip, speed, yaw;
        drive.Run(5, [&] {
            slip.Add(drive.Slip());
            speed.Add(drive.car->Speed());
            yaw.Add(drive.YawRate());
        });
        std::printf("%6.0f (%3.0f..%3.0f)%6.0f%7.1f%6.0f%%", slip.Mean(), slip.least, slip.most, yaw.Mean(),
                    speed.Mean(), 100 * drive.car->Speed() / entry);
    }
    float held = 0;
    for (float angle = 30; angle <= 70; angle += 5) {
        Drive drive(name, surface);
        drive.Drift(entry, angle);
        Range slip;
        drive.Run(5, [&] { slip.Add(drive.Slip()); });
        if (slip.least > 15 && slip.most < 85) held = std::max(held, slip.Mean());
    }
    std::printf("%6.0f", held);
    for (const bool byHandbrake : {false, true}) { // only the other arrow, or with a pull once the car is straight
        Drive drive(name, surface);
        drive.Drift(entry);
        Range yaw;
        const float seconds = drive.Until(
            [&] {
                yaw.Add(-drive.YawRate());
                drive.driver->Hold({.steer = -1, .gas = true, .handbrake = byHandbrake && std::abs(drive.Slip()) < 10});
                return drive.Slip() < -25;
            },
            6);
        std::printf("%6.2f%5.0f", seconds, yaw.most);
        drive.driver->Drift(-1);
        Range slip;
        drive.Run(3, [&] { slip.Add(-drive.Slip()); });
        std::printf(" (%3.0f..%3.0f)", slip.least, slip.most);
    }
    {
        Drive drive(name, surface);
        drive.driver->Hold({.steer = 1, .gas = true});
        drive.Run(5);
        Range speed, yaw;
        drive.Run(8, [&] {
            speed.Add(drive.car->Speed());
            yaw.Add(drive.YawRate());
        });
        std::printf("%7.1f%6.0f (%3.0f..%3.0f)\n", speed.Mean() / (yaw.Mean() * DegreesToRadians), yaw.Mean(),
                    yaw.least, yaw.most);
    }
}

} // namespace

static const Benchmark handling("handling of all cars on four grounds", [] {
    return BestMilliseconds(1, [] {
        std::printf("\n%22s%8s%8s%8s%8s%8s%8s%8s   %s\n", "", "0-100 s", "km/h", "m at 30", "at 40", "slides", "held s",
                    "slip 1s", "bars: handling, top speed, acceleration");
        for (const char* surface : {"", "Sand", "Snow", "Grass"})
            for (const std::string& name : AllCars()) PrintCharacter(name, surface);
        std::printf("\n%22s%6s%16s%6s%7s%7s%6s%22s%22s%19s\n", "", "to 20", "drift: slip", "yaw", "speed", "kept",
                    "most", "swing: s, yaw, slip", "by handbrake", "donut: m, yaw");
        for (const char* surface : {"", "Sand", "Snow", "Grass"})
            for (const std::string& name : AllCars()) Print(name, surface);
    });
});
