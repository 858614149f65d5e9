#pragma once

#include "game/backend/gamedata/GameData.h"
#include "platform/base/Files.h"
#include "tests/support/TemporaryFolder.h"

#include <utility>

/// An empty data folder for one test.
struct TestFolder : TemporaryFolder {
    TestFolder() { Files::SetFolder(path); }
    ~TestFolder() {
        GameData::DestroyAll(); // a thread may still be writing the player's records
        if (!before.empty()) Files::SetFolder(current = before);
    }

private:
    static inline std::filesystem::path current;
    const std::filesystem::path before = std::exchange(current, path);
};
