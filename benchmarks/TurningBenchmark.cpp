#include "benchmarks/TestDrive.h"
#include "benchmarks/Tracks.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "tests/support/CarsAndLevels.h"
#include "tests/support/ThrottleHolder.h"

#include <cstdio>

// Whether somebody who never lets go of the throttle gets round.
//
//     benchmark turning                  how each car turns on each ground, with steering and throttle held
//     benchmark turning Sand             only there
//     benchmark holders                  how many cones he takes in trials, on all tracks
//     benchmark holders SkiVarnoRizid    only there

namespace {

struct Drive : TestDrive {
    using TestDrive::TestDrive;
    void Run(float seconds) {
        for (float passed = 0; passed < seconds - 0.001f; passed += Time::PhysicsStep) Step();
    }
    void Step() {
        loop.RunFrame(Time::PhysicsStep);
        turned += YawRate() * Time::PhysicsStep;
        const float heading = Heading(car->rigidbody()->Velocity());
        bend = DeltaAngle(course, heading) * DegreesToRadians / Time::PhysicsStep * 0.05f + bend * 0.95f;
        course = heading;
    }
    void SpeedUpTo(float speed) {
        driver->Hold({.gas = true});
        for (int step = 0; step < 800 && car->Speed() < speed; ++step) Step();
        turned = 0;
    }
    void Print() const { // km/h, metres, degrees
        std::printf(" %3.0f/%3.0f/%2.0f", car->Speed() * 3.6f, std::min(car->Speed() / std::max(bend, 0.01f), 999.0f),
                    Slip());
    }

    float turned = 0, course = 0, bend = 0;
};

void Turn(const std::string& name, const char* surface) {
    std::printf("%-13s%-8s", name.c_str(), *surface ? surface : "Asphalt");
    for (const float entry : {0.0f, 58.0f, 90.0f}) {
        Drive drive(name, surface);
        if (entry > 0) drive.SpeedUpTo(entry / 3.6f);
        drive.driver->Hold({.steer = 1, .gas = true});
        float round = 0;
        for (int step = 0; step < 400; ++step) {
            drive.Step();
            if (drive.turned < 180) round += Time::PhysicsStep;
            if (step == 99 || step == 149 || step == 199 || step == 399) drive.Print();
        }
        std::printf(" %4.1f", round);
        std::printf(" |");
    }
    for (const float entry : {58.0f, 90.0f}) { // a short pull: degrees after one and two seconds
        Drive drive(name, surface);
        drive.SpeedUpTo(entry / 3.6f);
        drive.driver->Hold({.steer = 1, .gas = true, .handbrake = true});
        drive.Run(0.4f);
        drive.driver->Hold({.steer = 1, .gas = true});
        drive.Run(0.6f);
        std::printf(" %4.0f", drive.turned);
        drive.Run(1);
        std::printf(" %4.0f", drive.turned);
        drive.Run(1);
        std::printf(" %4.0f", drive.turned);
        drive.driver->Hold({.gas = true}); // and straight again
        float seconds = 0, largest = 0;
        for (float passed = 0; passed < 3; passed += Time::PhysicsStep) {
            drive.Step();
            if (std::abs(drive.Slip()) > 5) seconds = passed;
            if (passed > 1) largest = std::max(largest, std::abs(drive.Slip()));
        }
        std::printf(" %4.2f %2.0f |", seconds, largest);
    }
    { // a long drift by somebody who eases the keys
        Drive drive(name, surface);
        drive.SpeedUpTo(*surface ? 22 : 27);
        drive.driver->Hold({.steer = 1, .gas = true, .handbrake = true});
        for (int step = 0; step < 150 && drive.Slip() < 18; ++step) drive.Step();
        drive.driver->Drift(1);
        drive.Run(1);
        float slip = 0, speed = 0, counts = 0;
        for (int step = 0; step < 300; ++step) {
            drive.Step();
            slip += drive.Slip() / 300;
            speed += drive.car->Speed() * 3.6f / 300;
            counts += drive.Slip() > 26 && drive.car->Speed() > 20 ? Time::PhysicsStep : 0;
        }
        std::printf(" %2.0f %3.0f %3.1f\n", slip, speed, counts);
    }
    std::fflush(stdout);
}

void Hold(const std::string& track, const char* difficulty) {
    std::printf("%-20s%-8s", track.c_str(), difficulty);
    for (const bool pulls : {false, true}) {
        int sum = 0;
        float played = 0;
        for (unsigned seed = 1; seed <= 8; ++seed) {
            GameOnTrack game(track, {.difficulty = difficulty, .seed = seed});
            game.Session().playerCar->Add<ThrottleHolder>().pullsHandbrake = pulls;
            game.Finish();
            const int cones = game.Session().rigidPlayer->coneCollected;
            std::printf(" %2d", cones);
            sum += cones;
            played += game.Session().totalTime / 8;
        }
        std::printf("  mean %4.1f, %3.0f s  ", float(sum) / 8, played);
        std::fflush(stdout);
    }
    std::printf("\n");
}

} // namespace

static const Benchmark turning("turning with steering and throttle held", [] {
    return BestMilliseconds(1, [] {
        std::printf(
            "\nkm/h, metres and slip after 2, 3, 4, 8 s and seconds for half a turn, from 0 | 58 | 90 km/h;\n"
            "degrees 1, 2, 3 s after a pull at 58 | 90 km/h, seconds until straight, largest slip from then on;\n"
            "a long drift: slip, km/h, seconds of 6 that count\n");
        for (const char* surface : {"", "Sand", "Snow", "Ice", "Grass"})
            for (const std::string& name : AllCars())
                if (Benchmark::IsWanted(*surface ? surface : "Asphalt")) Turn(name, surface);
    });
});

static const Benchmark holders("holders of the throttle: cones in trials", [] {
    std::printf("\n");
    return OnAllTracks([](const std::string& track) {
        for (const char* difficulty : {"Easy", "Medium", "Hard"}) Hold(track, difficulty);
    });
});
