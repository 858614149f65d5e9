#pragma once

#include "game/core/storage/TypedKeyText.h"

/// Named values in memory, in the order in which they were first written.
struct DataChunk {
    struct DataValue {
        KeyType key;
        StoredValue value;
    };
    std::vector<DataValue> memoryData;

    void Set(std::string_view key, DataType type, StoredValue value);
};
