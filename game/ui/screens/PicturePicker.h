#pragma once

#include "platform/render/Image.h"
#include "platform/scene/Component.h"

/// Lets the player choose one of his pictures, and sends "OnPicturePath" with its path to the receiver if he has.
Routine PickPicture(Ref<Object> receiver);

/// None when it can't be read, which the player is told.
std::optional<Image> ReadPicture(const std::string& path);
