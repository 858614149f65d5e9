#pragma once

#include "platform/scene/Object.h"

/// Loads a scene in the background as soon as its own one has started. Somebody hears "SceneProgressBarUpdate" with
/// this component in each frame until it is there; how far it has come tells Scene::Progress().
class SceneProgressBar final : public Component {
public:
    std::string loadScene;
    Ref<Object> forwardProgress;
    double startTime = 0; // real time, in seconds

    static void Describe(Description<SceneProgressBar>& bar);
    void OnStart() override { StartRoutine(Load()); }

private:
    Routine Load();
};

/// A label that hears it from one and shows how far the scene has come.
class SceneLoadingLabel final : public Component {
public:
    int updateCount = 0; // how often

    void SceneProgressBarUpdate(SceneProgressBar*);

    static void Describe(Description<SceneLoadingLabel>& label);
};
