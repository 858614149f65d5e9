#pragma once

#include "platform/base/Files.h"
#include "tests/support/TemporaryFolder.h"

/// An empty data folder for one test.
struct TestFolder : TemporaryFolder {
    TestFolder() { Files::SetFolder(path); }
};
