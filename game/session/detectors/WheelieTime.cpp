#include "game/session/detectors/WheelieTime.h"

#include "game/backend/gamedata/GameData.h"
#include "game/core/Playing.h"

static const Register<WheelieTime> registerWheelieTime;

using W = WheelieTime;

namespace {
constexpr struct {
    float W::*current;
    void (*record)(float seconds);
} Kinds[] = {
    {&W::currentRearWheelieTime, GameData::Wheelie_Rear},
    {&W::currentFrontWheelieTime, GameData::Wheelie_Front},
    {&W::currentSideWheelieTime, GameData::Wheelie_Side},
};
} // namespace

void WheelieTime::Describe(Description<WheelieTime>& wheelie) { wheelie.Fields<&W::timeOffset>(); }

void WheelieTime::OnStart() {
    car = object.Get<CarControl>();
    Playing::begins.Listen(*this, &WheelieTime::BeginAnew);
}

void WheelieTime::BeginAnew() {
    elapsed = 0;
    for (const auto& kind : Kinds) this->*kind.current = 0;
}

float* WheelieTime::Current() {
    if (car->Speed() <= 1) return nullptr;
    const bool fl = car->wheelFlOnGround, fr = car->wheelFrOnGround;
    const bool rl = car->wheelRlOnGround, rr = car->wheelRrOnGround;
    if (fl == fr && rl == rr && fl != rl) return fl ? &currentRearWheelieTime : &currentFrontWheelieTime;
    if (fl == rl && fr == rr && fl != fr) return &currentSideWheelieTime;
    return nullptr;
}

void WheelieTime::OnFrame() {
    if (!car || Playing::Now().isGameOver) return;
    float* const current = Current();
    if (!current) return TouchDown();
    elapsed += Time::Delta();
    *current = std::max(elapsed - timeOffset, 0.0f);
}

void WheelieTime::TouchDown() {
    elapsed = 0;
    for (const auto& kind : Kinds) {
        const float seconds = std::exchange(this->*kind.current, 0.0f);
        if (seconds > 0) kind.record(seconds);
    }
}
