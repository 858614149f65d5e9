#pragma once

#include "platform/scene/Object.h"

/// Switches every object of that name below a root on or off. What lies below such an object is left as it is.
void EnableChildrenByName(Object& root, bool active, std::string_view name);
