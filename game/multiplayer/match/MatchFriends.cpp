// What players do for each other besides the match: likes, best climbs, a signal to start a race of their own.

#include "game/backend/gamedata/GameData.h"
#include "game/backend/gamedata/GameDataUploader.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/core/ConfigFile.h"
#include "game/core/scene/Show.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/GameSession.h"
#include "game/session/actions/AbilityActions.h"
#include "game/session/hud/Hud.h"
#include "platform/net/NetworkView.h"
#include "platform/physics/AllGround.h"
#include "platform/physics/Physics.h"
#include "platform/physics/RigidBody.h"

// ---- Likes ----

void Match::Like(NetworkRigidbody& car) {
    const RoomPlayer* const owner = NetworkView::OwnerOf(car.object);
    if (!owner || car.IsMine) return;
    ++car.likes;
    const std::string bundle = PlayerKeys::Bundle.In(owner->properties, GameConfig::bundleIdentifier());
    GameData::LikeUsed(PlayerKeys::ID.In(owner->properties), bundle);
    GameDataUploader::Upload(); // at once: he may look at his profile now
    object.Get<NetworkView>()->Call<&Match::IGotLike>(*owner);
}

void Match::OnResultLike() {
    Show(likeButton, false);
    if (winnersCar) Like(*winnersCar->Get<NetworkRigidbody>());
}

void Match::IGotLike() {
    const RoomPlayer* const sender = NetworkView::Caller();
    if (sender && GUIManager::instance) GUIManager::instance->ShowLike(sender->nickname);
}

// ---- Launches ----

void Match::ShowLaunch(bool isHeld) {
    NetworkView& view = *object.Get<NetworkView>();
    if (isHeld) view.Call<&Match::LaunchPress>(Receivers::Others);
    else view.Call<&Match::LaunchRelease>(Receivers::Others);
}

void Match::Launch(bool isHeld) {
    const Object* const car = CarOf(NetworkView::Caller());
    if (!IsEnabled() || !car) return;
    auto action = std::make_shared<LaunchButtonAction>();
    action->CarId = car->Get<NetworkRigidbody>()->sessionId;
    action->Pressed = isHeld;
    session->Do(std::move(action));
}

// ---- Where there is no match ----

/// From where both drivers see each other at once and pass each other: before a car that stands, behind one that
/// drives; where there is no room, to a side, from where at least the newcomer sees him. If it can be, nothing stands
/// where the newcomer's camera hangs.
std::optional<Pose> Match::PlaceBeside(const NetworkRigidbody& car) {
    constexpr float apart = 14, clear = 5, height = 1.5f, deepest = 3, toCamera = 9; // metres
    constexpr float walking = 2;                                                     // m/s
    const auto cast = [](const Vector3& from, const Vector3& way, float distance) {
        static const LayerMask solid = AllGround() | MaskOf("Default", "wall", "Buildings", "Ignore Collision Sparks");
        return Physics::SphereCast(from, 1, way, distance, {.layers = solid});
    };
    const bool drives = car.rigidbody()->Velocity().Length() > walking;
    const Vector3 start = car.object.Position() + Vector3::Up * height;
    const Vector3 ahead = Horizontal(drives ? -car.object.Forward() : car.object.Forward()).Normalized();
    for (const float behind : {toCamera, 0.0f}) {
        for (const float degrees : {20.0f, -20.0f, 40.0f, -40.0f, 90.0f, -90.0f}) {
            const Vector3 way = Quaternion::Euler({0, degrees, 0}) * ahead, place = start + way * apart;
            const Vector3 back = std::abs(degrees) == 90 ? way : ahead;
            const auto isThere = [&](const NetworkRigidbody* other) {
                return !other->IsMine && Distance(other->object.Position(), place) < clear;
            };
            if (std::ranges::any_of(NetworkRigidbody::all, isThere)) continue;
            if (cast(start, way, apart) || cast(place, back, behind)) continue;
            const auto ground = cast(place, -Vector3::Up, height + deepest);
            const bool isLevel = ground && ground->normal.y > 0.97f;
            if (isLevel && ground->collider->object.layer == Layer::Named("ground"))
                return Pose(ground->point + Vector3::Up * 0.1f, Quaternion::Look(-back));
        }
    }
    return std::nullopt;
}

void Match::SaveRallyTime(double seconds) {
    NetworkRigidbody* const car = session ? session->rigidPlayer.Get() : nullptr;
    const bool isBest = car && seconds > 0 && (car->rallyTime <= 0 || seconds < car->rallyTime);
    if (!isBest || !session->isFreeMode) return;
    car->rallyTime = seconds;
    Rooms::Client().Publish(Rooms::Client().Me(), {PlayerKeys::RallyTime.Is(seconds)});
}

void Match::SpawnRaceTimer() {
    if (Running() && session->isFreeMode) object.Get<NetworkView>()->Call<&Match::SpawRaceTimerOnline>(Receivers::All);
}

/// It hangs before the car of whoever called for it, where all who stand beside him can see it.
void Match::SpawRaceTimerOnline() {
    constexpr float farthest = 20, height = 4, radius = 1.8f; // metres
    Object* const car = CarOf(NetworkView::Caller());
    if (!car || car->FindChild("RaceTimer")) return;
    const auto wall = Physics::SphereCast(car->Position() + Vector3::Up * height, radius, car->Forward(), farthest,
                                          {.layers = AllGround() | MaskOf("Default", "wall", "Buildings")});
    Object* const timer = Object::Spawn("world/RaceTimer", car);
    if (timer) timer->SetLocalPose(Pose({0, 0, wall ? wall->distance : farthest}));
}
