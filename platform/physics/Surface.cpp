#include "platform/physics/Surface.h"

#include "platform/base/Table.h"

#include <nlohmann/json.hpp>

static const RegisterTable<std::vector<Surface>> registerSurfaces("surfaces");

SurfacePtr FindSurface(std::string_view name) {
    static const std::vector<Surface> surfaces = Table<std::vector<Surface>>("surfaces"); // colliders point to them
    const auto found = std::ranges::find(surfaces, name, &Surface::name);
    if (found != surfaces.end()) return &*found;
    Debug::LogError("there is no surface \"", name, '"');
    return nullptr;
}

void ReadValue(const Json& json, SurfacePtr& surface, Object*) { surface = FindSurface(json.get<std::string>()); }
void WriteValue(Json& json, const SurfacePtr& surface) { json = surface ? surface->name : ""; }
