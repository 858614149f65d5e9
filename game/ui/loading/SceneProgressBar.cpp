/*
 * Loads a scene in the background and sends a message in each frame until it is done; a label that
 * hears it writes the progress as a whole percentage.
 */
#include "game/ui/loading/SceneProgressBar.h"

#include "platform/scene/Scene.h"
#include "platform/scene/Time.h"
#include "platform/ui/UILabel.h"

static const Register<SceneProgressBar> registerBar;
static const Register<SceneLoadingLabel> registerLabel;

void SceneProgressBar::Describe(Description<SceneProgressBar>& bar) {
    bar.Fields<&SceneProgressBar::loadScene, &SceneProgressBar::forwardProgress>();
}

void SceneLoadingLabel::Describe(Description<SceneLoadingLabel>& label) {
    label.Messages<&SceneLoadingLabel::SceneProgressBarUpdate>();
}

void SceneLoadingLabel::SceneProgressBarUpdate(SceneProgressBar*) {
    ++updateCount;
    // The share comes from Scene::Progress() and not from the sender: 0.426 shows as 43 %. Without
    // a UILabel only the count grows.
    if (UILabel* const label = object.Get<UILabel>()) label->text = Text(std::lround(100 * Scene::Progress()), " %");
}

Routine SceneProgressBar::Load() {
    startTime = Time::RealNow();
    const Scene::Loading loading = Scene::LoadInBackground(loadScene);
    while (!loading.IsDone()) {
        // Sent before the wait, so the first message goes out in the frame in which loading
        // begins.
        if (forwardProgress) forwardProgress->Send("SceneProgressBarUpdate", this);
        co_await EndOfFrame();
    }
}
