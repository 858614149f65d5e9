/*
 * Stores a number or text in the preferences with an MD5 fingerprint of its type, its text and
 * secret texts, and returns it only while the fingerprint fits. A setter writes the value, the
 * fingerprint and the number of the secret text it used; a getter checks the value against both
 * and falls back on the caller's default. Writing and reading share `latest`, which spares
 * repeated hashing and checking, and which has to be cleared along with the preferences.
 */
#include "game/core/storage/CheckedPreferences.h"

#include "game/core/FloatText.h"
#include "platform/base/Hash.h"
#include "platform/base/Random.h"
#include "platform/base/Table.h"
#include "platform/device/Preferences.h"

#include <unordered_map>

namespace {

/// Values can be read only with the same texts that they were written with.
struct IntegrityKeys {
    std::string privateKey;
    std::vector<std::string> keys{""}; // each write picks one

    static void Describe(Description<IntegrityKeys>& integrity) {
        integrity.Fields<&IntegrityKeys::privateKey, &IntegrityKeys::keys>();
    }
};

const RegisterTable<IntegrityKeys> registerIntegrityKeys("integrityKeys");

const IntegrityKeys& Integrity() { return Table<IntegrityKeys>("integrityKeys"); }

// For the key "gold" these are "gold_encryption_check" and "gold_used_key", stored beside the
// value itself.
std::string CheckKey(std::string_view key) { return Text(key, "_encryption_check"); }
std::string NumberKey(std::string_view key) { return Text(key, "_used_key"); }

struct Fingerprint {
    std::string record, digest;
    std::string checkedType;    // as which it was read last,
    std::uint64_t revision = 0; // when,
    bool isRight = false;       // and whether it may be
};
std::unordered_map<std::string, Fingerprint> latest; // by key, because the same values are read again and again

// Hashes only when the record differs from the last one for this key. `number` isn't checked here,
// so callers must keep it within the keys.
const std::string& Digest(std::string_view key, std::string_view type, int number, std::string_view value) {
    const IntegrityKeys& integrity = Integrity();
    const std::string record = Text(type, "_", integrity.privateKey, "_", integrity.keys[number], "_", value);
    Fingerprint& known = latest[std::string(key)];
    if (known.record != record) known.record = record, known.digest = Md5(record);
    return known.digest;
}

void SaveEncryption(std::string_view key, std::string_view type, std::string_view value) {
    const int last = static_cast<int>(Integrity().keys.size()) - 1;
    // Cutting off the fraction keeps the number between 0 and last: with three keys and a draw of
    // 0.7, 0.7 * 2 is 1.4, which picks key 1.
    const int number = static_cast<int>(Random::Between(0, 1) * static_cast<float>(last));
    Preferences::Set(CheckKey(key), Digest(key, type, number, value));
    Preferences::Set(NumberKey(key), number);
}

bool IsRight(std::string_view key, std::string_view type, std::string_view value) {
    const std::string stored = Preferences::Get(CheckKey(key), "");
    const int number = Preferences::Get(NumberKey(key), 0);
    // A value without a fingerprint counts as wrong, which is how a key that was never written
    // comes to give the default. The number is read from the preferences too, so its range is
    // tested before it picks a key.
    if (stored.empty() || number < 0 || number >= static_cast<int>(Integrity().keys.size())) return false;
    return stored == Digest(key, type, number, value);
}

bool CheckEncryption(std::string_view key, std::string_view type, std::string_view value) {
    // IsRight() may reach the same map through Digest(). References into an unordered_map outlast
    // insertions, so this one stays valid.
    Fingerprint& known = latest[std::string(key)];
    // The value isn't compared, so this relies on the revision changing whenever a value does. A
    // new entry has no type yet and is therefore checked.
    if (known.revision != Preferences::Revision() || known.checkedType != type) {
        known.isRight = IsRight(key, type, value);
        known.checkedType = type;
        known.revision = Preferences::Revision();
    }
    return known.isRight;
}

// Writing and reading must cut alike, or the fingerprint won't fit: 1.2345 counts as 1234 both
// times.
std::string Thousandths(float value) { return FloatText(std::floor(value * 1000)); }

} // namespace

void EncryptedPlayerPrefs::SetInt(std::string_view key, int value) {
    Preferences::Set(key, value);
    SaveEncryption(key, "int", Text(value));
}

void EncryptedPlayerPrefs::SetFloat(std::string_view key, float value) {
    Preferences::Set(key, value);
    SaveEncryption(key, "float", Thousandths(value));
}

void EncryptedPlayerPrefs::SetString(std::string_view key, std::string_view value) {
    Preferences::Set(key, value);
    SaveEncryption(key, "string", value);
}

int EncryptedPlayerPrefs::GetInt(std::string_view key, int otherwise) {
    const int value = Preferences::Get(key, 0);
    return CheckEncryption(key, "int", Text(value)) ? value : otherwise;
}

float EncryptedPlayerPrefs::GetFloat(std::string_view key, float otherwise) {
    const float value = Preferences::Get(key, 0.0f);
    return CheckEncryption(key, "float", Thousandths(value)) ? value : otherwise;
}

std::string EncryptedPlayerPrefs::GetString(std::string_view key, std::string_view otherwise) {
    std::string value = Preferences::Get(key, "");
    return CheckEncryption(key, "string", value) ? value : std::string(otherwise);
}

bool EncryptedPlayerPrefs::HasKey(std::string_view key) { return Preferences::Has(key); }

void EncryptedPlayerPrefs::DeleteKey(std::string_view key) {
    // The value goes together with its two companions and the remembered check.
    Preferences::Remove(key);
    Preferences::Remove(CheckKey(key));
    Preferences::Remove(NumberKey(key));
    latest.erase(std::string(key));
}

void EncryptedPlayerPrefs::DeleteAll() {
    Preferences::RemoveAll();
    latest.clear();
}

void EncryptedPlayerPrefs::Save() { Preferences::Save(); }
