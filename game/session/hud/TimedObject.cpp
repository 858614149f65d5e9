#include "game/session/hud/TimedObject.h"

#include "game/core/text/Translations.h"
#include "platform/base/Numbers.h"
#include "platform/ui/UITween.h"

static const Register<TimedObject> registerTimedObject;

void TimedObject::Describe(Description<TimedObject>& popup) {
    using T = TimedObject;
    popup.Fields<&T::onScreenTime, &T::label, &T::texture, &T::word>();
}

void TimedObject::Set(const std::string& value, const std::string& picture, const std::string& wordKey, bool runs) {
    const bool appears = !object.IsActive();
    const bool changes = label && label->text != value;
    object.SetActive(true);
    elapsedTime = onScreenTime;
    if (label) label->text = value;
    if (texture && !picture.empty()) texture->picture = "popups/" + picture;
    if (word) word->text = Translations::Get(wordKey);

    const std::optional<double> number = ParseNumber(value);
    if (appears || (changes && !runs)) Kick(1.5f);
    else if (changes && number && *number == std::floor(*number)) Kick(1.12f);
}

void TimedObject::Kick(float size) {
    object.SetLocalScale(Vector3::One * size);
    UITween::Begin<UITweenScale>(object, Vector3::One, 0.22f).ease = Ease::BackOut;
}

void TimedObject::OnFrame() {
    elapsedTime -= Time::Delta();
    if (elapsedTime <= 0) object.SetActive(false);
}
