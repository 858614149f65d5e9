#include "game/session/abilities/Ability.h"

#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "game/session/hud/ProgressButton.h"

void Ability::Describe(Description<Ability>& ability) { ability.Fields<&Ability::button>(); }

void Ability::OnFrame() {
    if (!button) return;
    const bool isThere = Playing::Now().playerCar && IsThere();
    const bool isNew = isThere && !button->object.IsActiveItself(); // not the same car once more
    button->object.SetActive(isThere);
    if (isNew) Begin();
    if (isThere) ShowOn(*button);
}

int Ability::PlayersCar() {
    const Playing& game = Playing::Now();
    return game.rigidPlayer ? game.rigidPlayer->sessionId : 0;
}

void Ability::Do(std::shared_ptr<GameAction> action) { GameSession::instance->Do(std::move(action)); }
