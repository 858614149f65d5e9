#include "benchmarks/Tracks.h"

#include "game/core/storage/PlayerPreferences.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Content.h"
#include "platform/base/Random.h"
#include "platform/device/Network.h"
#include "platform/physics/SolidModel.h"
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

void MakePictureSolid(bool withLeaves) {
    const Model& model = *Object::FindFirst<SolidModel>()->model;
    Mesh drawn;
    for (int i = 0; i < static_cast<int>(model.nodes.size()); ++i)
        for (const Model::Part& part : model.nodes[i].parts)
            if (!model.nodes[i].isSolid && (withLeaves || part.material->kind != Material::Kind::Cutout))
                drawn.Append(*part.mesh, model.RestPose(i), model.RestScale(i));
    const std::vector<std::uint32_t> fronts = drawn.indices;
    drawn.indices.insert(drawn.indices.end(), fronts.rbegin(), fronts.rend());
    Object& object = Object::Create("Picture");
    object.layer = Layer::Named(pictureLayer);
    auto& collider = object.Add<MeshCollider>();
    collider.isTrigger = true; // so that the drivers don't see it
    collider.mesh = std::make_shared<CollisionMesh>(std::move(drawn.positions), std::move(drawn.indices));
    collider.Refresh();
}

GameOnTrack::GameOnTrack(const std::string& track, const Choice& choice)
    : loop((Content::Open(CONTENT), GameSettings())) {
    Network::setting = Network::Setting::Off;
    GameManager::Instance();
    GameManager::SetGameLogicType(choice.logic);
    GameManager::choice.gameDifficulty = choice.difficulty;
    GameManager::choice.gameMode = choice.mode;
    Random::Seed(choice.seed);
    for (const char* key : {"TutorialEasy", "TutorialMedium", "TutorialHard", "TutorialWars", "TutorialRace"})
        PlayerPrefsWrapper::SetInt(key, 1);
    PlayerPrefsWrapper::SetString("car_body_model", choice.car);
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
