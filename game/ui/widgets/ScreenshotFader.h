#pragma once

#include "platform/render/Texture.h"
#include "platform/scene/Event.h"

/// Keeps the present picture on the screen and fades it out over whatever comes next: another theme, another scene.
///
///     ScreenShotFader::Create(0.4f, false)->OnScreenShotTaken.Listen(*this, &Page::ShowNext);
class ScreenShotFader final : public Component {
public:
    float duration = 1;                  // seconds of real time
    Event<TexturePtr> OnScreenShotTaken; // now everything behind it may change; null in a run without pictures

    static ScreenShotFader* Create(float duration, bool keepOnLevelLoad);

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;

    static void Describe(Description<ScreenShotFader>& fader) { fader.Fields<&ScreenShotFader::duration>(); }

private:
    void Show(const TexturePtr& picture);

    bool isWaiting = false, doFading = false;
};
