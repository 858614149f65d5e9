#pragma once

#include "game/core/data/Catalogue.h"

/// A picture that players wear, by a name that it no longer has. Looks are stored by the names of their pictures, and
/// come from players with other versions of the game.
struct TextureSet {
    static constexpr const char *table = "TexturesReplacerList", *kind = "TextureSet";

    std::string name, alternativeName;

    static void Describe(Description<TextureSet>& picture);
};

struct TexturesReplacerListData : Catalogue<TextureSet> {
    /// The picture to load for such a name; mostly the same.
    static std::string GetAlternativeTextureName(const std::string& textureName);
};
