#include "game/session/hud/ConeSpreeManager.h"

#include "game/core/Playing.h"
#include "game/core/text/Translations.h"
#include "platform/audio/AudioSource.h"
#include "platform/ui/UITween.h"

static const Register<ConeSpreeManager> registerConeSpreeManager;

void ConeSpreeManager::Describe(Description<ConeSpreeManager>& spree) {
    spree.Fields<&ConeSpreeManager::coneSpreeLabel>();
    spree.Messages<&ConeSpreeManager::Hide>();
}

/// Each cone in a row sounds higher than the one before.
void ConeSpreeManager::Ring(int count) {
    constexpr int steps[] = {0, 2, 4, 7, 9, 12, 14, 16, 19}; // semitones of a scale in which all sound well together
    AudioSource& bell = *object.Get<AudioSource>();
    bell.pitch = std::exp2(float(steps[std::clamp(count, 1, int(std::size(steps))) - 1]) / 12);
    bell.Play();
}

void ConeSpreeManager::ProcessSpree(int count) {
    if (Playing::Now().isJumping || !object.IsActive()) return; // others play on in a pause, which hides it
    Ring(count);
    constexpr const char* Cheers[] = {"First blood", "Double Kill!!!", "Kill!ng SPREE!!!"};
    if (count < 1 || count > 3 || (count == 1 && std::exchange(firstBlood, true)) || !coneSpreeLabel) return;
    coneSpreeLabel->text = Translations::Get(Cheers[count - 1]);
    coneSpreeLabel->SetEnabled(true);
    object.SetLocalScale(Vector3::One * (1.5f + 0.5f * float(count)));
    UITween::Begin<UITweenScale>(object, Vector3::One, 0.35f).ease = Ease::BackOut;
    SendLater("Hide", 3);
}

void ConeSpreeManager::Hide() {
    if (coneSpreeLabel) coneSpreeLabel->SetEnabled(false);
}
