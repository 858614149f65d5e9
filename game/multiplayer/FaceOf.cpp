#include "game/multiplayer/FaceOf.h"

#include "game/garage/looks/Flags.h"
#include "game/multiplayer/RoomKeys.h"
#include "platform/base/Debug.h"
#include "platform/net/RoomClient.h"

/// It comes from another player, so it may be no picture at all, or one that fills the memory.
static TexturePtr ReadPicture(const RoomBytes& bytes) {
    constexpr std::size_t mostBytes = 1 << 20;
    constexpr float widest = 1024; // pixels
    if (bytes.empty() || bytes.size() > mostBytes) return nullptr;
    try {
        const auto picture = std::make_shared<Texture>(bytes);
        return std::max(picture->Size().x, picture->Size().y) <= widest ? picture : nullptr;
    } catch (const std::exception& error) {
        Debug::LogWarning("a player's picture: ", error.what());
        return nullptr;
    }
}

TexturePtr FaceOf(const RoomPlayer& player) {
    static std::map<std::string, std::pair<RoomBytes, TexturePtr>> faces; // by the players' ids, as they were told
    const RoomBytes told = PlayerKeys::Image.In(player.properties);
    auto& [bytes, picture] = faces[player.id];
    if (bytes != told) {
        bytes = told;
        picture = ReadPicture(told);
    }
    return picture ? picture : FlagOf(PlayerKeys::Country.In(player.properties));
}
