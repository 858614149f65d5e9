#pragma once

#include "game/ui/screens/HeldScreens.h"
#include "game/ui/widgets/ButtonTriggers.h"

class SceneLoader;
class UIBar;
class UILabel;
class UITexture;

/// Takes the player from one level to another, and back to the garage. A shutter closes, a page with a tip shows how
/// far the next level has come, and the shutter opens on it:
///
///     ProgressLoadingLevel::loadLevel("SandDuneDrift");
///
/// The page comes from the template "loading/progressBarMeshed" and stays for the whole run.
class ProgressLoadingLevel final : public Component {
public:
    static void loadLevel(const std::string& levelName, bool sync = false);
    static void loadPrevLevel(); // the one before; without any, the garage
    static bool IsOnItsWay();    // a level; what the shutter closes over changes no more

    struct LevelLoadInfo {
        std::string name;
        bool sync = false; // at once, so that the page stands still meanwhile
    };
    std::vector<LevelLoadInfo> levelList; // since he was in a garage, each once; the last one is where the player is

    // ---- Parts of the page ----
    Ref<Object> page; // what the shutter must have covered first; the tip is there before
    Ref<UITexture> picture;
    Ref<UILabel> title, game;
    Ref<UIBar> bar;

    static void Describe(Description<ProgressLoadingLevel>& loader);
    void OnCreate() override { object.KeepAcrossScenes(); }
    void OnFrame() override;

private:
    static ProgressLoadingLevel& Get();
    void Add(const LevelLoadInfo& level);
    void Fill(const std::string& level);
    Routine Load();

    static inline Ref<ProgressLoadingLevel> progressBar;
    HeldScreens behind;
    std::shared_ptr<const SceneLoader> reading; // of the level that comes
    bool isAsked = false;                       // for a level that nobody has begun to load
};

/// Leads to a level when the player touches its object. Holding it does nothing.
class LoadLevelOnMouse final : public ButtonTrigger {
public:
    std::string levelName; // none: back to the level before

    static void Describe(Description<LoadLevelOnMouse>& button);

protected:
    void Act() override;
};
