#pragma once

#include "platform/render/Texture.h"

struct RoomPlayer;

/// His picture, or else the flag of his country.
TexturePtr FaceOf(const RoomPlayer& player);
