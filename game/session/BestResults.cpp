#include "game/session/BestResults.h"

#include "game/core/data/Difficulties.h"
#include "game/core/storage/PlayerProgress.h"
#include "game/session/GameChoice.h"
#include "game/world/level/TrackList.h"
#include "game/world/paths/DriftPath.h"
#include "platform/base/Debug.h"
#include "platform/scene/Scene.h"

#include <cmath>

static std::string KeyOf(const std::string& track, const std::string& mode, const std::string& difficulty) {
    return Text(track, "_", mode, " ", difficulty);
}

static std::string KeyOf(const GameChoice& choice) {
    return KeyOf(Scene::Name(), choice.gameMode, choice.gameDifficulty);
}

static int Stored(const std::string& key) { return int(std::lround(PlayerProgress::GetScoreForLevel(key))); }

int BestResults::Of(const GameChoice& choice) { return Stored(KeyOf(choice)); }

void BestResults::Keep(const GameChoice& choice, int result) {
    if (result > Of(choice)) PlayerProgress::SetScoreForLevel(KeyOf(choice), float(result));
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
