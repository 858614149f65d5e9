/*
 * Keeps the page alive while scenes change, takes the start-up progress into its bar in each
 * frame, and fades and destroys the page once a scene has loaded.
 */
#include "game/startup/SplashPage.h"

#include "game/core/ConfigFile.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/EmptySceneCleanup.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITween.h"

static const Register<SplashPage> registerPage;

void SplashPage::Describe(Description<SplashPage>& page) { page.Fields<&SplashPage::bar, &SplashPage::version>(); }

void SplashPage::OnStart() {
    object.KeepAcrossScenes();
    version->text = GameConfig::bundleVersion();
    Scene::loaded.Listen(*this, &SplashPage::SceneLoaded);
}

// The larger value wins, so the bar never runs back when the reported progress falls.
void SplashPage::OnFrame() { bar->value = std::max(bar->value, NetworkChecker::Instance->Progress()); }

Routine SplashPage::FadeAway() {
    co_await FirstPictures();
    constexpr float seconds = 0.3f;
    UITween::Begin<UITweenAlpha>(object, 0.0f, seconds);
    // As long as the tween lasts, so the object goes only when it has faded.
    co_await RealSeconds(seconds);
    object.Destroy();
}
