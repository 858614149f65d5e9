/*
 * Turns the name by which a picture was stored into the one to load.
 */
#include "game/garage/looks/TexturesReplacerList.h"

static const RegisterTable<std::vector<TextureSet>> registerTextures(TextureSet::table);

void TextureSet::Describe(Description<TextureSet>& picture) {
    picture.Fields<&TextureSet::name, &TextureSet::alternativeName>();
}

std::string TexturesReplacerListData::GetAlternativeTextureName(const std::string& textureName) {
    // An empty name is logged but still looked up, and comes back unchanged unless the table has
    // it.
    if (textureName.empty()) Debug::LogError("textureName is null");
    const TextureSet* const known = GetDataOf(textureName);
    return known ? known->alternativeName : textureName;
}
