#pragma once

#include "game/core/storage/TypedKeyText.h"
#include "platform/scene/Object.h"

/// Named values in memory that can be written out as one text and tell who listens when they change.
class DataChunk {
public:
    enum SaveType { SaveLocally = 1, SaveMemory = 2 };

    explicit DataChunk(std::string name, SaveType type = SaveLocally) : dataName(std::move(name)), type(type) {}

    // Only a chunk in memory keeps anything.
    void SetInt(std::string_view key, int value) { SetValue(key, DataType::IntType, value); }
    void SetFloat(std::string_view key, float value) { SetValue(key, DataType::FloatType, value); }
    void SetString(std::string_view key, std::string_view value) { SetText(key, DataType::StringType, value); }
    void SetIcon(std::string_view key, std::string_view imageText) { SetText(key, DataType::TextureType, imageText); }

    // A value of another kind reads as `otherwise`.
    int GetInt(std::string_view key, int otherwise = 0) const { return Get(key, otherwise); }
    float GetFloat(std::string_view key, float otherwise = 0) const { return Get(key, otherwise); }
    std::string GetString(std::string_view key, std::string otherwise = "") const {
        return Get(key, std::move(otherwise));
    }
    std::string GetIconAsString(std::string_view key) const { return GetString(key); }

    bool HasKey(std::string_view key) const { return Find(key); }
    void DeleteKey(std::string_view key);
    void DeleteAll() { memoryData.clear(); } // listeners stay

    std::string Dump() const; // "a.type.2=value=3-key-"
    void Set(std::string_view dump);

    /// Numbers call at every write, texts only when they change.
    using CallBack = std::function<void(Object* sender, const StoredValue& value)>;
    void AddValueChangeCallBack(std::string_view key, CallBack call, Object* sender = nullptr);
    void SetValueChangeCallBack(std::string_view key, CallBack call,
                                Object* sender = nullptr); // in place of all others

    const std::string dataName;
    const SaveType type;
    bool dataChanged = false; // ever

private:
    struct DataValue {
        KeyType key;
        StoredValue value;
    };
    struct ValueChangeCallBack {
        std::string key;
        CallBack call;
        Ref<Object> sender;
    };

    const DataValue* Find(std::string_view key) const;
    void SetValue(std::string_view key, DataType valueType, StoredValue value);
    void SetText(std::string_view key, DataType valueType, std::string_view text);

    template <class T>
    T Get(std::string_view key, T otherwise) const {
        const DataValue* found = Find(key);
        const T* value = found ? std::get_if<T>(&found->value) : nullptr;
        return value ? *value : otherwise;
    }

    std::vector<DataValue> memoryData; // in the order in which the keys were first written
    std::vector<ValueChangeCallBack> valueChangeListener;
};
