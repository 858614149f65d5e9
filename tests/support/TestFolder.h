#pragma once

#include "platform/base/Files.h"

#include <cstdlib>

/// An empty data folder for one test.
struct TestFolder {
    TestFolder() {
        char name[] = "/tmp/tolvane-test-XXXXXX";
        path = mkdtemp(name);
        Files::SetFolder(path);
    }
    ~TestFolder() { std::filesystem::remove_all(path); }

    std::filesystem::path path;
};
