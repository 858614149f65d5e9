#pragma once

#include "game/core/storage/TypedKeyText.h"

/// Named values in memory, in the order in which they were first written.
class DataChunk {
public:
    void Set(std::string_view key, DataType type, StoredValue value);
    std::string Dump() const; // as PlayerPrefsWrapper::Merge() reads it

private:
    struct DataValue {
        KeyType key;
        StoredValue value;
    };
    std::vector<DataValue> memoryData;
};
