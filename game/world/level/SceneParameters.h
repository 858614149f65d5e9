#pragma once

#include "platform/render/Material.h"
#include "platform/scene/Only.h"

#include <variant>

/// How a level differs from others, for code that serves them all: "Snow" and "Sand" are the colour of its ground,
/// "Sun" means daylight, "NoTyreBurst" spares the tyres, "UseOneLocator" lets everybody in a room take the same cones.
class SceneParameters : public Component {
public:
    // By name. A name is looked for in this order.
    std::map<std::string, std::string> parameters;
    std::map<std::string, TexturePtr> textureParameters;
    std::map<std::string, Material> materialParameters;
    std::map<std::string, Color> colorParameter;

    int TurboSpeed = 0;        // m/s, added to every turbo's TurboVelocity
    bool Interstellar = false; // the ground is the inside of a ring

    /// That of the level. One without any answers no to every question.
    static SceneParameters& Instance();

    static bool ParamExist(std::string_view name);

    using Value = std::variant<std::monostate, std::string, TexturePtr, const Material*, Color>;
    static Value ParamValue(std::string_view name); // the first kind when there is none

    static void Describe(Description<SceneParameters>& parameters);
    void OnCreate() override;

private:
    static inline Only<SceneParameters> instance;
};

/// Wears the level's own material where its first one was.
class LoadSceneSpecificMaterial : public Component {
public:
    void OnStart() override;
};
