/*
 * Builds plates for models and their clips. OnStart makes one for each model, OpenGroup fills
 * items with the clips of the clicked one, and PlayItem plays one of these. The plates' names are
 * what links them to models and clips.
 */
#include "game/core/scene/AnimationPreview.h"

#include "platform/ui/UIControls.h"
#include "platform/ui/UILabel.h"

static const Register<PlayGUI> registerPanel;

void PlayGUI::Describe(Description<PlayGUI>& panel) {
    panel.Fields<&PlayGUI::transforms, &PlayGUI::groups, &PlayGUI::items>();
    panel.Messages<&PlayGUI::OpenGroup, &PlayGUI::PlayItem>();
}

static void AddPlate(Object& parent, const std::string& name, const char* message) {
    Object& plate = *Object::Spawn("ui/Button", &parent);
    plate.name = name;
    plate.Get<UIButton>()->message = message;
    plate.GetInChildren<UILabel>()->text = name;
}

void PlayGUI::OnStart() {
    for (const Ref<Animation>& model : transforms) AddPlate(*groups, model->object.name, "OpenGroup");
}

void PlayGUI::OpenGroup() {
    const std::string& name = UIControl::Sender()->object.name;
    // Among models of the same name the first one opens.
    open = *std::ranges::find_if(transforms, [&](const Ref<Animation>& model) { return model->object.name == name; });
    items->DestroyChildren();
    for (const Model::Clip& clip : open->model->clips) AddPlate(*items, clip.name, "PlayItem");
}

// Needs OpenGroup() before it, which sets open. Rewinding lets a second click start the clip over.
void PlayGUI::PlayItem() {
    (*open)[UIControl::Sender()->object.name].time = 0;
    open->CrossFade(UIControl::Sender()->object.name, 0.3f);
}
