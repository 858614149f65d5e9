#include "game/cars/addons/CarVanish.h"

#include "game/cars/addons/LampGlow.h"
#include "platform/render/GroundShade.h"
#include "platform/render/LightCone.h"
#include "platform/ui/WorldText.h"

static const Register<CarVanish> registerCarVanish;

void CarVanish::Describe(Description<CarVanish>& vanish) { vanish.Fields<&CarVanish::cloak, &CarVanish::uncloak>(); }

template <class Part>
static void Show(const Object& car, bool visible) {
    for (Part* const part : car.GetAllInChildren<Part>()) part->SetEnabled(visible);
}

void CarVanish::OnFrame() {
    if (!car || car->visible == visible) return;
    visible = car->visible;
    if (visible) Return();
    else Vanish();
    Show<GroundShade>(object, visible);
    Show<LampGlow>(object, visible);
    Show<LightCone>(object, visible);
    Show<WorldLabel>(object, visible); // on its plates
    Audio::PlayAt(visible ? uncloak : cloak, object.Position());
}

/// Keeps its name, by which others change what a part wears.
static MaterialPtr ClearLike(const Material& seen) {
    const auto clear = std::make_shared<Material>();
    clear->name = seen.name;
    clear->kind = Material::Kind::Glass;
    clear->color = Color(0.6f, 0.8f, 0.9f, 0.08f);
    clear->roughness = 0.06f;
    return clear;
}

void CarVanish::Vanish() {
    for (MeshRenderer* const renderer : object.GetAllInChildren<MeshRenderer>()) {
        Worn& usual = worn.emplace_back(Worn{*renderer, {}});
        for (Model::Part& part : renderer->parts) {
            usual.materials.push_back(part.material);
            part.material = ClearLike(*part.material);
        }
    }
}

void CarVanish::Return() {
    for (const Worn& usual : std::exchange(worn, {}))
        for (std::size_t i = 0; usual.renderer && i < usual.materials.size(); ++i)
            usual.renderer->parts[i].material = usual.materials[i];
}
