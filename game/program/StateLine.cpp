#include "game/program/StateLine.h"

#include "game/cars/physics/CarWheel.h"
#include "game/program/HeldCarInputs.h"
#include "game/session/GameSession.h"
#include "platform/scene/Scene.h"

#include <nlohmann/json.hpp>

static Json DescribeCar(const CarControl& car) {
    const Vector3& position = car.object.Position();
    const Quaternion& rotation = car.object.Rotation();
    const int grounded = car.wheelFlOnGround + car.wheelFrOnGround + car.wheelRlOnGround + car.wheelRrOnGround;
    return {{"name", car.object.name},
            {"position", {position.x, position.y, position.z}},
            {"rotation", {rotation.x, rotation.y, rotation.z, rotation.w}},
            {"speed", car.Speed()},
            {"slip", car.SlipAngle()},
            {"grounded", grounded}};
}

std::string StateLine() {
    Json state;
    state["time"] = Time::Now();
    state["scene"] = Scene::Name();
    if (const GameSession* session = GameSession::instance.Get())
        state["session"] = {{"over", session->isGameOver}, {"paused", session->gamePaused}};
    if (const CarControl* car = PlayersCar()) state["car"] = DescribeCar(*car);
    state["objects"] = ActiveObjects().size();
    return state.dump();
}
