/*
 * Shows short messages that go away by themselves. TimerLabel counts down in real time and then
 * empties its text; TimedObject compares the game time with its last Set and switches its object
 * off. In the latter, Set and Praise share the praise level, which gives the colour and the size
 * to which each kick settles back.
 */
#include "game/session/hud/TimedObject.h"

#include "game/ui/widgets/UILabelAnimated.h"
#include "platform/audio/Sound.h"
#include "platform/base/Colors.h"
#include "platform/base/Numbers.h"
#include "platform/ui/UITween.h"

static const Register<TimerLabel> registerTimerLabel;
static const Register<TimedObject> registerTimedObject;

void TimerLabel::Set(const std::string& value) {
    if (value == shown) return;
    Write(value);
    elapsedTime = onScreenTime;
}

void TimerLabel::Write(const std::string& text) {
    shown = text;
    if (UILabelAnimated* const typed = object.Get<UILabelAnimated>()) typed->SetText(text);
    else object.Get<UILabel>()->text = text;
}

void TimerLabel::OnFrame() {
    if (elapsedTime <= 0) return;
    elapsedTime -= Time::RealDelta();
    // Emptying also clears what was shown, so that the same text can be set again afterwards.
    if (elapsedTime <= 0) Write("");
}

void TimedObject::Describe(Description<TimedObject>& popup) {
    using T = TimedObject;
    popup.Fields<&T::onScreenTime, &T::label, &T::texture, &T::word, &T::slam>();
}

void TimedObject::Set(const std::string& value, const std::string& picture, const std::string& wordKey, bool runs) {
    const bool appears = !object.IsActive();
    const std::string says = Text(value, wordKey, runs);
    // The exchange stands first so that the new text is stored even when the popup only just
    // appears.
    const bool changes = std::exchange(shown, says) != says || appears; // the next goal is "x1" again
    object.SetActive(true);
    lastSet = Time::Now();
    if (label) label->text = value;
    // Back to the lowest level, which never kicks. A running value keeps its level until it has
    // been gone.
    if (!runs || appears) Praise(0);
    if (texture && !picture.empty()) texture->picture = "popups/" + picture;
    if (word) word->SetTextKey(wordKey);

    const std::optional<double> number = ParseNumber(value);
    if (appears || (changes && !runs)) Kick(1.5f);
    else if (changes && number && *number == std::floor(*number)) Kick(1.12f);
    if (changes && runs && number) Climb(float(*number));
    else if (AudioSource* const sound = changes ? object.Get<AudioSource>() : nullptr) sound->PlayOnce(slam);
}

constexpr struct {
    float from; // seconds
    const char* color;
    float size;
} Praises[] = {{0, "plate", 1}, {1, "signal", 1.04f}, {3, "lagoon", 1.08f}, {5, "brake", 1.12f}};

void TimedObject::Praise(float seconds) {
    // Counts the steps reached, less one: 3.5 seconds pass 0, 1 and 3, which gives index 2. The
    // seconds must not be negative, or no step would count.
    const auto reached = std::ranges::count_if(Praises, [&](const auto& step) { return seconds >= step.from; }) - 1;
    const std::size_t before = std::exchange(praise, std::size_t(reached));
    if (label) label->color = ColorNamed(Praises[praise].color);
    // Praised only on the way up, so calling it every frame with a growing time slams once for
    // each step.
    if (praise <= before) return;
    Kick(1.5f);
    if (AudioSource* const sound = object.Get<AudioSource>()) sound->PlayOnce(slam);
}

/// It sounds higher the longer the trick goes on.
void TimedObject::Climb(float value) {
    AudioSource* const sound = object.Get<AudioSource>();
    if (!sound) return;
    lastChangePlayTime = Time::RealNow();
    // From 1 at zero to 2 at fifteen, and no higher: a value of 6 gives 1.4.
    sound->pitch = 1 + std::min(value, 15.0f) / 15;
    if (!sound->IsPlaying()) sound->Play();
}

void TimedObject::Kick(float size) {
    // It settles at the size of the praise, not at 1: at the third level a kick of 1.5 starts at
    // 1.62 and ends at 1.08.
    const Vector3 usual = Vector3::One * Praises[praise].size;
    object.SetLocalScale(usual * size);
    UITween::Begin<UITweenScale>(object, usual, 0.22f).ease = Ease::BackOut;
}

void TimedObject::OnFrame() {
    AudioSource* const sound = object.Get<AudioSource>();
    // The running sound ends once the value hasn't climbed for two lengths of its clip.
    if (sound && sound->IsPlaying() && Time::RealNow() >= lastChangePlayTime + 2 * sound->clip->length) sound->Stop();
    if (SinceSet() >= onScreenTime) object.SetActive(false);
}
