#pragma once

#include "platform/scene/Only.h"

#include <string_view>
#include <vector>

class UIButton;
class UILabel;

/// The driving display: what stands on the screen while the player drives, and the menu that replaces it in a pause.
class GUIManager : public Component {
public:
    static inline Only<GUIManager> instance;

    std::vector<Ref<Object>> restoreObjects; // its groups, known by their names; a pause hides them all
    Ref<Object> directorButton, pauseMenu;
    std::vector<Ref<UIButton>> showsGame; // once more: there is nothing to see before the way is free
    std::vector<Ref<Object>> leadsAway;   // to other games: a footballer who looks at them would leave his team
    Ref<Object> proModeButton;            // in the camera button's place where all see as much as each other
    Ref<Object> raceTimerButton;          // among friends who only drive
    Ref<Object> likesAnimation;           // with the name of who likes how the player drives
    Ref<UILabel> acceleratePowerLabel;

    void showGUI(bool visible);        // for who drives
    void showWatcherGUI(bool visible); // for those who look on
    void showEverPlay();               // in a replay, after the rest was hidden
    void showDroneGUI();               // for who flies: little else than his car's speed

    /// Afterwards everything is as it was before.
    void ShowHidePauseMenu(bool paused);
    bool pauseGame = false; // the menu is open

    void ShowLike(const std::string& sender);
    void HideLike();

    void OnEscape(); // into the pause and out of it

    // ---- Messages of the menu ----
    void Restart();

    static void Describe(Description<GUIManager>& display);
    void OnCreate() override { instance = this; }
    void OnFrame() override;

private:
    void ShowGroup(std::string_view group, bool visible);
    void FitPauseMenu();
    void saveInGameGUI();
    void restoreInGameGUI();

    std::vector<std::pair<Ref<Object>, bool>> restoreObjectList; // in a pause, whether each comes back
};
