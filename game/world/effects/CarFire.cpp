/*
 * Lays a trail of flames behind the two rear wheels of a car while a countdown runs. FireToggle
 * has Ignite run on all machines, which sets the countdown; OnFrame counts it down and hands each
 * rear wheel that touches the ground to Burn, which spaces the flames evenly along the way and has
 * Light emit them. The flames belong to an object of their own, made when first needed and
 * destroyed together with this component.
 */
#include "game/world/effects/CarFire.h"

#include "game/session/GameSession.h"
#include "platform/net/NetworkView.h"
#include "platform/physics/Gravity.h"
#include "platform/render/ParticleSystem.h"

static const Register<FlameCreator> registerFlameCreator;

void FlameCreator::Describe(Description<FlameCreator>& fire) {
    fire.Fields<&FlameCreator::fireTime, &FlameCreator::creationDist, &FlameCreator::ignite, &FlameCreator::fire>();
    fire.Messages<&FlameCreator::FireToggle>();
    fire.Calls<&FlameCreator::Ignite>();
}

void FlameCreator::OnStart() { Playing::begins.Listen(*this, &FlameCreator::Extinguish); }

void FlameCreator::FireToggle() { NetworkView::Everywhere<&FlameCreator::Ignite>(*this); }

void FlameCreator::Ignite() {
    // Set, not added: a second toggle during a fire starts the full time again.
    left = fireTime;
    if (GameSession::instance) GameSession::instance->recordFire(object, fireTime);
    if (ignite) Audio::PlayAt(ignite, object.Position(), 1, Time::Scale());
}

void FlameCreator::Clear() {
    Extinguish();
    if (flames) flames->Clear();
}

void FlameCreator::OnFrame() {
    // The car doubles as a flag: it is null when nothing burns, which also switches off the fire
    // object and ends the frame early.
    const CarControl* const car = IsOnFire() ? object.Get<CarControl>() : nullptr;
    if (fire) fire->SetActive(car && !car->IsInAir());
    if (!car) return;
    left -= Time::Delta();
    if (!flames)
        if (const Object* made = Object::Spawn("cars/CarFlames")) flames = made->Get<ParticleSystem>();
    for (int i = 0; const Ref<CarWheel>& wheel : {car->WheelRL, car->WheelRR}) {
        Track& track = tracks[std::size_t(i++)];
        if (flames && wheel && wheel->IsGrounded()) Burn(*wheel, track);
        // A wheel that lifts off starts a new trail where it lands, so no flames fill the gap. The
        // fire is asked for again because the countdown may have run out in this very frame.
        if (!wheel || !wheel->IsGrounded() || !IsOnFire()) track.hasBegun = false;
    }
}

void FlameCreator::Burn(const CarWheel& wheel, Track& track) {
    const Vector3 foot = wheel.Contact().point, here = foot + Gravity::UpAt(foot) * 0.2f;
    // The first contact only marks the start of the trail; flames come once the wheel has moved
    // on.
    if (!std::exchange(track.hasBegun, true)) track.last = here;
    const Vector3 way = here - track.last;
    if (way.Length() > 10) track.last = here; // the car was put somewhere else
    // Steps by a fixed distance, whatever the frame rate. After 0.5 m at a spacing of 0.2 m there
    // are flames at 0.2 and 0.4 m, and the last 0.1 m counts towards the next frame. The spacing
    // must be above zero, or the loop would not end.
    while (Distance(here, track.last) >= creationDist) {
        track.last = MoveTowards(track.last, here, creationDist);
        Light(track.last);
    }
}

/// Nearly upright, and never like its neighbours: multiples of these two fractions are spread evenly, but look random.
void FlameCreator::Light(const Vector3& place) {
    ++lit;
    // Both lie between -1 and 1. The first flame gets about 0.51 and 0.14, and so lives 1.2 times
    // as long as usual and is 1.06 times as large.
    const float first = std::fmod(float(lit) * 0.7549f, 1.0f) * 2 - 1,
                second = std::fmod(float(lit) * 0.5698f, 1.0f) * 2 - 1;
    flames->Emit({.position = place + Vector3(first, 0, second) * 0.15f,
                  .velocity = {},
                  .life = flames->life * (1 + 0.4f * first),
                  .size = 1 + 0.45f * second,
                  .rotation = first * 14});
}

void FlameCreator::OnDestroy() {
    if (flames) flames->object.Destroy();
}
