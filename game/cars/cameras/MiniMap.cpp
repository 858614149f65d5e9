#include "game/cars/cameras/MiniMap.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/Playing.h"
#include "game/multiplayer/match/NetworkBall.h"
#include "game/world/football/FootballGame.h"
#include "game/world/graphics/GraphicsSettings.h"
#include "platform/physics/Gravity.h"
#include "platform/render/Camera.h"
#include "platform/ui/UITexture.h"

static const Register<MiniMap> registerMiniMap;

void MiniMap::Describe(Description<MiniMap>& map) {
    using M = MiniMap;
    map.Fields<&M::height, &M::seen, &M::map, &M::arrow, &M::cone, &M::others>();
}

void MiniMap::OnStart() {
    camera = object.Get<Camera>();
    if (!camera || !map) throw std::runtime_error("a map needs a Camera, and a UITexture to show it");
    camera->SetEnabled(false);
    map->texture = camera->Picture();
    span = 2 * height * std::tan(camera->fieldOfView / 2 * DegreesToRadians);
    MobileSettings::changed.Listen(*this, &MiniMap::DrawAnew);
}

/// In the next picture; one is enough.
void MiniMap::DrawLand(const Vector3& about) {
    middle = about;
    upright = Gravity::UprightAt(about);
    object.SetWorldPose({about + upright * Vector3::Up * height, upright * Quaternion::Euler({90, 0, 0})});
    camera->SetEnabled(true);
    drawnBefore = camera->drawn;
}

void MiniMap::OnFrame() {
    if (camera->drawn > drawnBefore) camera->SetEnabled(false);
    const Object* const car = Playing::Now().playerCar.Get();
    const bool isFirst = middle == Vector3(); // drawn before the map is seen, or the countdown would halt for it
    if (!car || !(isFirst || map->object.IsActive())) return;
    const Vector3 place = car->Position(), gone = upright.Inverse() * (place - middle);
    const float room = (span - seen) / 2;
    if (std::max(std::abs(gone.x), std::abs(gone.z)) > room || isFirst) DrawLand(place + car->Forward() * (room / 2));

    const Vector3 from = upright.Inverse() * (place - middle);
    const Vector2 half = Vector2(1, 1) * (seen / span / 2), here(0.5f + from.x / span, 0.5f - from.z / span);
    map->part = {here - half, here + half};
    if (arrow) arrow->SetLocalRotation(Quaternion::Euler({0, 0, -Heading(upright.Inverse() * car->Forward())}));
    const Object* const next = FootballGameController::IsMatch() ? nullptr : Playing::Now().nextCone.Get();
    const NetworkBall* const ball = next ? nullptr : NetworkBall::MyBall.Get();
    if (cone) Mark(*cone, ball ? &ball->object : next, place);
    if (cone && ball) cone->Get<UITexture>()->picture = "icons/soccer-ball";
    auto mark = others.begin();
    for (const bool isAI : {false, true}) // friends first: with them there may be more cars than marks
        for (const NetworkRigidbody* const other : NetworkRigidbody::all)
            if (other->IsAI == isAI && &other->object != car && mark != others.end())
                Mark(**mark++, &other->object, place);
    for (; mark != others.end(); ++mark) Mark(**mark, nullptr, place);
}

void MiniMap::Mark(Object& mark, const Object* thing, const Vector3& from) const {
    mark.SetActive(thing && thing->IsActive());
    if (!mark.IsActiveItself()) return;
    const Vector3 way = upright.Inverse() * (thing->Position() - from);
    const auto onMap = [&](float metres) { return 0.5f + std::clamp(metres / seen, -0.44f, 0.44f); };
    UIArea& area = *mark.Get<UIArea>();
    area.from = area.to = {onMap(way.x), onMap(way.z)};
}
