#pragma once

#include "game/ui/screens/HeldScreens.h"
#include "platform/scene/Only.h"

class UILabel;

/// The player sees what he waits for as long as this lives. If it holds him he can only step back meanwhile.
class LoadingSign {
public:
    explicit LoadingSign(std::string text, bool holdsHim = true);
    ~LoadingSign();

    LoadingSign(const LoadingSign&) = delete;
    void operator=(const LoadingSign&) = delete;

private:
    const std::string text;
};

/// Goes with the player from scene to scene, and shows when he has to wait. It comes from the template "startup/manager".
/// What he can step back from stands in GuiManager.
class Manager final : public Component {
public:
    static inline Only<Manager> Instance;
    static Manager& Get(); // makes it if need be

    Ref<Object> loading; // shown while something is waited for
    Ref<UILabel> loadingLabel;

    /// Of several the last one is seen, until each has been hidden by its text.
    void ShowLoading(const std::string& loadingText, bool localize = true, bool freezUser = false);
    void HideLoading(const std::string& loadingText);

    static void Describe(Description<Manager>& manager);
    void OnCreate() override;
    void OnEnable() override;
    void OnQuit() override;

private:
    struct LoadingCommand {
        std::string loadingText;
        bool localize, freezUser;
    };
    void ShowLastLoading();
    void SceneLoaded(const std::string& scene);
    void NoteVisit();

    std::vector<LoadingCommand> loading_list;
    HeldScreens behind;
};
