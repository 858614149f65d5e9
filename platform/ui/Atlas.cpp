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
    const int rows = (room.y + height + someRows - 1) / someRows * someRows;
    if (rows > int(texture->Size().y)) texture = std::make_shared<Texture>(texture->Pixels(), (rows + 511) / 512 * 512);
    Image& pixels = texture->Pixels();
    if (rows > pixels.height) {
        pixels.height = rows;
        pixels.pixels.reserve(std::size_t(pixels.width) * std::size_t(texture->Size().y) * pixels.channels);
        pixels.pixels.resize(std::size_t(pixels.width) * rows * pixels.channels);
    }
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            std::copy_n(
                picture.At(std::clamp(x - gap, 0, picture.width - 1), std::clamp(y - gap, 0, picture.height - 1)),
                pixels.channels, pixels.At(room.x + x, room.y + y));
    changedFrom = changedFrom == changedTo ? room.y : std::min(changedFrom, room.y);
    changedTo = std::max(changedTo, rows);
    ++count;
    return {room.x + gap, room.y + gap};
}

bool Atlas::ForgetTooMany() {
    constexpr float most = 3584; // rows; every graphics card takes 4096
    const int had = count;
    if (std::exchange(countBefore, had) == had || texture->Size().y <= most) return false;
    *this = Atlas(int(filled.size()), height, texture->Pixels().channels, use);
    countBefore = had;
    return true;
}

TexturePtr Atlas::Picture() {
    if (changedFrom < changedTo) texture->Changed(changedFrom, changedTo);
    changedFrom = changedTo = 0;
    return texture;
}
