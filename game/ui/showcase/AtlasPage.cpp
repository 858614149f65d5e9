/*
 * Fills the interface's atlas with the pictures of several folders and shows it with its size in
 * pixels, updated on each frame.
 */
#include "game/ui/showcase/AtlasPage.h"

#include "platform/base/Content.h"
#include "platform/ui/Atlas.h"
#include "platform/ui/Sprite.h"

static const Register<atlasmaker> registerMaker;

void atlasmaker::Describe(Description<atlasmaker>& maker) { maker.Fields<&atlasmaker::texture, &atlasmaker::size>(); }

/// All that pages and the driving display may ask for.
void atlasmaker::OnStart() {
    // The sprites found are not kept; the calls are there to bring each picture into the atlas.
    for (const char* const folder : {"controls/", "count/", "frames/", "gauges/", "icons/", "popups/", "word/"})
        for (const std::string& name : Content::NamesOf(Content::Kind::Picture, folder)) Sprite::Find(name);
}

void atlasmaker::OnFrame() {
    const TexturePtr atlas = Sprite::Pictures().Picture(); // a larger one when it was full
    const Vector2 pixels = atlas->Size();
    const float height = texture->object.LocalScale().y;
    texture->texture = atlas;
    // The height stays and the width follows the atlas: a height of 400 with 2048 x 1024 pixels
    // gives a width of 800.
    texture->object.SetLocalScale({height * pixels.x / pixels.y, height, 1});
    size->text = Text(pixels.x, "  ", pixels.y);
}
