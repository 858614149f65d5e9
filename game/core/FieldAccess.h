#pragma once

#include "platform/scene/Component.h"

/// Reads and writes float fields that are named in data: "steerMax", or "ForwardWheelFriction.grip" for one within
/// another field. A name that leads nowhere is logged and reads 0.
class RXRef {
public:
    static float GetComponentFValue(Component& component, std::string_view name);
    static void SetComponentFValue(Component& component, std::string_view name, float value);
    static std::vector<std::string> GetAllFloats(const Component& component);
};
