#include "game/session/hud/ConeSpreeManager.h"

#include "game/core/text/Translations.h"
#include "game/session/GameSession.h"

static const Register<ConeSpreeManager> registerConeSpreeManager;

void ConeSpreeManager::Describe(Description<ConeSpreeManager>& spree) {
    spree.Fields<&ConeSpreeManager::coneSpreeLabel>();
    spree.Messages<&ConeSpreeManager::Hide>();
}

void ConeSpreeManager::ProcessSpree(int count) {
    constexpr const char* Cheers[] = {"First blood", "Double Kill!!!", "Kill!ng SPREE!!!"};
    if (count < 1 || count > 3 || (count == 1 && std::exchange(firstBlood, true)) || !coneSpreeLabel) return;
    if (GameSession::instance && GameSession::instance->isJumping) return;
    coneSpreeLabel->text = Translations::Get(Cheers[count - 1]);
    coneSpreeLabel->SetEnabled(true);
    SendLater("Hide", 3);
}

void ConeSpreeManager::Hide() {
    if (coneSpreeLabel) coneSpreeLabel->SetEnabled(false);
}
