#include "game/world/level/SupplyCrate.h"

#include "game/backend/gamedata/GameData.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/core/Playing.h"
#include "game/core/text/Translations.h"
#include "game/session/Abilities.h"
#include "game/session/GameSession.h"
#include "game/session/abilities/SupplyAbility.h"
#include "game/session/actions/ActionLog.h"
#include "game/session/actions/CarActions.h"
#include "game/world/cones/ConeBeacon.h"
#include "game/world/level/SupplyPlace.h"
#include "platform/net/NetworkView.h"
#include "platform/physics/AllGround.h"
#include "platform/physics/Collider.h"
#include "platform/physics/Gravity.h"
#include "platform/physics/Physics.h"
#include "platform/ui/WorldText.h"

static const Register<SupplyCrate> registerSupplyCrate;

void SupplyCrate::Describe(Description<SupplyCrate>& crate) {
    using S = SupplyCrate;
    crate.Fields<&S::fallsFrom, &S::fallSpeed, &S::lasts, &S::reach, &S::takenEffect, &S::view, &S::crate,
                 &S::parachute, &S::landed, &S::beacon, &S::name>();
}

// ---- Where it lands ----

/// The ground there, if it is open and the driver sees and reaches it.
static std::optional<Vector3> OpenGround(const Vector3& car, const Vector3& way) {
    constexpr float clearance = 2, eyes = 1.5f, sky = 40, apart = 6; // metres
    constexpr float steepest = 0.15f;
    const Vector3 up = Gravity::UpAt(car), eye = car + up * eyes;
    const LayerMask seen = AllGround() | MaskOf("wall", "Buildings", "Default", "Ignore Collision Sparks");
    const auto ground = Physics::SphereCast(car + way + up * sky, clearance, -up, 2 * sky, {.layers = seen});
    if (!ground || !AllGround().Has(ground->collider->object.layer)) return std::nullopt;
    const Vector3 level = (up + Gravity::UpAt(ground->point)) / 2; // a drum's ground is no slope
    if (std::abs(Dot(ground->point - car, level)) > steepest * way.Length()) return std::nullopt; // the top of a rock
    if (SupplySpawnPoint::At(ground->point, apart)) return std::nullopt; // another one comes down there
    const Vector3 view = ground->point + up * eyes - eye;
    return Physics::Raycast(eye, view, view.Length(), {.layers = seen}) ? std::nullopt : std::optional(ground->point);
}

/// Before the driver, where he is when the crate is nearly down: what lands nearer he has passed by then. Where a road
/// bends away that is more often a little to a side. At last it is where he calls.
static Vector3 LandingPlace(const LoggedCar& caller, float secondsInAir) {
    constexpr float nearest = 15, farthest = 160; // metres
    const Vector3 car = caller.place.position, up = Gravity::UpAt(car);
    const Vector3 ahead = Horizontal(caller.place.rotation * Vector3::Forward, up).Normalized();
    for (float way = std::clamp(caller.speed * secondsInAir, 40.0f, farthest); way > nearest; way -= 10)
        for (const float aside : {0, 25, -25}) // degrees
            if (const auto place = OpenGround(car, Quaternion::AngleAxis(aside, up) * ahead * way)) return *place;
    return car;
}

Object* SupplyCrate::Drop(const GameSession& session, int carId, float time, float end) {
    constexpr float secondsInAir = 2;
    const std::optional<LoggedCar> caller = LoggedCarAt(session, carId, time);
    if (!caller) return nullptr;
    const Vector3 place = LandingPlace(*caller, secondsInAir);
    Object* const made = DropAt({place, Gravity::UprightAt(place)}, time);
    if (made && Playing::Now().IsReplay) made->Get<SupplyCrate>()->taken = end;
    return made;
}

Object* SupplyCrate::DropAt(const Pose& place, float time) {
    const bool isReplay = Playing::Now().IsReplay;
    Object* const made = isReplay ? Object::Spawn("SupplyCrate", place) : NetworkView::Spawn("SupplyCrate", place);
    if (!made) return nullptr;
    SupplyCrate& crate = *made->Get<SupplyCrate>();
    crate.called = time;
    if (isReplay) crate.taken = crate.WhenTaken();
    return made;
}

constexpr float Catchable = 8; // metres: who is already there needn't wait for the last of the way

/// By the log: a replay may jump over that moment.
float SupplyCrate::WhenTaken() const {
    const float landing = called + (fallsFrom - Catchable) / fallSpeed;
    for (const auto& car : GetActions<CarStateAction>(GameSession::instance->actions, called + lasts))
        if (car->TimeStart > landing && Distance(car->Position, object.Position()) < reach) return car->TimeStart;
    return taken;
}

// ---- What becomes of it ----

static std::vector<GameData::Item> ContentsOf(const SupplySpawnPoint* point) {
    if (point) return {point->item};
    return {GameData::Item::Nos, GameData::Item::Smoke, GameData::Item::Experience};
}

void SupplyCrate::OnStart() {
    if (called < 0) called = Playing::Now().CurrentTime; // another player's
    point = SupplySpawnPoint::At(object.Position());
    for (const GameData::Item item : ContentsOf(point)) GameData::ItemSpawnedAt(object.Position(), item);
    if (!point) return;
    beacon->color = point->color;
}

void SupplyCrate::OnFrame() {
    const Playing& now = Playing::Now();
    const float age = now.CurrentTime - called;
    const bool isThere = age < lasts && now.CurrentTime < taken;
    constexpr float justNow = 0.5f; // seconds: a replay may have jumped over that moment
    const bool wasTaken = !isThere && view->IsActiveItself() && age < lasts && now.CurrentTime < taken + justNow;
    if (wasTaken) Object::Spawn(takenEffect, crate->WorldPose());
    view->SetActive(isThere);
    if (point) name->text = Translations::Get(point->word);
    if (isThere) Fall(age);
    if (isThere) LookForCars();
    else if (!now.IsReplay && !NetworkView::IsCopy(object)) object.Destroy();
}

void SupplyCrate::Fall(float age) {
    constexpr float folding = 0.8f, dusty = 2; // seconds, of its parachute and of the ground around it
    const float height = std::max(fallsFrom - fallSpeed * age, 0.0f), rested = age - fallsFrom / fallSpeed;
    const float swing = 6 * std::min(height / 10, 1.0f); // degrees
    crate->SetLocalPosition(Vector3::Up * height);
    crate->SetLocalRotation(Quaternion::Euler({swing * std::sin(age * 1.7f), 0, swing * std::cos(age * 1.3f)}));
    const float open = std::clamp(1 - rested / folding, 0.0f, 1.0f);
    parachute->SetActive(open > 0);
    parachute->SetLocalScale({1, std::max(open, 0.01f), 1});
    landed->SetActive(rested >= 0 && rested < dusty);
}

void SupplyCrate::Open(Abilities& abilities) const {
    constexpr int uses = 10;
    for (const GameData::Item item : ContentsOf(point)) {
        GameData::ItemCollectedAt(crate->Position(), item);
        if (item == GameData::Item::Effect) abilities.AddEffect(uses);
        if (item == GameData::Item::Smoke) abilities.AddSmoke(uses);
        if (item != GameData::Item::Nos) continue;
        abilities.AddNos(uses);
        if (RelayGUIInput* const relay = RelayGUIInput::instance.Get())
            relay->StartRoutine(relay->ShowAdd10NosEffect());
    }
}

/// Each machine looks for its own cars, since nobody else knows exactly where they are, and tells the others.
void SupplyCrate::LookForCars() {
    if (crate->LocalPosition().y > Catchable) return;
    const auto touches = [&](const NetworkRigidbody* car) {
        return car->IsMine && Distance(car->object.Position(), object.Position()) < reach;
    };
    const auto car = std::ranges::find_if(NetworkRigidbody::all, touches);
    if (car == NetworkRigidbody::all.end()) return;
    const Playing& now = Playing::Now();
    if (*car == now.rigidPlayer.Get() && !now.IsReplay) Open(*now.abilities);
    if (NetworkView* const copies = NetworkView::ToCopiesOf((*car)->object))
        copies->Call<&Supplysupport::TakeCrate>(Receivers::Others, object.Get<NetworkView>()->id);
    BeTaken();
}

void SupplyCrate::BeTaken() {
    taken = Playing::Now().CurrentTime;
    // Whoever has called it waits for the next, not who takes it.
    if (Playing::Now().IsReplay || NetworkView::IsCopy(object)) return;
    SupplyAbility& supplies = Playing::Now().abilities->object.GetOrAdd<SupplyAbility>();
    if (supplies.SupplyShare() == 1) supplies.WaitForNext(); // else it came with one that somebody has taken
}
