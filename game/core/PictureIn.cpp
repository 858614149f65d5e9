#include "game/core/PictureIn.h"

static TexturePtr Decoded(const WebReply& reply) {
    if (!reply.error.empty()) return nullptr;
    try {
        const std::span file(reinterpret_cast<const std::uint8_t*>(reply.body.data()), reply.body.size());
        return std::make_shared<Texture>(Image::Decode(file));
    } catch (const std::exception& error) {
        Debug::LogWarning("a server sent no picture: ", error.what());
        return nullptr;
    }
}

PictureIn::PictureIn(const WebReply& reply) {
    Workers::Run([reply, result = result] { result->Fill([&] { return Decoded(reply); }); });
}
