#pragma once

#include "platform/scene/Object.h"

#include <map>

/// Tells how many frames there were in the last second of real time.
class FpsCounterLabel : public Component {
public:
    static void Describe(Description<FpsCounterLabel>& /*counter*/) {}
    void OnFrame() override;

private:
    int frames = 0;
    double since = 0; // real time
};

/// Switches parts of a level off and on again, to find what costs time. Stands in levels that a developer only looks
/// at. Each of its buttons is named after the method that it calls.
class RacingPerformanceChecker : public Component {
public:
    void HideShowTerrain();
    void HideAllObjects();
    void HideShowWater();
    void HideShowMiniMap();
    void hideShowPerformanceGui(); // it comes back by itself

    static void Describe(Description<RacingPerformanceChecker>& checker);

private:
    template <class Part>
    void Toggle(const char* button, const std::string& what, const std::vector<Part*>& parts);
    Routine ComeBack();

    std::map<std::string, std::vector<Ref<Component>>> hidden; // by button
};
