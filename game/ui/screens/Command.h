#pragma once

#include "platform/scene/Object.h"

#include <memory>
#include <string>
#include <vector>

struct CommandsPool;

/// A step that the player can take back, also when another scene has been loaded since. See Manager::DoPopLastCommand.
class Command {
public:
    virtual ~Command() = default;

    virtual void UnDo() = 0;
};

/// Opens screens of one set of menus, in place of those that were open there. Screens that they depend on stay.
class CreatePrefabCommand final : public Command {
public:
    /// Returns the last of the new objects. `dependsOn` is the first template of another step.
    static Object* Do(std::vector<std::string> create, const std::string& poolName = "MainMenuView",
                      const std::string& dependsOn = {});

    void UnDo() override; // opens again what had to give way
    void Stop();          // closes the screens

private:
    friend struct CommandsPool;
    using Steps = std::vector<std::shared_ptr<CreatePrefabCommand>>;

    void Open();

    std::vector<std::string> create;
    std::string poolName;
    std::vector<Ref<Object>> created;
    Steps before; // that were open in its pool
    bool isUndone = false;
};

/// Drives a level together with others. Taken back, it leads to the garage.
class LoadMultiplayerLevelCommand final : public Command {
public:
    const std::string level;

    explicit LoadMultiplayerLevelCommand(std::string level) : level(std::move(level)) {}

    static void Load(const std::string& level); // and tells the others that this player is ready
    void UnDo() override;
};

/// The same for the level of a room, which knows its players.
struct LoadRoomLevelCommand {
    static void Load(const std::string& level);
};

/// One set of menus.
struct CommandsPool {
    std::string name;
    CreatePrefabCommand::Steps commands; // those that are open; each but the first depends on the one before

    void Clear(); // closes them

    static void Describe(Description<CommandsPool>& pool);
};
