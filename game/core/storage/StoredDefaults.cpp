/*
 * Fills the preferences with first values from the table "configFile" as soon as a ConfigManager
 * is created. Each profile name picks one of the table's three lists, and each entry of that list
 * is then either left alone, because its key has a value already, or written as text or picture.
 */
#include "game/core/storage/StoredDefaults.h"

#include "game/core/storage/PlayerPreferences.h"
#include "platform/base/Content.h"
#include "platform/base/Table.h"
#include "platform/render/Image.h"

static const Register<ConfigManager> registerManager;
static const RegisterTable<Config> registerConfig("configFile");

void ConfigValue::Describe(Description<ConfigValue>& entry) {
    entry.Fields<&ConfigValue::key, &ConfigValue::value, &ConfigValue::type, &ConfigValue::change>();
}

void Config::Describe(Description<Config>& config) {
    config.Fields<&Config::commonList, &Config::configList, &Config::playerPrefList>();
}

void ConfigManager::OnCreate() {
    DoConfig("Common");
    // Only the player who is current at this moment gets his first values here.
    DoConfig(PlayerPrefsWrapper::GetCurrentProfile());
    DoConfig("");
}

void ConfigManager::DoConfig(std::string_view profile) {
    const Config& config = Table<Config>("configFile");
    // Every name other than "" and "Common" counts as a player's.
    DoConfig(profile, profile.empty()       ? config.playerPrefList
                      : profile == "Common" ? config.commonList
                                            : config.configList);
}

/// What makes no sense, such as a number without digits, is left out.
static void Write(std::string_view profile, const ConfigValue& entry) {
    using Kind = Content::Kind;
    // A picture that the content doesn't have is passed over, so the key stays as it was.
    if (entry.type != DataType::TextureType) PlayerPrefsWrapper::SetValue(profile, entry.key, entry.type, entry.value);
    else if (Content::Has(Kind::Picture, entry.value))
        PlayerPrefsWrapper::SetIconToProfile(profile, entry.key,
                                             Image::Load(Content::Find(Kind::Picture, entry.value)));
}

void ConfigManager::DoConfig(std::string_view profile, const std::vector<ConfigValue>& list) {
    for (const ConfigValue& entry : list) {
        // An entry with AlwayesOverride is written at each creation, so what the player changed
        // there lasts only until the next one.
        const bool isKept = entry.change == ConfigValue::ChangeType::IfNotFound;
        if (!isKept || !PlayerPrefsWrapper::HasKeyInProfile(profile, entry.key)) Write(profile, entry);
    }
}
