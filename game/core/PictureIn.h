#pragma once

#include "platform/net/Web.h"
#include "platform/render/Texture.h"

/// A picture out of what a server answered, decoded on another thread. Null when it is none.
///
///     const WebReply reply = co_await WebRequest(address);
///     const TexturePtr picture = co_await PictureIn(reply);
class PictureIn : public WaitFor<TexturePtr> {
public:
    explicit PictureIn(const WebReply& reply);
};
