#include "game/core/storage/DataChunk.h"

#include "platform/base/Debug.h"

#include <algorithm>

void DataChunk::Set(std::string_view key, DataType type, StoredValue value) {
    const auto known = std::ranges::find(memoryData, key, [](const DataValue& data) { return data.key.key; });
    DataValue& data = known == memoryData.end() ? memoryData.emplace_back() : *known;
    data = {{std::string(key), type}, std::move(value)};
}

std::string DataChunk::Dump() const {
    std::string dump;
    for (const auto& [key, value] : memoryData)
        dump += Text(ToText(key), keyValueSeperator, ToText(value), typedKeysSeperator);
    return dump;
}
