#include "platform/ui/Sprite.h"

#include "platform/base/Content.h"
#include "platform/base/Table.h"

namespace {

/// What the table "sprites" says of them.
struct Rules {
    std::map<std::string, float> scale; // by folder
    std::map<std::string, std::vector<float>> slice;
    std::vector<std::string> turns;
    std::map<std::string, std::vector<std::string>> sheets; // names of sprites in one picture
    std::map<std::string, std::vector<std::string>> named;  // what it was drawn from, and its colour

    static void Describe(Description<Rules>& rules) {
        rules.Fields<&Rules::scale, &Rules::slice, &Rules::turns, &Rules::sheets, &Rules::named>();
    }
};

/// Half-clear texels must not fade to the black of the clear ones beside them.
void MultiplyByAlpha(Image& picture) {
    for (std::size_t i = 0; i < picture.pixels.size(); i += 4)
        for (std::size_t channel = 0; channel < 3; ++channel)
            picture.pixels[i + channel] =
                std::uint8_t((picture.pixels[i + channel] * picture.pixels[i + 3] + 127) / 255);
}

Sprite MakeSprite(const TexturePtr& texture) {
    constexpr float largest = 640; // more would fill the atlas
    if (texture->Size().x > largest || texture->Size().y > largest) return Sprite::Of(texture);
    Image picture = texture->TakePixels();
    MultiplyByAlpha(picture);
    const Atlas::Corner corner = Sprite::Pictures().Place(picture);
    const Vector2 low(float(corner.x), float(corner.y)), size(float(picture.width), float(picture.height));
    Sprite sprite;
    sprite.texels = {low, low + size};
    sprite.size = size;
    return sprite;
}

/// One of several in a picture: which of them, and of how many.
struct PlaceInSheet {
    std::string_view sheet;
    std::size_t index = 0, count = 0; // 0: there is none of that name
};
PlaceInSheet FindInSheet(std::string_view name) {
    const std::size_t colon = name.find(':');
    const auto& sheets = Table<Rules>("sprites").sheets;
    const auto sheet = sheets.find(std::string(name.substr(0, colon)));
    if (colon == name.npos || sheet == sheets.end()) return {};
    const auto place = std::ranges::find(sheet->second, name.substr(colon + 1));
    if (place == sheet->second.end()) return {};
    return {sheet->first, std::size_t(place - sheet->second.begin()), sheet->second.size()};
}

Sprite MakePlain() {
    Image white(4, 4);
    std::ranges::fill(white.pixels, std::uint8_t(255));
    Sprite plain = MakeSprite(std::make_shared<Texture>(std::move(white)));
    plain.texels.low = plain.texels.high = plain.texels.Middle();
    return plain;
}

Sprite Load(std::string name) {
    if (name.empty()) return MakePlain();
    if (const PlaceInSheet place = FindInSheet(name); place.count > 0) {
        Sprite sprite = Sprite::Find(place.sheet);
        sprite.size.x /= float(place.count);
        const float width = sprite.texels.Size().x / float(place.count);
        sprite.texels.low.x += width * float(place.index);
        sprite.texels.high.x = sprite.texels.low.x + width;
        return sprite;
    }
    const Rules& rules = Table<Rules>("sprites");
    const TexturePtr texture = FindTexture(name);
    if (!texture) return Sprite::Plain();
    Sprite sprite = MakeSprite(texture);
    if (const auto source = rules.named.find(name); source != rules.named.end()) name = source->second.at(0);
    if (const auto scale = rules.scale.find(name.substr(0, name.find('/'))); scale != rules.scale.end())
        sprite.size = sprite.size / scale->second;
    if (const auto borders = rules.slice.find(name); borders != rules.slice.end()) {
        sprite.top = borders->second.at(0), sprite.end = borders->second.at(1);
        sprite.bottom = borders->second.at(2), sprite.start = borders->second.at(3);
    }
    sprite.turns = std::ranges::find(rules.turns, name) != rules.turns.end();
    return sprite;
}

} // namespace

Sprite Sprite::Of(const TexturePtr& texture) {
    Sprite sprite;
    sprite.texture = texture;
    sprite.size = texture->Size();
    sprite.texels = {{0, 0}, texture->Size()};
    if (texture->IsDrawn()) std::swap(sprite.texels.low.y, sprite.texels.high.y); // its rows stand upside down
    return sprite;
}

Atlas& Sprite::Pictures() {
    constexpr int height = 1024; // holds what a level shows: to grow while one drives makes the picture stutter
    static Atlas pictures(2048, height, 4, Texture::Use::Data); // with smaller copies, as icons are often drawn small
    return pictures;
}

Sprite Sprite::WithoutLip() const {
    Sprite flat = *this;
    flat.bottom = top;
    flat.isFlat = true;
    return flat;
}

bool Sprite::Has(std::string_view name) {
    return Content::Has(Content::Kind::Picture, name) || FindInSheet(name).count > 0;
}

static std::map<std::string, Sprite, std::less<>> sprites;

const Sprite& Sprite::Find(std::string_view name) {
    if (const auto known = sprites.find(name); known != sprites.end()) return known->second;
    return sprites.emplace(name, Load(std::string(name))).first->second;
}

void Sprite::ForgetLarge() {
    std::erase_if(sprites, [](const auto& known) { return known.second.texture != nullptr; });
}

bool Sprite::ForgetTooMany() {
    const bool areTooMany = Pictures().ForgetTooMany();
    if (areTooMany) sprites.clear();
    return areTooMany;
}
