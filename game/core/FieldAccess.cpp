#include "game/core/FieldAccess.h"

#include "platform/base/Debug.h"

static float* Find(Component& component, std::string_view name) {
    float* field = component.FindFloat(name);
    if (!field) Debug::LogError("float property not found : ", name);
    return field;
}

float RXRef::GetComponentFValue(Component& component, std::string_view name) {
    const float* field = Find(component, name);
    return field ? *field : 0;
}

void RXRef::SetComponentFValue(Component& component, std::string_view name, float value) {
    if (float* field = Find(component, name)) *field = value;
}

std::vector<std::string> RXRef::GetAllFloats(const Component& component) { return component.Class().FloatNames(); }
