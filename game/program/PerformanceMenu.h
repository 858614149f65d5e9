#pragma once

#include "platform/scene/Object.h"
#include "platform/scene/Time.h"

#include <functional>
#include <map>

class UICamera;

/// Tells how many frames there were in the last second of real time. A click on it takes the rest of the interface away,
/// to see what that costs.
class FpsCounterLabel : public Component {
public:
    void OnClick();

    static void Describe(Description<FpsCounterLabel>& counter);
    void OnStart() override { since = Time::RealNow(); }
    void OnFrame() override;

private:
    int frames = 0;
    double since = 0; // real time
};

/// Switches parts of a level off and on again, to find what costs time. F4 opens it in a game that was started with
/// --scene, and it goes along from level to level.
/// Each of its buttons is named after the method that it calls; a second press takes back what the first has done.
class RacingPerformanceChecker : public Component {
public:
    Ref<Object> buttons; // where they go

    void HideShowTerrain();
    void HideAICars();
    void HideTeamChannel();
    void ConvertMaterials();
    void HideSides();
    void HideRoad();
    void HideAllObjects();
    void HideShowWater();
    void HideShowMiniMap();
    void HideAllGUI(); // comes back by itself
    void FixUiCameras();
    void ChangeTerrainDetails();
    void ChangePixelsError();
    void changeTexturesScale();
    void hideShowRacingHud();
    void hideShowScoringGui();
    void hideShowInputGui();
    void hideShowPerformanceGui(); // comes back by itself

    static void OpenOrClose();

    static void Describe(Description<RacingPerformanceChecker>& checker);
    void OnStart() override;

private:
    using Undo = std::vector<std::function<void()>>;

    void ForgetLevel();

    void Toggle(const char* button, const std::function<void(Undo&)>& change);
    void ToggleObjects(const char* button, const std::vector<const char*>& names);
    void ToggleParts(const char* button, const std::vector<const char*>& words);
    void Label(std::string_view button, const std::string& text) const;
    Routine Hide(std::vector<UICamera*> views, float seconds);

    std::map<std::string, Undo> undo; // by button
};
