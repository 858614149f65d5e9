/*
 * Answers questions about a level by name, searching four maps in turn and returning the first
 * match as a variant. Code that asks needn't know whether the level has such a component, since
 * Instance makes an empty one when it is missing. LoadSceneSpecificMaterial asks the same way,
 * once, when it starts.
 */
#include "game/world/level/SceneParameters.h"

#include "platform/render/MeshRenderer.h"

static const Register<SceneParameters> registerSceneParameters;
static const Register<LoadSceneSpecificMaterial> registerLoadSceneSpecificMaterial;

void SceneParameters::Describe(Description<SceneParameters>& parameters) {
    using S = SceneParameters;
    parameters.Fields<&S::parameters, &S::textureParameters, &S::materialParameters, &S::colorParameter, &S::TurboSpeed,
                      &S::Interstellar>();
}

void SceneParameters::OnCreate() { instance = this; }

SceneParameters& SceneParameters::Instance() {
    // Add has to run OnCreate at once, because that sets the instance which the next line
    // dereferences.
    if (!instance) Object::Create("Scene Parameters").Add<SceneParameters>();
    return *instance;
}

SceneParameters::Value SceneParameters::ParamValue(std::string_view name) {
    const SceneParameters& level = Instance();
    const std::string key(name);
    if (const auto text = level.parameters.find(key); text != level.parameters.end()) return text->second;
    if (const auto texture = level.textureParameters.find(key); texture != level.textureParameters.end())
        return texture->second;
    // A pointer into the map, good only as long as the level's component and this entry live.
    if (const auto material = level.materialParameters.find(key); material != level.materialParameters.end())
        return &material->second;
    if (const auto color = level.colorParameter.find(key); color != level.colorParameter.end()) return color->second;
    return {};
}

bool SceneParameters::ParamExist(std::string_view name) { return ParamValue(name).index() != 0; }

void LoadSceneSpecificMaterial::OnStart() {
    MeshRenderer* const renderer = object.Get<MeshRenderer>();
    if (!renderer || renderer->parts.empty()) return;
    const auto value = SceneParameters::ParamValue("FuraiMaterial");
    const Material* const* material = std::get_if<const Material*>(&value);
    // The renderer gets a copy of its own, so it doesn't depend on the lifetime of the map's
    // entry.
    if (material) renderer->parts.front().material = std::make_shared<Material>(**material);
}
