#pragma once

#include "game/ui/screens/Command.h"
#include "game/ui/screens/HeldScreens.h"
#include "platform/scene/Only.h"

class UILabel;

/// Goes with the player from scene to scene: knows the steps that he can take back, and shows when he has to wait. It
/// comes from the template "startup/manager".
class Manager final : public Component {
public:
    static inline Only<Manager> Instance;
    static Manager& Get(); // makes it if need be

    bool release = false; // in builds for players: others write less into the log
    Ref<Object> loading;  // shown while something is waited for
    Ref<UILabel> loadingLabel;
    std::vector<CommandsPool> commandsPools;

    // ---- Taking steps back ----
    void AddCommandToStack(std::shared_ptr<Command> command) { menu_stack.push_back(std::move(command)); }
    void DoPopLastCommand(); // without any it leads to the garage
    int GetStackCommandsCount() const { return int(menu_stack.size()); }

    /// Forgets what came after the first match in that level.
    void RemoveAllCommandsAfterScene(const std::string& scene);

    CommandsPool* GetPool(const std::string& poolName); // null when there is none
    void ClearPool(const std::string& poolName);

    // ---- Waiting ----

    /// Of several the last one is seen, until each has been hidden by its text.
    void ShowLoading(const std::string& loadingText, bool localize = true, bool freezUser = false);
    void HideLoading(const std::string& loadingText);

    static void Describe(Description<Manager>& manager);
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnQuit() override;

private:
    struct LoadingCommand {
        std::string loadingText;
        bool localize, freezUser;
    };
    void ShowLastLoading();
    void SceneLoaded(const std::string& scene);

    std::vector<std::shared_ptr<Command>> menu_stack;
    std::vector<LoadingCommand> loading_list;
    HeldScreens behind;
};
