#include "game/core/storage/DataChunk.h"

#include "platform/base/Debug.h"

const DataChunk::DataValue* DataChunk::Find(std::string_view key) const {
    const auto found = std::ranges::find(memoryData, key, [](const DataValue& data) { return data.key.key; });
    return found == memoryData.end() ? nullptr : &*found;
}

void DataChunk::SetValue(std::string_view key, DataType valueType, StoredValue value) {
    if (type != SaveMemory) return;
    const KeyType typedKey{std::string(key), valueType};
    if (const DataValue* known = Find(key)) memoryData[known - memoryData.data()] = {typedKey, value};
    else memoryData.push_back({typedKey, value});
    dataChanged = true;
    const std::vector<ValueChangeCallBack> listeners = valueChangeListener; // a call may add others
    for (const ValueChangeCallBack& listener : listeners)
        if (listener.key == key) listener.call(listener.sender.Get(), value);
}

void DataChunk::SetText(std::string_view key, DataType valueType, std::string_view text) {
    const StoredValue value = *ReadStoredValue(valueType, text);
    const DataValue* known = Find(key);
    if (known && ToText(known->value) == text)
        memoryData[known - memoryData.data()] = {{std::string(key), valueType}, value};
    else SetValue(key, valueType, value);
}

void DataChunk::DeleteKey(std::string_view key) {
    std::erase_if(memoryData, [&](const DataValue& data) { return data.key.key == key; });
}

std::string DataChunk::Dump() const {
    std::string dump;
    for (const DataValue& data : memoryData)
        dump += Text(ToText(data.key), keyValueSeperator, ToText(data.value), typedKeysSeperator);
    return dump;
}

void DataChunk::Set(std::string_view dump) {
    const TypedItems read = ReadTypedItems(dump);
    for (const auto& [key, value] : read.items) {
        if (key.type < DataType::StringType || key.type > DataType::TextureType)
            Debug::LogError("Profile : Unknow key type ", key.key, " ", static_cast<int>(key.type));
        else SetText(key.key, key.type, value);
    }
    if (!read.error.empty()) Debug::LogError("Profile : ", read.error);
}

void DataChunk::AddValueChangeCallBack(std::string_view key, CallBack call, Object* sender) {
    valueChangeListener.push_back({std::string(key), std::move(call), sender});
}

void DataChunk::SetValueChangeCallBack(std::string_view key, CallBack call, Object* sender) {
    std::erase_if(valueChangeListener, [&](const ValueChangeCallBack& listener) { return listener.key == key; });
    AddValueChangeCallBack(key, std::move(call), sender);
}
