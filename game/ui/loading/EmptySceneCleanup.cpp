#include "game/ui/loading/EmptySceneCleanup.h"

#include "platform/render/Texture.h"

static const Register<EmptySceneCleanup> registerCleanup;

Routine FirstPictures() {
    for (int i = 0; i < 2; ++i) co_await EndOfFrame();
    ForgetUndrawnPictures();
    KeptContent::ForgetUnused();
}
