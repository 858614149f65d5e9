#include "game/world/level/ChangeLightmap.h"

#include "game/cars/addons/CarLights.h"
#include "game/cars/cameras/MiniMap.h"
#include "game/world/level/SceneParameters.h"
#include "platform/render/Sky.h"
#include "platform/render/StillModel.h"

static const Register<ChangeLightmap> registerChangeLightmap;

void ChangeLightmap::Describe(Description<ChangeLightmap>& light) {
    light.Fields<&ChangeLightmap::daylight, &ChangeLightmap::newLightmap, &ChangeLightmap::glowStrength>();
}

void ChangeLightmap::OnStart() {
    for (Sky* const sky : Object::FindAll<Sky>()) sky->daylight = daylight;
    LightWindows();
    SceneParameters::Instance().parameters.erase("Sun");
    for (Lights* const car : Object::FindAll<Lights>()) car->Reset();
    for (MiniMap* const map : Object::FindAll<MiniMap>()) map->DrawAnew();
}

void ChangeLightmap::LightWindows() const {
    std::map<MaterialPtr, MaterialPtr> lit;
    for (StillModel* const level : Object::FindAll<StillModel>()) {
        for (StillModel::Part& part : level->parts) {
            MaterialPtr& worn = part.shown.material;
            const auto light = newLightmap.find(worn->name);
            if (light == newLightmap.end()) continue;
            MaterialPtr& shining = lit[worn];
            if (!shining) {
                auto copy = std::make_shared<Material>(*worn);
                copy->glow = Color::White;
                copy->glowStrength = glowStrength;
                copy->glowMap = light->second;
                shining = std::move(copy);
            }
            worn = shining;
        }
        level->Changed();
    }
}
