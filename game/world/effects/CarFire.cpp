#include "game/world/effects/CarFire.h"

#include "platform/render/ParticleSystem.h"

static const Register<FlameCreator> registerFlameCreator;

void FlameCreator::Describe(Description<FlameCreator>& fire) {
    fire.Fields<&FlameCreator::fireTime, &FlameCreator::creationDist>();
    fire.Messages<&FlameCreator::FireToggle>();
}

void FlameCreator::OnFrame() {
    const CarControl* const car = object.Get<CarControl>();
    if (!IsOnFire() || !car) return;
    left -= Time::Delta();
    if (!flames)
        if (const Object* made = Object::Spawn("CarFlames")) flames = made->Get<ParticleSystem>();
    for (int i = 0; const Ref<CarWheel>& wheel : {car->WheelRL, car->WheelRR}) {
        Track& track = tracks[std::size_t(i++)];
        if (flames && wheel && wheel->IsGrounded()) Burn(*wheel, track);
        if (!wheel || !wheel->IsGrounded() || !IsOnFire()) track.hasBegun = false;
    }
}

void FlameCreator::Burn(const CarWheel& wheel, Track& track) {
    const Vector3 here = wheel.Contact().point + Vector3::Up * 0.2f;
    if (!std::exchange(track.hasBegun, true)) track.last = here;
    const Vector3 way = here - track.last;
    if (way.Length() > 10) track.last = here; // the car was put somewhere else
    while (Distance(here, track.last) >= creationDist) {
        track.last = MoveTowards(track.last, here, creationDist);
        flames->Emit({.position = track.last, .velocity = {}, .life = flames->life}); // upright
    }
}

void FlameCreator::OnDestroy() {
    if (flames) flames->object.Destroy();
}
