/*
 * Changes levels by way of an empty scene and lets go of large sprites, undrawn pictures and
 * unused content on the way.
 */
#include "game/ui/loading/EmptySceneCleanup.h"

#include "platform/base/Kept.h"
#include "platform/render/Texture.h"
#include "platform/scene/Scene.h"
#include "platform/ui/Sprite.h"

static const Register<EmptySceneCleanup> registerCleanup;

void EmptySceneCleanup::OnStart() {
    Sprite::ForgetLarge();
    KeptContent::ForgetUnused();
}

Routine FirstPictures() {
    // The new scene gets two frames to draw in first; sooner, pictures that it is about to show
    // would still count as undrawn.
    for (int i = 0; i < 2; ++i) co_await EndOfFrame();
    ForgetUndrawnPictures();
    KeptContent::ForgetUnused();
}

Routine ChangeLevel(std::string to, bool sync) {
    Scene::Load("EmptyScene"); // the old level goes before the new one comes
    co_await NextFrame();
    if (sync) Scene::Load(to);
    else co_await Scene::LoadInBackground(to);
    co_await FirstPictures();
}
