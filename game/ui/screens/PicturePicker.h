#pragma once

#include "platform/scene/Component.h"

/// Lets the player choose one of his pictures, and sends "OnPicturePath" with its path to the receiver if he has.
Routine PickPicture(Ref<Object> receiver);
