#include "platform/ui/Atlas.h"

#include <algorithm>
#include <climits>

/// The highest place below what its columns hold.
Atlas::Corner Atlas::FindRoom(int width, int height) {
    Corner room{0, INT_MAX};
    for (int x = 0; x + width <= int(filled.size()); x += gap)
        if (const int y = *std::max_element(&filled[x], &filled[x] + width); y < room.y) room = {x, y};
    std::fill_n(&filled[room.x], width, room.y + height);
    return room;
}

Atlas::Corner Atlas::Place(const Image& picture) {
    const int width = picture.width + 2 * gap, height = picture.height + 2 * gap;
    const Corner room = FindRoom(width, height);
    if (room.y + height > texture->Pixels().height) {
        Image larger = texture->Pixels();
        while (room.y + height > larger.height) larger.height += 512;
        larger.pixels.resize(std::size_t(larger.width) * larger.height * larger.channels);
        texture = std::make_shared<Texture>(std::move(larger));
    }
    Image& pixels = texture->Pixels();
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            std::copy_n(
                picture.At(std::clamp(x - gap, 0, picture.width - 1), std::clamp(y - gap, 0, picture.height - 1)),
                pixels.channels, pixels.At(room.x + x, room.y + y));
    changedFrom = changedFrom == changedTo ? room.y : std::min(changedFrom, room.y);
    changedTo = std::max(changedTo, room.y + height);
    return {room.x + gap, room.y + gap};
}

TexturePtr Atlas::Picture() {
    if (changedFrom < changedTo) texture->Changed(changedFrom, changedTo);
    changedFrom = changedTo = 0;
    return texture;
}
