#include "platform/render/StillModel.h"

static const Register<StillModel> registerStillModel;

void StillModel::Show(std::vector<Part> newParts) {
    parts = std::move(newParts);
    joined.clear();
}

void StillModel::Join() {
    constexpr float square = 60; // metres
    std::map<std::tuple<const Material*, int, int>, std::size_t> places;
    for (const Part& part : parts) {
        const Vector3 middle =
            part.pose.position + part.pose.rotation * Scale(part.shown.mesh->bounds.Middle(), part.scale);
        const auto [place, isNew] = places.try_emplace(
            {part.shown.material.get(), int(std::floor(middle.x / square)), int(std::floor(middle.z / square))},
            joined.size());
        if (isNew) joined.push_back({std::make_shared<Mesh>(), part.shown.material});
        joined[place->second].mesh->Append(*part.shown.mesh, part.pose, part.scale);
    }
    for (Joined& piece : joined) piece.mesh->Changed();
    parts.clear();
}

void StillModel::AddTo(DrawList& list) {
    if (!parts.empty()) Join();
    for (const Joined& piece : joined)
        list.meshes.push_back({.mesh = piece.mesh.get(),
                               .material = piece.material.get(),
                               .pose = object.WorldPose(),
                               .scale = object.WorldScale(),
                               .layer = object.layer});
}
