#include "game/session/BestResults.h"

#include "game/core/storage/PlayerProgress.h"
#include "game/session/GameChoice.h"
#include "platform/base/Debug.h"
#include "platform/scene/Scene.h"

#include <cmath>

static std::string KeyOf(const GameChoice& choice) {
    return Text(Scene::Name(), "_", choice.gameMode, " ", choice.gameDifficulty);
}

int BestResults::Of(const GameChoice& choice) {
    return int(std::lround(PlayerProgress::GetScoreForLevel(KeyOf(choice))));
}

void BestResults::Keep(const GameChoice& choice, int result) {
    if (result > Of(choice)) PlayerProgress::SetScoreForLevel(KeyOf(choice), float(result));
}
