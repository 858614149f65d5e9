/*
 * Opens menu screens and shared levels as steps that can be undone. Do cuts a pool back to the
 * step that the new one depends on and remembers how the pool was; UnDo restores that. Steps are
 * held by shared pointers, so one that was closed lives on in a later step's memory and can be
 * opened again.
 */
#include "game/ui/screens/Command.h"

#include "game/core/storage/Stored.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Manager.h"

// ---- Menus ----

void CommandsPool::Describe(Description<CommandsPool>& pool) { pool.Fields<&CommandsPool::name>(); }

void CommandsPool::Clear() {
    // The list is emptied first, so that nothing set off by the closing finds it half closed.
    for (const auto& command : std::exchange(commands, {})) command->Stop();
}

Object* CreatePrefabCommand::Do(std::vector<std::string> create, const std::string& poolName,
                                const std::string& dependsOn) {
    const auto command = std::make_shared<CreatePrefabCommand>();
    command->create = std::move(create);
    command->poolName = poolName;
    Manager& manager = Manager::Get();
    manager.AddCommandToStack(command);
    if (CommandsPool* const pool = manager.GetPool(poolName)) {
        Steps& open = pool->commands;
        command->before = open;
        // With A, B and C open, a D that depends on A closes C, then B, and leaves A and D.
        // `before` was copied first and still holds A, B and C. If no step matches, all of them
        // close. `create` must not be empty, as its first entry identifies the step.
        while (!open.empty() && open.back()->create.front() != dependsOn) {
            open.back()->Stop();
            open.pop_back();
        }
        open.push_back(command);
    } else {
        Debug::LogError(" Pool ", poolName, " is not found in manager");
    }
    // Without a pool the screens open all the same, but replace nothing.
    command->Open();
    return command->created.empty() ? nullptr : command->created.back().Get();
}

void CreatePrefabCommand::Open() {
    isUndone = false;
    for (const std::string& path : create)
        if (Object* const screen = GuiManager::createGui(path)) created.emplace_back(screen);
}

void CreatePrefabCommand::Stop() {
    for (const Ref<Object>& screen : std::exchange(created, {}))
        if (screen) screen->DestroyNow();
}

void CreatePrefabCommand::UnDo() {
    // A second call does nothing until Open has run again.
    if (std::exchange(isUndone, true)) return;
    Stop();
    CommandsPool* const pool = Manager::Get().GetPool(poolName);
    if (!pool) return;
    pool->commands = before;
    for (const auto& command : before)
        if (command->created.empty()) command->Open();
    if (!before.empty()) Manager::Get().AddCommandToStack(before.back()); // it can be taken back in its turn
}

// ---- Levels with others ----

static void StartMatch(const std::string& level) {
    Manager::Get().AddCommandToStack(std::make_shared<LoadMultiplayerLevelCommand>(level));
    if (NetworkLobby::Instance) NetworkLobby::Instance->NextState("DoStartGame");
}

void LoadMultiplayerLevelCommand::Load(const std::string& level) {
    StartMatch(level);
    if (NetworkLobby::Instance) NetworkLobby::Instance->SetPlayerInfo(playerName, "ready");
}

void LoadRoomLevelCommand::Load(const std::string& level) { StartMatch(level); }

// Unlike a menu step it restores no earlier state, but loads the garage and leaves the lobby.
void LoadMultiplayerLevelCommand::UnDo() {
    const std::string garage = NetworkChecker::sceneToLoad();
    Manager::Get().RemoveAllCommandsAfterScene(garage);
    ProgressLoadingLevel::loadLevel(garage);
    if (NetworkLobby::Instance) NetworkLobby::Instance->Disconnect();
}
