#include "game/program/StateLine.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/Playing.h"
#include "game/multiplayer/RoomKeys.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/program/HeldCarInputs.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/net/NetworkView.h"
#include "platform/net/Rooms.h"
#include "platform/scene/Scene.h"

#include <nlohmann/json.hpp>

static Json DescribeCar(const CarControl& car, const std::string& name) {
    const Quaternion& turn = car.object.Rotation();
    Json json;
    json["name"] = name;
    WriteValue(json["position"], car.object.Position());
    WriteValue(json["rotation"], std::vector{turn.x, turn.y, turn.z, turn.w});
    WriteValue(json["speed"], car.Speed());
    WriteValue(json["slip"], car.SlipAngle());
    json["grounded"] = car.wheelFlOnGround + car.wheelFrOnGround + car.wheelRlOnGround + car.wheelRrOnGround;
    return json;
}

static Json DescribeRoom() {
    Json players = Json::array();
    for (const auto& [number, player] : Rooms::Client().players)
        players.push_back({{"number", number},
                           {"name", player.nickname},
                           {"master", &player == Rooms::Client().Master()},
                           {"score", PlayerKeys::Score.In(player.properties)}});
    return {{"name", Rooms::Client().RoomName()}, {"players", players}, {"time", Rooms::Client().ClockSeconds()}};
}

/// The cars of other players.
static Json DescribeOthers() {
    Json others = Json::array();
    for (const NetworkRigidbody* body : NetworkRigidbody::all) {
        const RoomPlayer* const owner = body->IsMine ? nullptr : body->object.Get<NetworkView>()->Owner();
        if (!owner || body->IsAI) continue;
        others.push_back(DescribeCar(*body->object.Get<CarControl>(), owner->nickname));
    }
    return others;
}

std::string StateLine() {
    Json state;
    state["time"] = Time::Now();
    state["scene"] = Scene::Name();
    if (const GuiElement* screen = GuiManager::peek_gui()) state["screen"] = screen->name;
    if (const Playing& now = Playing::Now(); now.abilities) // there is a session
        state["session"] = {{"time", now.CurrentTime},
                            {"left", now.gameTime},
                            {"cones", now.rigidPlayer ? now.rigidPlayer->coneCollected : 0},
                            {"started", now.gameStarted},
                            {"over", now.isGameOver},
                            {"paused", now.gamePaused}};
    if (const Object* const cone = Playing::Now().StandingCone()) WriteValue(state["cone"], cone->Position());
    if (const NetworkBall* const ball = NetworkBall::MyBall.Get()) WriteValue(state["ball"], ball->object.Position());
    if (const CarControl* car = PlayersCar()) state["car"] = DescribeCar(*car, car->object.name);
    if (Rooms::AreWeInside()) {
        state["room"] = DescribeRoom();
        state["others"] = DescribeOthers();
    }
    state["objects"] = ActiveObjects().size();
    return state.dump();
}
