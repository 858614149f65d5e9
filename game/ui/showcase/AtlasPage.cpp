#include "game/ui/showcase/AtlasPage.h"

#include "platform/ui/Atlas.h"
#include "platform/ui/Sprite.h"

static const Register<atlasmaker> registerMaker;

void atlasmaker::Describe(Description<atlasmaker>& maker) { maker.Fields<&atlasmaker::texture, &atlasmaker::size>(); }

void atlasmaker::OnFrame() {
    const TexturePtr atlas = Sprite::Pictures().Picture(); // a larger one when it was full
    texture->texture = atlas;
    size->text = Text(atlas->Size().x, "  ", atlas->Size().y);
}
