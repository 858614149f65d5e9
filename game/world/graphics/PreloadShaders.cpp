#include "game/world/graphics/PreloadShaders.h"

#include "game/world/effects/Ambience.h"
#include "platform/scene/Time.h"

static const Register<PreloadShaders> registerPreloadShaders;

void PreloadShaders::OnStart() {
    constexpr double longEnough = 3; // seconds, in which the camera looks level at some time
    until = Time::Now() + longEnough;
    rectangle.positions = {{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}};
    rectangle.uvs = {{0, 1}, {0, 0}, {1, 0}, {1, 1}};
    rectangle.indices = {0, 1, 2, 2, 3, 0};
    rectangle.ComputeNormals();
    rectangle.Changed();
}

void PreloadShaders::AddTo(DrawList& list) {
    if (Time::Now() > until) return;
    const Pose eye = Onlooker();
    MeshCopy copy{.mesh = &rectangle,
                  .pose = {eye.position + eye.rotation * Vector3(0, -40, 200), eye.rotation},
                  .scale = Vector3::One * 3,
                  .layer = object.layer,
                  .castsShadow = false};
    for (const auto& [name, material] : shaders) {
        copy.material = &material;
        list.meshes.push_back(copy);
    }
}
