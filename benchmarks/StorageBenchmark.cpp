#include "benchmarks/Benchmark.h"
#include "game/backend/gamedata/GameData.h"
#include "game/core/storage/PlayerPreferences.h"
#include "platform/scene/GameLoop.h"
#include "tests/support/TestFolder.h"

static const Benchmark reading("1,000 values of the player read", [] {
    const TestFolder folder;
    PlayerPrefsWrapper::SetInt("xp", 120);
    return BestMilliseconds(200, [] {
        for (int i = 0; i < 1'000; ++i) PlayerPrefsWrapper::GetInt("xp");
    });
});

static const Benchmark saving("2,000 values of the player changed and saved", [] {
    const TestFolder folder;
    int value = 0;
    return BestMilliseconds(20, [&value] {
        ++value;
        for (int i = 0; i < 2'000; ++i) PlayerPrefsWrapper::SetInt("key" + std::to_string(i), value);
        PlayerPrefsWrapper::Save();
    });
});

static const Benchmark playing("1,000 things that the player does, saved beside the game", [] {
    const TestFolder folder;
    const GameLoop loop{GameSettings()};
    GameData::SessionStarted("LandCruiser", GameData::Mode::Free, GameData::Difficulty::None, false);
    return BestMilliseconds(20, [] {
        for (int i = 0; i < 1'000; ++i) GameData::Donut();
    });
});
