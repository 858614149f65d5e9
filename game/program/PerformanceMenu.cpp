#include "game/program/PerformanceMenu.h"

#include "platform/render/Camera.h"
#include "platform/render/StillModel.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UILabel.h"

static const Register<FpsCounterLabel> registerFpsCounterLabel;
static const Register<RacingPerformanceChecker> registerRacingPerformanceChecker;

void FpsCounterLabel::OnFrame() {
    ++frames;
    if (Time::RealNow() < since + 1) return;
    object.Get<UILabel>()->text = std::to_string(frames);
    frames = 0;
    since = Time::RealNow();
}

void RacingPerformanceChecker::Describe(Description<RacingPerformanceChecker>& checker) {
    using R = RacingPerformanceChecker;
    checker.Messages<&R::HideShowTerrain, &R::HideAllObjects, &R::HideShowWater, &R::HideShowMiniMap,
                     &R::hideShowPerformanceGui>();
}

/// What is switched on again is what the press before has switched off, and nothing else.
template <class Part>
void RacingPerformanceChecker::Toggle(const char* button, const std::string& what, const std::vector<Part*>& parts) {
    std::vector<Ref<Component>>& gone = hidden[button];
    const bool hides = gone.empty();
    if (hides) {
        for (Part* const part : parts)
            if (part->IsEnabled()) gone.emplace_back(part);
    }
    for (const Ref<Component>& part : gone)
        if (part) part->SetEnabled(!hides);
    if (!hides) gone.clear();
    object.FindChild(button)->GetInChildren<UILabel>()->text = (gone.empty() ? "Hide " : "Show ") + what;
}

void RacingPerformanceChecker::HideShowTerrain() {
    Toggle("HideShowTerrain", "Terrain", Object::FindAll<StillModel>());
}

void RacingPerformanceChecker::HideAllObjects() { Toggle("HideAllObjects", "All Objects", Object::FindAll<Visible>()); }

void RacingPerformanceChecker::HideShowWater() {
    const Object* const sea = Object::FindAnywhere("sea");
    Toggle("HideShowWater", "Water", sea ? sea->GetAllInChildren<Visible>() : std::vector<Visible*>());
}

void RacingPerformanceChecker::HideShowMiniMap() {
    const Object* const map = Object::FindAnywhere("miniMap");
    Toggle("HideShowMiniMap", "MiniMap", map ? map->GetAllInChildren<Camera>() : std::vector<Camera*>());
}

void RacingPerformanceChecker::hideShowPerformanceGui() { StartRoutine(ComeBack()); }

Routine RacingPerformanceChecker::ComeBack() {
    UICamera& view = *object.Get<UICamera>();
    view.SetEnabled(false);
    co_await RealSeconds(5);
    view.SetEnabled(true);
}
