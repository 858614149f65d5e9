#pragma once

#include "platform/render/Texture.h"
#include "platform/scene/Event.h"

/// The players' faces.
class AvatarManager : public Component {
public:
    static inline TexturePtr myAvatarSmall, myAvatarMedium, myAvatarLarge; // none: the default picture
    static inline Event<> OnAvatarChanged;
};
