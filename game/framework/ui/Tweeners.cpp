/*
 * Supplies tweens for anchors, rotation and the volume of an audio group, each a UITween with its
 * own from and to. Apply() sets the value that lies at the given part of the way between them, and
 * Now() reads the present one. TweenPlace() starts up to three tweens on one object, for whichever
 * of position, rotation and scale are given.
 */
#include "game/framework/ui/Tweeners.h"

namespace framework {

static const Register<TweenAnchorMaxMin> registerAnchors;
static const Register<TweenRotation> registerRotation;
static const Register<TweenMixerVolume> registerVolume;

void Anchors::Describe(Description<Anchors>& anchors) { anchors.Fields<&Anchors::min, &Anchors::max>(); }

void TweenAnchorMaxMin::Describe(Description<TweenAnchorMaxMin>& tween) {
    tween.Base<UITween>();
    tween.Fields<&TweenAnchorMaxMin::from, &TweenAnchorMaxMin::to>();
}

Anchors TweenAnchorMaxMin::Now(const Object& object) {
    const UIArea* const area = object.Get<UIArea>();
    return area ? Anchors{area->from, area->to} : Anchors();
}

void TweenAnchorMaxMin::Apply(float part) {
    UIArea* const area = object.Get<UIArea>();
    if (!area) return;
    // Both corners move by the same part: a max.x going from 1 to 0.5 stands at 0.75 halfway.
    area->from = Lerp(from.min, to.min, part);
    area->to = Lerp(from.max, to.max, part);
}

void TweenRotation::Describe(Description<TweenRotation>& tween) {
    tween.Base<UITween>();
    tween.Fields<&TweenRotation::from, &TweenRotation::to>();
}

void TweenPlace(Object& object, const Place& to, float seconds, Ease ease) {
    if (to.position) UITween::Begin<UITweenPosition>(object, *to.position, seconds).ease = ease;
    if (to.rotation) UITween::Begin<TweenRotation>(object, *to.rotation, seconds).ease = ease;
    if (to.scale) UITween::Begin<UITweenScale>(object, *to.scale, seconds).ease = ease;
}

void TweenMixerVolume::Describe(Description<TweenMixerVolume>& tween) {
    using T = TweenMixerVolume;
    tween.Base<UITween>();
    tween.Fields<&T::valueName, &T::from, &T::to>();
}

TweenMixerVolume& TweenMixerVolume::Begin(Object& object, std::string valueName, float to, float seconds) {
    // The name comes first because Now() finds the group through this component, which must exist
    // and be named by the time the present volume is asked for.
    object.GetOrAdd<TweenMixerVolume>().valueName = std::move(valueName);
    TweenMixerVolume& tween = UITween::Begin<TweenMixerVolume>(object, to, seconds);
    // An unknown name leaves nothing to change, so the tween is switched off, but the caller still
    // gets a valid reference.
    if (!tween.Group()) tween.SetEnabled(false);
    return tween;
}

std::optional<Audio::Group> TweenMixerVolume::Group() const {
    if (valueName == "Effects") return Audio::Group::Effects;
    if (valueName == "Music") return Audio::Group::Music;
    if (valueName == "Voice") return Audio::Group::Voice;
    return std::nullopt;
}

float TweenMixerVolume::Now(const Object& object) {
    // Needs a TweenMixerVolume on the object, as Begin() provides.
    const auto group = object.Get<TweenMixerVolume>()->Group();
    return group ? Audio::Volume(*group) : 0;
}

void TweenMixerVolume::Apply(float part) {
    if (const auto group = Group()) Audio::SetVolume(*group, Lerp(from, to, part));
}

} // namespace framework
