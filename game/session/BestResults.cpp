#include "game/session/BestResults.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/data/Difficulties.h"
#include "game/core/storage/PlayerProgress.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/GameSession.h"
#include "game/world/level/TrackList.h"
#include "game/world/paths/PathDrift.h"
#include "game/world/race/RacingSystem.h"
#include "platform/base/Debug.h"
#include "platform/scene/Scene.h"

#include <cmath>

static std::string KeyOf(const std::string& track, const std::string& mode, const std::string& difficulty) {
    return Text(track, "_", mode, " ", difficulty);
}

static std::string KeyOf(const GameSession& game) {
    if (game.gameMode == GameSession::MultiplayerMode) return KeyOf(Scene::Name(), "Match", "");
    return KeyOf(Scene::Name(), game.choice.gameMode, game.choice.gameDifficulty);
}

static int Stored(const std::string& key) { return int(std::lround(PlayerProgress::GetScoreForLevel(key))); }

int BestResults::In(const GameSession& game) {
    if (const RacingSystem* const race = RacingSystem::Current()) return race->FinalScore();
    if (const PathDrift* const path = PathDrift::Current()) return path->Points();
    for (const Match::Standing& driver : Match::GetStandings())
        if (driver.isMe) return driver.cones;
    return game.rigidPlayer ? game.rigidPlayer->coneCollected : 0;
}

int BestResults::Of(const GameSession& game) {
    const PathDrift* const path = PathDrift::Current();
    return path ? PathProgress::Best(path->Path()) : Stored(KeyOf(game));
}

void BestResults::Keep(const GameSession& game) {
    if (PathDrift::Current()) return; // which keeps them for who drives freely, too
    if (In(game) > Of(game)) PlayerProgress::SetScoreForLevel(KeyOf(game), float(In(game)));
}

std::vector<BestResults::Result> BestResults::All() {
    std::vector<Result> results;
    for (const ModeData& mode : ModeListData::All()) {
        if (mode.logicType == "path")
            for (const DriftPath& path : DriftPaths::All())
                results.push_back({&mode, TrackListData::GetDataOf(path.track), path.name, PathProgress::Best(path)});
        else
            for (const TrackData& track : TrackListData::All())
                for (const DifficultyData& level : DifficultyListData::All())
                    results.push_back({&mode, &track, level.name, Stored(KeyOf(track.name, mode.name, level.name))});
    }
    std::erase_if(results, [](const Result& result) { return result.score <= 0; });
    std::ranges::stable_sort(results, std::greater(), &Result::score);
    return results;
}
