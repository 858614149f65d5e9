#include "game/program/PerformanceMenu.h"

#include "game/cars/ai/OpponentDriver.h"
#include "platform/render/Camera.h"
#include "platform/render/Display.h"
#include "platform/render/StillModel.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIControls.h"
#include "platform/ui/UILabel.h"

static const Register<FpsCounterLabel> registerFpsCounterLabel;
static const Register<RacingPerformanceChecker> registerRacingPerformanceChecker;

// ---- Frames ----

void FpsCounterLabel::Describe(Description<FpsCounterLabel>& counter) { counter.Messages<&FpsCounterLabel::OnClick>(); }

void FpsCounterLabel::OnFrame() {
    ++frames;
    if (Time::RealNow() < since + 1) return;
    object.Get<UILabel>()->text = std::to_string(frames);
    frames = 0;
    since = Time::RealNow();
}

void FpsCounterLabel::OnClick() {
    for (UIWidget* widget : Object::FindAll<UIWidget>())
        if (&widget->object != &object) widget->SetEnabled(false);
}

// ---- The menu ----

namespace {

/// What a button says at first, and while its press lasts.
struct Button {
    const char *name, *usual, *pressed;
};
constexpr Button allButtons[] = {
    {"HideShowTerrain", "Hide Terrain", "Show Terrain"},
    {"HideAICars", "DeActivate Cars", "Activate Cars"},
    {"HideTeamChannel", "DeActivate Team Channel", "Activate Team Channel"},
    {"ConvertMaterials", "Convert Materials To Mobile", "Convert Materials To PC"},
    {"HideSides", "Hide Sides", "Show Sides"},
    {"HideRoad", "Hide Road", "Show Road"},
    {"HideAllObjects", "Hide All Objects", "Show All Objects"},
    {"HideShowWater", "Hide Water", "Show Water"},
    {"HideShowMiniMap", "DeActivate MiniMap", "Activate MiniMap"},
    {"HideAllGUI", "Hide GUI", ""},
    {"FixUiCameras", "Fix UI Cameras", "Unfix UI Cameras"},
    {"ChangeTerrainDetails", "Map Distance", ""},
    {"ChangePixelsError", "pixel Error", ""},
    {"changeTexturesScale", "TextureScale", ""},
    {"hideShowRacingHud", "Hide Racing Hud", "Show Racing Hud"},
    {"hideShowScoringGui", "Hide Scoring Menu", "Show Scoring Menu"},
    {"hideShowInputGui", "Hide Input Menu", "Show Input Menu"},
    {"hideShowPerformanceGui", "Hide Performance Menu", ""},
};

} // namespace

void RacingPerformanceChecker::Describe(Description<RacingPerformanceChecker>& checker) {
    using R = RacingPerformanceChecker;
    checker.Fields<&R::buttons>();
    checker.Messages<&R::HideShowTerrain, &R::HideAICars, &R::HideTeamChannel, &R::ConvertMaterials, &R::HideSides,
                     &R::HideRoad, &R::HideAllObjects, &R::HideShowWater, &R::HideShowMiniMap>();
    checker.Messages<&R::HideAllGUI, &R::FixUiCameras, &R::ChangeTerrainDetails, &R::ChangePixelsError,
                     &R::changeTexturesScale, &R::hideShowRacingHud, &R::hideShowScoringGui, &R::hideShowInputGui,
                     &R::hideShowPerformanceGui>();
}

void RacingPerformanceChecker::OpenOrClose() {
    const RacingPerformanceChecker* const menu = Object::FindFirst<RacingPerformanceChecker>();
    if (!menu) Object::Spawn("world/PerformanceMenu");
    else if (UICamera& view = *menu->object.Get<UICamera>(); true) view.isHidden = !view.isHidden;
}

void RacingPerformanceChecker::OnStart() {
    object.KeepAcrossScenes();
    Scene::loaded.Listen(*this, &RacingPerformanceChecker::ForgetLevel);
    for (const Button& button : allButtons) {
        Object* const row = Object::Spawn("world/PerformanceButton", buttons.Get());
        row->name = button.name;
        row->Get<UIButton>()->message = button.name;
    }
    ForgetLevel();
}

void RacingPerformanceChecker::ForgetLevel() {
    undo.clear();
    for (const Button& button : allButtons) Label(button.name, button.usual);
}

void RacingPerformanceChecker::Label(std::string_view button, const std::string& text) const {
    buttons->FindChild(button)->GetInChildren<UILabel>()->text = text;
}

/// What changes nothing needs no second press.
void RacingPerformanceChecker::Toggle(const char* button, const std::function<void(Undo&)>& change) {
    Undo& steps = undo[button];
    if (steps.empty()) change(steps);
    else
        for (const auto& takeBack : std::exchange(steps, {})) takeBack();
    const Button& texts = *std::ranges::find(allButtons, std::string_view(button), &Button::name);
    Label(button, steps.empty() ? texts.usual : texts.pressed);
}

// ---- Things ----

void RacingPerformanceChecker::ToggleObjects(const char* button, const std::vector<const char*>& names) {
    Toggle(button, [&](Undo& steps) {
        for (const char* name : names) {
            const Ref<Object> found = Object::Find(name);
            if (!found) continue;
            found->SetActive(false);
            steps.emplace_back([found] {
                if (found) found->SetActive(true);
            });
        }
    });
}

template <class Part>
static void SwitchOff(const std::vector<Part*>& parts, std::vector<std::function<void()>>& steps) {
    for (Part* const part : parts) {
        if (!part->IsEnabled()) continue;
        part->SetEnabled(false);
        steps.emplace_back([part = Ref<Part>(part)] {
            if (part) part->SetEnabled(true);
        });
    }
}

/// Of levels, by the words with which the names of their nodes begin.
void RacingPerformanceChecker::ToggleParts(const char* button, const std::vector<const char*>& words) {
    const auto isMeant = [&](const StillModel::Part& part) {
        return std::ranges::any_of(words, [&](const char* word) { return part.name.starts_with(word); });
    };
    Toggle(button, [&](Undo& steps) {
        for (StillModel* const level : Object::FindAll<StillModel>()) {
            const auto kept = std::stable_partition(level->parts.begin(), level->parts.end(), isMeant);
            std::vector<StillModel::Part> gone(level->parts.begin(), kept);
            if (gone.empty()) continue;
            level->parts.erase(level->parts.begin(), kept);
            level->Changed();
            steps.emplace_back([level = Ref<StillModel>(level), gone = std::move(gone)] {
                if (!level) return;
                level->parts.insert(level->parts.end(), gone.begin(), gone.end());
                level->Changed();
            });
        }
    });
}

void RacingPerformanceChecker::HideShowTerrain() {
    Toggle("HideShowTerrain", [](Undo& steps) { SwitchOff(Object::FindAll<StillModel>(), steps); });
}

void RacingPerformanceChecker::HideAllObjects() {
    Toggle("HideAllObjects", [](Undo& steps) { SwitchOff(Object::FindAll<Visible>(), steps); });
}

void RacingPerformanceChecker::HideAICars() {
    Toggle("HideAICars", [](Undo& steps) {
        for (const AI4OrvikVehiclePhysics* const driver : Object::FindAll<AI4OrvikVehiclePhysics>()) {
            driver->object.SetActive(false);
            steps.emplace_back([car = Ref<Object>(&driver->object)] {
                if (car) car->SetActive(true);
            });
        }
    });
}

void RacingPerformanceChecker::HideSides() { ToggleParts("HideSides", {"barrier", "borders", "verge", "bank"}); }
void RacingPerformanceChecker::HideRoad() { ToggleParts("HideRoad", {"road", "course", "apron", "oval", "deck"}); }
void RacingPerformanceChecker::HideShowWater() { ToggleParts("HideShowWater", {"sea", "water", "ice", "puddles"}); }

void RacingPerformanceChecker::HideTeamChannel() { ToggleObjects("HideTeamChannel", {"Hud/Chat"}); }
void RacingPerformanceChecker::HideShowMiniMap() { ToggleObjects("HideShowMiniMap", {"miniMap", "Hud/Map"}); }
void RacingPerformanceChecker::hideShowRacingHud() { ToggleObjects("hideShowRacingHud", {"Hud/RankBoard"}); }
void RacingPerformanceChecker::hideShowInputGui() { ToggleObjects("hideShowInputGui", {"CarControls"}); }
void RacingPerformanceChecker::hideShowScoringGui() {
    ToggleObjects("hideShowScoringGui", {"Hud/Counters", "Hud/Tricks"});
}

// ---- How they are drawn ----

void RacingPerformanceChecker::ConvertMaterials() {
    Toggle("ConvertMaterials", [](Undo& steps) {
        Display* const display = Display::Current();
        if (!display || !display->quality.reflections) return;
        display->quality.reflections = false;
        steps.emplace_back([display] { display->quality.reflections = true; });
    });
}

/// Those that draw beside the main one keep what they drew before.
void RacingPerformanceChecker::FixUiCameras() {
    Toggle("FixUiCameras", [](Undo& steps) {
        for (Camera* const camera : Object::FindAll<Camera>()) {
            if (camera == Camera::Main()) continue;
            const auto usual = std::exchange(camera->clear, Camera::Clear::Nothing);
            steps.emplace_back([camera = Ref<Camera>(camera), usual] {
                if (camera) camera->clear = usual;
            });
        }
    });
}

void RacingPerformanceChecker::ChangeTerrainDetails() {
    Display* const display = Display::Current();
    if (!display) return;
    float& distance = display->quality.drawDistance;
    distance = distance == 0 ? 2000 : 0;
    Label("ChangeTerrainDetails", Text("Map Distance is ", distance));
}

void RacingPerformanceChecker::ChangePixelsError() {
    constexpr float pixel = 0.0013f; // its size seen from one metre, in a picture of 720 lines
    Display* const display = Display::Current();
    if (!display) return;
    float& smallest = display->quality.smallest;
    const int pixels = smallest == pixel ? 200 : 1;
    smallest = float(pixels) * pixel;
    Label("ChangePixelsError", Text("pixel Error is ", pixels));
}

void RacingPerformanceChecker::changeTexturesScale() {
    std::vector<MaterialPtr*> grounds;
    const std::vector<StillModel*> levels = Object::FindAll<StillModel>();
    for (StillModel* const level : levels)
        for (StillModel::Part& part : level->parts)
            if (part.shown.material->isGround) grounds.push_back(&part.shown.material);
    if (grounds.empty()) return;

    const float now = (*grounds.front())->textureScale.x;
    const float scale = now < 2 ? 50 : now < 51 ? 100 : now < 101 ? 150 : 1;
    std::map<MaterialPtr, MaterialPtr> scaled;
    for (MaterialPtr* const ground : grounds) {
        MaterialPtr& copy = scaled[*ground];
        if (!copy) {
            Material material = **ground;
            material.textureScale = {scale, scale};
            copy = std::make_shared<Material>(std::move(material));
        }
        *ground = copy;
    }
    for (StillModel* const level : levels) level->Changed();
    Label("changeTexturesScale", Text("Texture Scale is ", scale));
}

// ---- For a while ----

void RacingPerformanceChecker::HideAllGUI() { StartRoutine(Hide(Object::FindAll<UICamera>(), 10)); }
void RacingPerformanceChecker::hideShowPerformanceGui() { StartRoutine(Hide({object.Get<UICamera>()}, 5)); }

Routine RacingPerformanceChecker::Hide(std::vector<UICamera*> views, float seconds) {
    Undo steps;
    SwitchOff(views, steps);
    co_await RealSeconds(seconds);
    for (const auto& takeBack : steps) takeBack();
}
