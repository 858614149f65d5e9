/*
 * Keeps the values of several players apart by putting the profile's name before each key, and
 * stores them through EncryptedPlayerPrefs. Beside the values each profile has a list of its typed
 * keys, because whole profiles can be dumped or deleted only by walking such a list. Writes for
 * the current player pass through Keep() and Write(), which store the value, extend the list and
 * then raise OnChanged. The lists, the current profile's name and the values held during a lock
 * are shared by all callers and are read or made when first needed.
 */
#include "game/core/storage/PlayerPreferences.h"

#include "game/core/ImageText.h"
#include "game/core/storage/CheckedPreferences.h"
#include "game/core/storage/DataChunk.h"
#include "platform/base/Debug.h"
#include "platform/base/Words.h"
#include "platform/device/Preferences.h"
#include "platform/scene/Object.h"

#include <map>

namespace {

using Checked = EncryptedPlayerPrefs;
using KeyList = std::vector<KeyType>; // in the order in which the keys were first written

/// The keys of each profile that was selected in this run; none while they haven't been read.
std::map<std::string, std::optional<KeyList>, std::less<>> allTypedKeyes = {
    {"Profile1", {}}, {"Profile2", {}}, {"Profile3", {}}, {"Common", {}}};

std::string currentProfile; // empty while it hasn't been read
// Set by ReadKeyList() for a damaged list and by Validate() for its result. Only Dump() and
// Validate() clear it.
std::string lastError;
std::optional<DataChunk> onLockedData; // none while nothing is locked

// "Profile1" has its list under "Profile1_AllKeys". The list is written directly through Checked
// and so never appears in itself.
std::string ListKey(std::string_view profile) { return Text(profile, "_AllKeys"); }

KeyList ReadKeyList(std::string_view profile) {
    const std::string text = Checked::GetString(ListKey(profile));
    KeyList keys;
    if (text.empty()) return keys;
    for (const std::string_view part : SplitText(text, typedKeysSeperator)) {
        // A damaged entry is reported and left out, and the rest of the list remains usable.
        // Dump() looks at lastError afterwards to tell that something was lost.
        if (const std::optional<KeyType> key = ReadKeyType(part)) keys.push_back(*key);
        else {
            Debug::LogError("key , type is incorrect ", part);
            lastError = "wrong data";
        }
    }
    return keys;
}

/// Null when the profile wasn't selected in this run.
KeyList* KeysOf(std::string_view profile) {
    const auto known = allTypedKeyes.find(profile);
    if (known == allTypedKeyes.end()) return nullptr;
    // Read once and then changed in memory. Whoever changes the list must call WriteKeyList(), or
    // the stored one falls behind.
    if (!known->second) known->second = ReadKeyList(profile);
    return &*known->second;
}

void WriteKeyList(std::string_view profile, const KeyList& keys) {
    std::string text;
    for (const KeyType& key : keys) text += Text(text.empty() ? "" : typedKeysSeperator, ToText(key));
    Checked::SetString(ListKey(profile), text);
}

void AddKey(std::string_view key, DataType type, std::string_view profile) {
    if (profile.empty()) return;
    if (key.empty()) return Debug::LogError("you trying to add empty key");
    // The list and the dumps are split at these texts, so a key that contained one would come
    // apart when read again.
    for (const std::string_view separator : {typedKeysSeperator, keyTypeSeperator, keyValueSeperator})
        if (key.find(separator) != key.npos) return Debug::LogError("key ", key, " is invalid it contains ", separator);
    KeyList* const keys = KeysOf(profile);
    // The profile must be one of the four at the top or have been selected. Otherwise its key
    // isn't listed, and neither Dump() nor DeleteAll(profile) reaches the value.
    if (!keys) return Debug::LogError("profile ", profile, " not selected");
    const auto entry = std::ranges::find(*keys, key, &KeyType::key);
    // The usual case, a known key with its old type, ends here, so the list isn't written again
    // with every value.
    if (entry != keys->end() && entry->type == type) return;
    if (entry == keys->end()) keys->push_back({std::string(key), type});
    else entry->type = type;
    WriteKeyList(profile, *keys);
}

// Reads with the getter that belongs to the listed type. The type is part of the fingerprint, so a
// value written as another type would come back as 0 or an empty text.
std::string ValueText(std::string_view profile, const KeyType& key) {
    const std::string stored = Text(profile, key.key);
    switch (key.type) {
    case DataType::StringType:
    case DataType::TextureType: return Checked::GetString(stored);
    case DataType::IntType: return ToText(Checked::GetInt(stored));
    case DataType::FloatType: return ToText(Checked::GetFloat(stored));
    case DataType::Unknow: break;
    }
    Debug::LogError("Unknow key type ", key.key, " ", static_cast<int>(key.type));
    return {};
}

// The kind held in `value` chooses the setter, while key.type goes into the list. The two must
// agree, or ValueText() will later read with the wrong getter.
void Write(std::string_view profile, const KeyType& key, const StoredValue& value) {
    const std::string stored = Text(profile, key.key);
    if (key.type < DataType::StringType || key.type > DataType::TextureType)
        Debug::LogError("Unknow key type ", key.key, " ", static_cast<int>(key.type));
    else if (const int* whole = std::get_if<int>(&value)) Checked::SetInt(stored, *whole);
    else if (const float* number = std::get_if<float>(&value)) Checked::SetFloat(stored, *number);
    else Checked::SetString(stored, std::get<std::string>(value));
    AddKey(key.key, key.type, profile);
    // Comes last, so that listeners already find the new value and its key. Writes to other
    // profiles are not announced.
    if (profile == currentProfile) PlayerPrefsWrapper::OnChanged.Raise(key.key);
}

/// For the current player, and while it is locked also for whoever he turns out to be.
void Keep(std::string_view key, DataType type, const StoredValue& value) {
    if (onLockedData) onLockedData->Set(key, type, value);
    Write(PlayerPrefsWrapper::GetCurrentProfile(), {std::string(key), type}, value);
}

void WriteItems(std::string_view profile, const TypedItems& read) {
    // SetValue() turns the text into the type of its key. An item whose text doesn't fit that type
    // is left out, and the others are still written.
    for (const auto& [key, value] : read.items) PlayerPrefsWrapper::SetValue(profile, key.key, key.type, value);
}

} // namespace

// ---- The current player ----

void PlayerPrefsWrapper::SetInt(std::string_view key, int value) { Keep(key, DataType::IntType, value); }
void PlayerPrefsWrapper::SetFloat(std::string_view key, float value) { Keep(key, DataType::FloatType, value); }
void PlayerPrefsWrapper::SetString(std::string_view key, std::string_view value) {
    Keep(key, DataType::StringType, std::string(value));
}
void PlayerPrefsWrapper::SetIcon(std::string_view key, const Image& picture) {
    Keep(key, DataType::TextureType, ImageToText(picture));
}

int PlayerPrefsWrapper::GetInt(std::string_view key, int otherwise) {
    return GetIntFromProfile(GetCurrentProfile(), key, otherwise);
}
float PlayerPrefsWrapper::GetFloat(std::string_view key, float otherwise) {
    return GetFloatFromProfile(GetCurrentProfile(), key, otherwise);
}
std::string PlayerPrefsWrapper::GetString(std::string_view key, std::string_view otherwise) {
    return GetStringFromProfile(GetCurrentProfile(), key, otherwise);
}
Image PlayerPrefsWrapper::GetIcon(std::string_view key, const Image& otherwise) {
    Image picture = otherwise;
    // Decodes into the copy, so the caller's default picture stays as it was. Without a stored
    // text the copy is returned unchanged.
    if (const std::string text = GetString(key); !text.empty()) ImageFromText(picture, text);
    return picture;
}
bool PlayerPrefsWrapper::HasKey(std::string_view key) { return HasKeyInProfile(GetCurrentProfile(), key); }
void PlayerPrefsWrapper::DeleteKey(std::string_view key) { DeleteKeyFromProfile(GetCurrentProfile(), key); }

void PlayerPrefsWrapper::Save() { Checked::Save(); }

void PlayerPrefsWrapper::ChangeNewest(std::initializer_list<std::string_view> keys, const std::function<void()>& work) {
    ChangeNewest(GetCurrentProfile(), keys, work);
}

void PlayerPrefsWrapper::ChangeNewest(std::string_view profile, std::initializer_list<std::string_view> keys,
                                      const std::function<void()>& work) {
    std::vector<std::string> stored;
    // Preferences know only the full names: "gold" of Profile1 is "Profile1gold", and its
    // fingerprint "Profile1gold_encryption_check".
    for (const std::string_view key : keys) stored.push_back(Text(profile, key)); // what guards them begins like them
    Preferences::ChangeNewest(stored, work);
}

// ---- Profiles ----

std::string PlayerPrefsWrapper::GetCurrentProfile() {
    if (currentProfile.empty()) {
        // The choice itself is stored in "Common", which is read by name, so this doesn't call
        // itself. Without a stored choice it is "Profile1".
        currentProfile = GetStringFromProfile("Common", "CurrentProfile", "Profile1");
        // Makes the profile known to KeysOf(). A list that was read already is left alone, as
        // try_emplace() changes no existing entry.
        allTypedKeyes.try_emplace(currentProfile);
    }
    return currentProfile;
}

void PlayerPrefsWrapper::SelectProfile(std::string_view profile) {
    SetStringToProfile("Common", "CurrentProfile", profile);
    allTypedKeyes.try_emplace(std::string(profile));
    currentProfile = profile;
    // The empty key stands for no single value, since any of them may differ now. The new profile
    // is set before this, so listeners read the new player's values.
    OnChanged.Raise("");
}

// While locked, a write goes to the current profile and is also remembered; unlocking repeats it
// for the profile that is current by then. If "gold" is set to 5 under Profile1 and Profile2 is
// selected before unlocking, both have 5.
void PlayerPrefsWrapper::Lock(bool lock) {
    // Takes the held values out first, so the lock is over before they are written. Locking again
    // starts from nothing, and unlocking without a lock writes nothing.
    const DataChunk written = std::exchange(onLockedData, std::nullopt).value_or(DataChunk());
    if (lock) return void(onLockedData.emplace());
    for (const auto& [key, value] : written.memoryData) Write(GetCurrentProfile(), key, value);
}

void PlayerPrefsWrapper::SetIntToProfile(std::string_view profile, std::string_view key, int value) {
    Write(profile, {std::string(key), DataType::IntType}, value);
}

void PlayerPrefsWrapper::SetFloatToProfile(std::string_view profile, std::string_view key, float value) {
    Write(profile, {std::string(key), DataType::FloatType}, value);
}

void PlayerPrefsWrapper::SetStringToProfile(std::string_view profile, std::string_view key, std::string_view value) {
    Write(profile, {std::string(key), DataType::StringType}, std::string(value));
}

void PlayerPrefsWrapper::SetIconToProfile(std::string_view profile, std::string_view key, const Image& picture) {
    Write(profile, {std::string(key), DataType::TextureType}, ImageToText(picture));
}

int PlayerPrefsWrapper::GetIntFromProfile(std::string_view profile, std::string_view key, int otherwise) {
    return Checked::GetInt(Text(profile, key), otherwise);
}

float PlayerPrefsWrapper::GetFloatFromProfile(std::string_view profile, std::string_view key, float otherwise) {
    return Checked::GetFloat(Text(profile, key), otherwise);
}

std::string PlayerPrefsWrapper::GetStringFromProfile(std::string_view profile, std::string_view key,
                                                     std::string_view otherwise) {
    return Checked::GetString(Text(profile, key), otherwise);
}

bool PlayerPrefsWrapper::HasKeyInProfile(std::string_view profile, std::string_view key) {
    return Checked::HasKey(Text(profile, key));
}

void PlayerPrefsWrapper::DeleteKeyFromProfile(std::string_view profile, std::string_view key) {
    Checked::DeleteKey(Text(profile, key));
    // The value is gone by now even if the profile isn't known; only its list is then left alone.
    KeyList* const keys = KeysOf(profile);
    if (!keys) return;
    std::erase_if(*keys, [&](const KeyType& entry) { return entry.key == key; });
    WriteKeyList(profile, *keys);
}

// Text that can't be read as this type changes nothing and gives false.
bool PlayerPrefsWrapper::SetValue(std::string_view profile, std::string_view key, DataType type,
                                  std::string_view text) {
    const std::optional<StoredValue> value = ReadStoredValue(type, text);
    if (value) Write(profile, {std::string(key), type}, *value);
    return value.has_value();
}

// ---- Whole profiles ----

std::string PlayerPrefsWrapper::Dump(std::string_view profile) {
    lastError.clear();
    Save();
    // Read from the preferences and not from the list in memory, so that a damaged entry shows up
    // in lastError. The dump is then empty, and LastError() tells this from a profile without
    // data.
    const KeyList keys = ReadKeyList(profile);
    if (!lastError.empty()) return {};
    if (keys.empty()) Debug::Log("profile ", profile, "is fresh : no data saved yet");
    std::string dump;
    for (const KeyType& key : keys)
        dump += Text(dump.empty() ? "" : typedKeysSeperator, ToText(key), keyValueSeperator, ValueText(profile, key));
    return dump;
}

bool PlayerPrefsWrapper::Validate(std::string_view data) {
    lastError = data.empty() ? "data is empty" : ReadTypedItems(data).error;
    return lastError.empty();
}

void PlayerPrefsWrapper::Set(std::string_view profile, std::string_view data) {
    if (data.empty()) return Debug::Log("no data to copy : may be it is fresh create");
    const TypedItems read = ReadTypedItems(data);
    // Tested before anything is deleted, because DeleteAll() can't be taken back.
    if (!read.error.empty()) return Debug::LogError(read.error); // the player keeps what he has
    // Also makes the profile known, without which the keys written next couldn't be listed.
    DeleteAll(profile);
    WriteItems(profile, read);
    Save();
}

void PlayerPrefsWrapper::Merge(std::string_view profile, std::string_view data) {
    if (data.empty()) return Debug::LogWarning("no data to merge ");
    const TypedItems read = ReadTypedItems(data);
    // Unlike Set(), this deletes nothing and writes the items that could be read even beside an
    // error. Keys that aren't in the data keep their values, and Save() is called only if there
    // was no error.
    WriteItems(profile, read);
    if (read.error.empty()) Save();
    else Debug::LogError(read.error);
}

void PlayerPrefsWrapper::DeleteAll(std::string_view profile) {
    // Adds a profile that is still unknown, so that KeysOf() below can't return null.
    std::optional<KeyList>& keys = allTypedKeyes.try_emplace(std::string(profile)).first->second;
    // Deletes through Checked and not DeleteKeyFromProfile(), which would take entries out of the
    // list during this walk and write it anew each time.
    for (const KeyType& key : *KeysOf(profile)) Checked::DeleteKey(Text(profile, key.key));
    Checked::SetString(ListKey(profile), "");
    // Forgets the list only after the walk. The next use reads the emptied one.
    keys.reset();
    // The choice of player was stored in "Common" and has just been deleted, so the remembered
    // name must go too.
    if (profile == "Common") currentProfile.clear();
    Checked::Save();
}

void PlayerPrefsWrapper::DeleteAll() {
    // The profiles stay known and only their lists are forgotten. A list left in memory would
    // bring the deleted keys back with the next write.
    for (auto& [profile, keys] : allTypedKeyes) keys.reset();
    currentProfile.clear();
    Checked::DeleteAll();
}

const std::string& PlayerPrefsWrapper::LastError() { return lastError; }

// ---- Components ----

void DisableWhenPrefs::Describe(Description<DisableWhenPrefs>& component) {
    component.Fields<&DisableWhenPrefs::key, &DisableWhenPrefs::disableAt>();
}

void DisableWhenPrefs::OnEnable() {
    // Looks once at each enabling, in the current profile, and doesn't follow later changes. The
    // value must have been written as text: one from SetInt() fails the check for text and reads
    // as the empty default.
    if (PlayerPrefsWrapper::GetString(key) == disableAt) object.SetActive(false);
}

static const Register<DisableWhenPrefs> registerDisableWhenPrefs;
static const Register<LockWhileOpen> registerLockWhileOpen;
