#pragma once

#include "platform/render/DrawList.h"

#include <string_view>

/// Writes for the world: on a wall, on a number plate or floating over a car, with letters of that size in metres. The
/// text's middle lies at the pose's origin; it reads along x. Keep the result and add it to each frame's DrawList::loose.
LooseBatch MakeWorldText(std::string_view role, std::string_view text, float size, const Pose& pose,
                         const Color& color = {});
