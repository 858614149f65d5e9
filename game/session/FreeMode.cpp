#include "game/session/FreeMode.h"

#include "game/session/GameSession.h"

static const Register<InitializeFreeMode> registerInitializeFreeMode;

void InitializeFreeMode::OnCreate() {
    instance = this;
    SetEnabled(false);
}

void InitializeFreeMode::OnFrame() {
    constexpr float recordTyreHealthInterval = 1; // seconds
    GameSession* const session = GameSession::instance.Get();
    if (!session) return;
    if (session->gameStarted) session->totalTime += Time::Delta();
    recordTyreHealthElapsed += Time::Delta();
    if (recordTyreHealthElapsed < recordTyreHealthInterval) return;
    recordTyreHealthElapsed = 0;
    session->recordTyreHealth();
}
