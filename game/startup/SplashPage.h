#pragma once

#include "platform/scene/Object.h"

class UIBar;
class UILabel;

/// The game's face while it starts: shows how far the garage has come, and fades when it is there.
class SplashPage final : public Component {
public:
    Ref<UIBar> bar;
    Ref<UILabel> version;

    static void Describe(Description<SplashPage>& page);
    void OnStart() override;
    void OnFrame() override;

private:
    void SceneLoaded() { StartRoutine(FadeAway()); }
    Routine FadeAway();
};
