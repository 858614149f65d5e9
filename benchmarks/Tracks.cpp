#include "benchmarks/Tracks.h"

#include "game/core/storage/PlayerPreferences.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Content.h"
#include "platform/base/Random.h"
#include "platform/device/Network.h"
#include "platform/scene/Scene.h"
#include "platform/scene/Time.h"
#include "tests/support/Folders.h"

double OnAllTracks(void (*measure)(const std::string& track)) {
    return BestMilliseconds(1, [measure] {
        Content::Open(CONTENT);
        const std::vector<TrackData> tracks = TrackListData::All(); // each new game reads the list again
        for (const TrackData& track : tracks)
            if (Benchmark::IsWanted(track.name)) measure(track.name);
    });
}

static GameSettings OpenContent() {
    Content::Open(CONTENT);
    return {};
}

GameOnTrack::GameOnTrack(const std::string& track, const Choice& choice) : loop(OpenContent()) {
    Network::setting = Network::Setting::Off;
    GameManager::Instance();
    GameManager::SetGameLogicType(choice.logic);
    GameManager::choice.gameDifficulty = choice.difficulty;
    GameManager::choice.gameMode = choice.mode;
    Random::Seed(choice.seed);
    for (const char* key : {"TutorialEasy", "TutorialMedium", "TutorialHard", "TutorialWars", "TutorialRace"})
        PlayerPrefsWrapper::SetInt(key, 1);
    PlayerPrefsWrapper::SetString("car_body_model", "StreetComet");
    Scene::Load(track);
    Run(0.1f);
}

GameSession& GameOnTrack::Session() const { return *GameSession::instance; }

void GameOnTrack::Run(float seconds) {
    for (int steps = int(std::lround(seconds / Time::PhysicsStep)); steps > 0; --steps)
        loop.RunFrame(Time::PhysicsStep);
}

void GameOnTrack::Finish() {
    constexpr int longest = 400; // seconds
    for (int step = 0; step < longest * 50 && !Session().isGameOver; ++step) loop.RunFrame(Time::PhysicsStep);
}
