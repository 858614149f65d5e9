#include "benchmarks/Benchmark.h"
#include "game/cars/ai/ConeDriver.h"
#include "game/session/GameManager.h"
#include "platform/base/Content.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/Scene.h"
#include "platform/scene/Time.h"
#include "tests/support/Folders.h"
#include "tests/support/LineDriver.h"
#include "tests/support/TestFolder.h"

#include <cstdio>

namespace {

void Laps(const char* name, auto&& prepare) {
    const TestFolder folder;
    GameLoop loop;
    GameManager::SetGameLogicType("");
    Scene::Load("track1");
    for (int i = 0; i < 3; ++i) loop.RunFrame(Time::PhysicsStep);
    RacingLine& line = *Object::FindFirst<RacingLine>();
    Object& car = *Object::Spawn(name, Object::Find("carSpawnPoint")->WorldPose());
    prepare(car, line);
    LineProgress progress;
    progress.Begin(line, car.Position());
    float seconds = 0, top = 0, worst = 0;
    std::printf("%-14s", name);
    for (int lap = progress.lapNumber; seconds < 400 && lap < 3;) {
        loop.RunFrame(Time::PhysicsStep);
        seconds += Time::PhysicsStep;
        progress.Follow(line, car.Position());
        top = std::max(top, car.Get<CarControl>()->Speed());
        const float off = Distance(line.GetNode(progress.trackPercentage).position, car.Position());
        worst = std::max(worst, off);
        if (getenv("TRACE") && std::fmod(seconds, 1.0f) < 0.02f)
            std::printf("\n t %.3f speed %.1f/%.1f off %.1f slip %.0f", progress.trackPercentage, car.Get<CarControl>()->Speed(),
                        line.GetNode(progress.trackPercentage).maxSpeed, off, car.Get<CarControl>()->SlipAngle());
        if (progress.lapNumber == lap) continue;
        lap = progress.lapNumber;
        std::printf("%7.1f s (%.0f m/s, %.0f m)", seconds, top, worst);
        seconds = top = worst = 0;
    }
    std::printf("\n");
    std::fflush(stdout);
}

} // namespace

static const Benchmark laps("laps of the race course", [] {
    std::printf("\n");
    return BestMilliseconds(1, [] {
        Content::Open(CONTENT);
        for (const char* model : {"StreetComet", "IronStallion", "GrandEmir"}) {
            if (getenv("OLD")) Laps(model, [](Object& car, RacingLine&) {
                auto& driver = car.Add<LineDriver>();
                driver.topSpeed = atof(getenv("OLD"));
                driver.grip = atof(getenv("GRIP"));
                driver.Follow("racingLine", true);
            });
            else Laps(model, [](Object& car, RacingLine& line) {
                auto& driver = car.Add<AI4OrvikVehiclePhysics>();
                if (const char* s = getenv("SECTOR")) {
                    TrackSector& one = line.sectors[0];
                    sscanf(s, "%f %f %f", &one.lookAheadDistance, &one.gripModifier, &one.decelerationModifier);
                    line.ApplyChanges();
                }
                driver.AI.SetRacingLine(&line, car.Position());
                driver.applyInput = true;
            });
        }
    });
});
