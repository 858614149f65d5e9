#pragma once

#include "game/session/GameManager.h"
#include "platform/base/Content.h"
#include "platform/physics/RigidBody.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/Time.h"
#include "tests/support/Beginner.h"
#include "tests/support/CarsAndLevels.h"
#include "tests/support/Folders.h"
#include "tests/support/WideGround.h"

/// One of the game's cars on a wide plane, with a beginner in it whose keys the benchmark holds.
struct TestDrive {
    TestDrive(const std::string& name, const char* surface) {
        Content::Open(CONTENT);
        GameManager::SetGameLogicType("");
        MakeWideGround(surface);
        car = &SpawnCar(name);
        driver = &car->object.Add<Beginner>();
        for (int step = 0; step < 50; ++step) loop.RunFrame(Time::PhysicsStep);
    }

    float Slip() const { return -car->SlipAngle(); }                                           // degrees
    float YawRate() const { return car->rigidbody()->AngularVelocity().y * RadiansToDegrees; } // degrees per second

    GameLoop loop;
    CarControl* car;
    Beginner* driver;
};
