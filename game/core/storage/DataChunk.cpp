/*
 * Replaces the type and value of a known key in place, so the order of first writing is kept.
 */
#include "game/core/storage/DataChunk.h"

#include <algorithm>

void DataChunk::Set(std::string_view key, DataType type, StoredValue value) {
    const auto known = std::ranges::find(memoryData, key, [](const DataValue& data) { return data.key.key; });
    DataValue& data = known == memoryData.end() ? memoryData.emplace_back() : *known;
    data = {{std::string(key), type}, std::move(value)};
}
