#pragma once

#include "game/core/storage/TypedKeyText.h"
#include "platform/scene/Component.h"

/// The first value of something that the game remembers.
struct ConfigValue {
    enum class ChangeType { IfNotFound, AlwayesOverride };

    std::string key;
    std::string value; // of a picture: its name in the content
    DataType type = DataType::StringType;
    ChangeType change = ChangeType::IfNotFound;

    static void Describe(Description<ConfigValue>& entry);
};

/// The table "configFile": first values of what all players share, of each player, and of this machine.
struct Config {
    std::vector<ConfigValue> commonList, configList, playerPrefList;

    static void Describe(Description<Config>& config);
};

/// Writes them down when it is created, so that they need no code.
class ConfigManager final : public Component {
public:
    static void DoConfig(std::string_view profile); // "Common", a player's, or "" for the machine
    static void DoConfig(std::string_view profile, const std::vector<ConfigValue>& list);

    static void Describe(Description<ConfigManager>&) {}
    void OnCreate() override;
};
