/*
 * Serves the garage's surroundings: the name label, the panels at the sides and the icons that
 * lead to other garages. The clips change `aside`, and after them OnLateFrame() places the panels
 * by it.
 */
#include "game/garage/GarageScenes.h"

#include "game/core/storage/SharedValues.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/LevelLoader.h"
#include "platform/animation/Animation.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UILabel.h"

static const Register<GarageName> registerName;
static const Register<GaragePanelAnimation> registerPanel;
static const Register<GarageCarIcon> registerIcon;

void GarageName::Refresh() { object.Get<UILabel>()->text = playerName.Or("<No Name>"); }

void GaragePanelAnimation::Describe(Description<GaragePanelAnimation>& panel) {
    panel.Fields<&GaragePanelAnimation::panels, &GaragePanelAnimation::aside>();
}

void GaragePanelAnimation::OnCreate() {
    // Kept in the order of `panels`, as OnLateFrame() pairs them by index; the list must not grow
    // afterwards.
    for (const Ref<UIArea>& panel : panels) places.push_back(panel->offset.x);
}

void GaragePanelAnimation::Slide(bool in) {
    if (instance && instance->isIn != in) instance->ToggleAnimation();
}

void GaragePanelAnimation::ToggleAnimation() {
    isIn = !isIn;
    object.Get<Animation>()->Play(isIn ? "GarageSlideIn" : "GarageSlideOut");
}

void GaragePanelAnimation::OnLateFrame() {
    constexpr float way = 280; // screen units
    // Reckoned from the starting place in each frame, so nothing adds up. With aside at 0.5, a
    // panel at -100 stands at 40 and one at 100 at -40.
    for (std::size_t i = 0; i < panels.size(); ++i)
        panels[i]->offset.x = places[i] + std::copysign(way * aside, places[i] < 0 ? 1.0f : -1.0f);
}

void GarageCarIcon::Describe(Description<GarageCarIcon>& icon) {
    icon.Fields<&GarageCarIcon::level>();
    icon.Messages<&GarageCarIcon::OnClick>();
}

void GarageCarIcon::OnEnable() {
    if (Object* const frame = object.FindChild("Frame")) frame->SetActive(level == Scene::Name());
}

void GarageCarIcon::OnClick() {
    if (level == Scene::Name()) return;
    // The scene is named to NetworkChecker before loading begins.
    NetworkChecker::SetSceneToLoad(level);
    ProgressLoadingLevel::loadLevel(level);
}
