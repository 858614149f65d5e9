#include "game/session/hud/Counters.h"

#include "game/core/Playing.h"
#include "game/core/text/Dates.h"
#include "platform/audio/AudioSource.h"
#include "platform/base/Numbers.h"
#include "platform/ui/UITween.h"

static const Register<CounterPlate> registerCounterPlate;
static const Register<RisingNumber> registerRisingNumber;

void CounterPlate::Describe(Description<CounterPlate>& counter) {
    using C = CounterPlate;
    counter.Fields<&C::isTime, &C::plate, &C::label>();
}

/// Each step sounds a semitone higher.
static void Tick(const Object& counter, int steps) {
    AudioSource* const sound = counter.Get<AudioSource>();
    if (!sound) return;
    sound->pitch = std::exp2(float(std::min(steps, 12)) / 12);
    sound->Play();
}

void CounterPlate::OnLateFrame() {
    const Playing& now = Playing::Now();
    if (!label || !plate) return;
    if (isTime) label->text = ClockText(now.gameTime);
    const bool isLate = isTime && now.gameStarted && now.gameTime <= 10;
    if (isTime) plate->look = isLate ? "danger" : "chosen";
    if (std::exchange(shown, label->text) == label->text || (isTime && !isLate)) return;
    object.SetLocalScale(Vector3::One * 1.12f);
    UITween::Begin<UITweenScale>(object, Vector3::One, 0.4f).ease = Ease::QuintOut;
    if (isLate && !now.isJumping) Tick(object, 10 - int(now.gameTime));
}

void RisingNumber::OnLateFrame() {
    if (passed >= seconds) return;
    UILabel& label = *object.Get<UILabel>();
    if (passed == 0) goal = int(ParseNumber(label.text).value_or(0));
    passed += Time::RealDelta();
    const float share = Eased(Ease::QuintOut, Clamp01(passed / seconds));
    const int before = std::exchange(shown, int(std::lround(float(goal) * share)));
    label.text = std::to_string(shown);
    if (shown != before) Tick(object, shown);
}
