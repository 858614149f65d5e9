/*
 * Takes the next picture of the display, shows it and fades it out, then destroys its own object.
 * OnCreate() asks for the picture, and Show() puts it on the screen, starts the fade and raises
 * the event. Where there is no display, OnStart() calls Show() without a picture, so listeners are
 * still told and the object still goes away.
 */
#include "game/ui/widgets/ScreenshotFader.h"

#include "platform/render/Display.h"
#include "platform/ui/UITexture.h"

static const Register<ScreenShotFader> registerFader;

ScreenShotFader* ScreenShotFader::Create(float duration, bool keepOnLevelLoad) {
    Object* const object = Object::Spawn("ui/ScreenShotFader");
    if (!object) return nullptr;
    if (keepOnLevelLoad) object->KeepAcrossScenes();
    ScreenShotFader* const fader = object->Get<ScreenShotFader>();
    fader->duration = duration;
    return fader;
}

/// It asks at once: when a scene is to change, this frame is the last one that shows the old one.
void ScreenShotFader::OnCreate() {
    Display* const display = Display::Current();
    if (!display) return;
    isWaiting = true;
    // Whoever asked before is called first, so several requests can share one picture. The Ref
    // lets the callback pass over a fader that is gone by then.
    display->takeNextPicture = [fader = Ref(this), other = std::move(display->takeNextPicture)](const Image& picture) {
        if (other) other(picture);
        if (fader) fader->Show(std::make_shared<Texture>(picture));
    };
}

void ScreenShotFader::OnStart() {
    if (!isWaiting) Show(nullptr);
}

void ScreenShotFader::Show(const TexturePtr& picture) {
    UITexture& screen = *object.GetInChildren<UITexture>();
    screen.texture = picture;
    screen.object.SetActive(picture != nullptr);
    doFading = true;
    OnScreenShotTaken.Raise(picture);
}

void ScreenShotFader::OnFrame() {
    if (!doFading) return;
    float& alpha = object.Get<UIPanel>()->alpha;
    alpha -= Time::RealDelta() / duration;
    if (alpha <= 0) object.Destroy();
}
