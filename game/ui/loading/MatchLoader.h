#pragma once

#include "game/ui/screens/InFront.h"
#include "platform/ui/UILabel.h"

class ShutterClass;

/// Takes the player into a match with others. The shutter closes as soon as he looks for one; the lobby names the level
/// later; until then he can give up. The page comes from the template "loading/progressBarMeshedMulti".
class ProgressLoadingMultiLevel final : public InFront {
public:
    static constexpr const char* notYetKnown = "EmptyScene";

    static void loadLevel(const std::string& levelName); // or notYetKnown
    static void DoDestroy();                             // nobody was found: opens the shutter where the player is
    static bool IsOnItsWay() { return progressBar && !progressBar->levelToLoad.empty(); }
    static void LeadElsewhere(const std::string& levelName); // while it is: not into the match, but there

    static inline bool levelLoaded = false; // the one that was asked for last

    float timeLimit = 20; // seconds until the player is back in the garage instead
    Ref<UILabel> sign;    // what is being waited for
    Ref<Object> back;     // the button

    void GiveUp(); // unless it is too late
    void StepBack() override { GiveUp(); }

    static void Describe(Description<ProgressLoadingMultiLevel>& loader);
    void OnCreate() override { object.KeepAcrossScenes(); }
    void OnFrame() override;
    void OnDestroy() override;

private:
    void ShowWhatComes();
    Routine Load();

    static inline Ref<ProgressLoadingMultiLevel> progressBar;
    Ref<ShutterClass> shutter; // its own; others are opened by whoever closed them
    std::string levelToLoad;   // empty when nothing is on its way
    double startingTime = 0;
    bool isLate = false; // past the time limit
};
