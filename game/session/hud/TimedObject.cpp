#include "game/session/hud/TimedObject.h"

#include "game/core/text/Translations.h"
#include "platform/audio/Sound.h"
#include "platform/base/Numbers.h"
#include "platform/ui/UITween.h"

static const Register<TimedObject> registerTimedObject;

void TimedObject::Describe(Description<TimedObject>& popup) {
    using T = TimedObject;
    popup.Fields<&T::onScreenTime, &T::label, &T::texture, &T::word, &T::slam>();
}

void TimedObject::Set(const std::string& value, const std::string& picture, const std::string& wordKey, bool runs) {
    const bool appears = !object.IsActive();
    const bool changes = label && label->text != value;
    object.SetActive(true);
    elapsedTime = onScreenTime;
    lastSet = Time::Now();
    if (label) label->text = value;
    if (texture && !picture.empty()) texture->picture = "popups/" + picture;
    if (word) word->text = Translations::Get(wordKey);

    const std::optional<double> number = ParseNumber(value);
    if (appears || (changes && !runs)) Kick(1.5f);
    else if (changes && number && *number == std::floor(*number)) Kick(1.12f);
    if (changes && runs && number) Climb(float(*number));
    else if (AudioSource* const sound = changes ? object.Get<AudioSource>() : nullptr) sound->PlayOnce(slam);
}

/// It sounds higher the longer the trick goes on.
void TimedObject::Climb(float value) {
    AudioSource* const sound = object.Get<AudioSource>();
    if (!sound) return;
    lastChangePlayTime = Time::RealNow();
    sound->pitch = 1 + std::min(value, 15.0f) / 15;
    if (!sound->IsPlaying()) sound->Play();
}

void TimedObject::Kick(float size) {
    object.SetLocalScale(Vector3::One * size);
    UITween::Begin<UITweenScale>(object, Vector3::One, 0.22f).ease = Ease::BackOut;
}

void TimedObject::OnFrame() {
    AudioSource* const sound = object.Get<AudioSource>();
    if (sound && sound->IsPlaying() && Time::RealNow() >= lastChangePlayTime + 2 * sound->clip->length) sound->Stop();
    elapsedTime -= Time::Delta();
    if (elapsedTime <= 0) object.SetActive(false);
}
