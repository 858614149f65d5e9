/*
 * Slows cars that drive up loose sand and raises dust about them. In each physics step the owner
 * of a LooseSand hands it a slope and a test for places; cars that pass the test get a new drag in
 * their CarControl, and the others are released. DunesTrigger is such an owner and tests with its
 * box. In each frame it also times the player's stay there and shows it in the popup that tricks
 * and timed climbs share.
 */
#include "game/world/climbs/LooseSand.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/cars/physics/CarControl.h"
#include "game/core/Playing.h"
#include "game/session/Tricks.h"
#include "game/session/hud/TimedObject.h"
#include "game/world/climbs/TimedClimb.h"
#include "platform/base/Numbers.h"
#include "platform/physics/Collider.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/ParticleSystem.h"

static const Register<DuneClimb> registerDuneClimb;
static const Register<DunesTrigger> registerDunesTrigger;

void LooseSand::Hold(const Slope& slope, const std::function<bool(const Vector3&)>& isThere) {
    for (NetworkRigidbody* const car : NetworkRigidbody::all)
        if (isThere(car->object.Position())) Hold(*car, slope);
        else LetGo(*car);
}

void LooseSand::Hold(NetworkRigidbody& car, const Slope& slope) {
    constexpr float puffs = 1.2f; // for each metre that a car goes
    auto known = std::ranges::find(held, &car, [](const Held& one) { return one.car.Get(); });
    if (known == held.end()) known = held.insert(held.end(), {&car, Object::Spawn("effects/CarSand", &car.object)});
    const Vector3 velocity = car.rigidbody()->Velocity();
    CarControl& control = *car.object.Get<CarControl>();
    if (known->dust) known->dust->Get<ParticleSystem>()->rate = control.IsInAir() ? 0 : puffs * velocity.Length();

    // A slope without drag, such as that of a sandy course, only raises dust, so the car's own
    // values must not replace its zero.
    const DuneClimb* const own = slope.drag > 0 ? car.object.Get<DuneClimb>() : nullptr;
    const float drag = own ? own->DunesDrag : slope.drag, range = own ? own->dunesPowerRange : slope.range;
    const float climbs = std::max(Dot(velocity.Normalized(), slope.up), 0.0f);
    // With a drag of 3 and a range of 200, a car 50 m from the foot that heads straight up gets 1
    // * 3 * 0.75 = 2.25. Beyond the range the share would turn negative and push the car, hence
    // the limit at 0.
    const float left = 1 - Distance(car.object.Position(), slope.foot) / range;
    control.DunesDrag = climbs * drag * std::max(left, 0.0f);
}

void LooseSand::LetGo(const NetworkRigidbody& car) {
    const auto known = std::ranges::find(held, &car, [](const Held& one) { return one.car.Get(); });
    // Only a car that this sand has held is reset. Otherwise each slope would wipe out, step by
    // step, the drag that another one has just set.
    if (known == held.end()) return;
    car.object.Get<CarControl>()->DunesDrag = 0;
    if (known->dust) known->dust->Destroy();
    held.erase(known);
}

// ---- Dunes to play on ----

void DunesTrigger::Describe(Description<DunesTrigger>& dune) {
    dune.Fields<&DunesTrigger::DunesDrag, &DunesTrigger::dunesPowerRange>();
}

void DunesTrigger::OnPhysicsStep() {
    const BoxCollider& dune = *object.Get<BoxCollider>();
    const Vector3 foot = object.ToWorld(Vector3::Forward * (dune.size.z / -2));
    sand.Hold({foot, object.Forward(), DunesDrag, dunesPowerRange},
              [&](const Vector3& car) { return dune.Holds(car); });
}

void DunesTrigger::OnFrame() {
    constexpr float shortest = 0.1f; // seconds; who only cuts a corner would read 0.0 for a while
    const Playing& game = Playing::Now();
    const bool isThere = game.playerCar && object.Get<BoxCollider>()->Holds(game.playerCar->Position());
    if (!isThere) entered = -1;
    else if (entered < 0) entered = game.CurrentTime;
    const float seconds = isThere ? game.CurrentTime - entered : 0; // a replay may go back
    if (seconds < shortest || TimedClimb::IsOn()) return;
    TimedObject& popup = *Tricks::instance->styleGui;
    // A text other than the one last written here belongs to somebody else and stays for its full
    // time; its own may be replaced at once.
    if (popup.label->text != shown && popup.SinceSet() < popup.onScreenTime) return; // a trick is worth more
    shown = Fixed(seconds, 1);
    popup.Set(shown, "duneclimb", "On the dune", true);
}
