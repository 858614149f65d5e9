#pragma once

#include "platform/scene/Object.h"
#include "platform/scene/Only.h"

class UIBar;
class UILabel;

/// The game's face while it starts: shows how far the garage has come, and fades when it is there.
class SplashPage final : public Component {
public:
    static inline Only<SplashPage> instance; // none any more once the player sees where he is

    Ref<UIBar> bar;
    Ref<UILabel> version;

    static void Describe(Description<SplashPage>& page);
    void OnStart() override;
    void OnFrame() override;

private:
    void SceneLoaded() { StartRoutine(FadeAway()); }
    Routine FadeAway();
};
