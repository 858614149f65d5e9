#include "game/session/abilities/Ability.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "game/session/hud/ProgressButton.h"

void Ability::Describe(Description<Ability>& ability) { ability.Fields<&Ability::button>(); }

void Ability::OnStart() { Playing::begins.Listen(*this, &Ability::Forget); }

void Ability::OnFrame() {
    if (!button) return;
    const bool isThere = Playing::Now().playerCar && IsThere();
    button->object.SetActive(isThere);
    if (!std::exchange(wasThere, isThere) && isThere) Begin();
    if (isThere) ShowOn(*button);
}

int Ability::PlayersCar() {
    const Playing& game = Playing::Now();
    return game.rigidPlayer ? game.rigidPlayer->sessionId : 0;
}

void Ability::Do(std::shared_ptr<GameAction> action) { GameSession::instance->Do(std::move(action)); }
