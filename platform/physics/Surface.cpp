#include "platform/physics/Surface.h"

#include "platform/physics/ReadTable.h"

#include <nlohmann/json.hpp>

SurfacePtr FindSurface(std::string_view name) {
    static std::vector<Surface> surfaces; // read once, since colliders point to them
    if (surfaces.empty()) surfaces = ReadTableRows<Surface>("tables/surfaces");
    const auto found = std::ranges::find(surfaces, name, &Surface::name);
    if (found != surfaces.end()) return &*found;
    Debug::LogError("there is no surface \"", name, '"');
    return nullptr;
}

void ReadValue(const Json& json, SurfacePtr& surface, Object*) { surface = FindSurface(json.get<std::string>()); }
void WriteValue(Json& json, const SurfacePtr& surface) { json = surface ? surface->name : ""; }
