#include "platform/render/MeshRenderer.h"

#include "platform/render/JoinedModel.h"
#include "platform/render/Simplify.h"

static const Register<MeshRenderer> registerMeshRenderer;

void MeshRenderer::Describe(Description<MeshRenderer>& renderer) {
    using R = MeshRenderer;
    renderer.Fields<&R::color, &R::glow, &R::castsShadow>();
}

Material* MeshRenderer::OwnMaterial(std::string_view name) {
    const auto worn = std::ranges::find(parts, name, [](const Model::Part& part) { return part.material->name; });
    if (worn == parts.end()) return nullptr;
    if (const auto own = ownMaterials.find(worn->material.get()); own != ownMaterials.end()) return own->second.get();

    const auto copy = std::make_shared<Material>(*worn->material);
    SetMaterial(name, copy);
    ownMaterials[copy.get()] = copy;
    return copy.get();
}

void MeshRenderer::SetMaterial(std::string_view name, MaterialPtr material) {
    for (Model::Part& part : parts)
        if (part.material->name == name) part.material = material;
}

Mesh& MeshRenderer::OwnMesh(std::size_t part) {
    MeshPtr& mesh = parts.at(part).mesh;
    if (const auto own = ownMeshes.find(mesh.get()); own != ownMeshes.end()) return *own->second;
    const auto copy = std::make_shared<Mesh>(*mesh);
    mesh = copy;
    ownMeshes[copy.get()] = copy;
    return *copy;
}

void MeshRenderer::ShareMesh(std::size_t part, MeshPtr mesh) {
    ownMeshes.erase(parts.at(part).mesh.get());
    parts[part].mesh = std::move(mesh);
}

Bounds MeshRenderer::LocalBounds() const {
    Bounds bounds;
    for (const Model::Part& part : parts) bounds.Add(part.mesh->bounds);
    return bounds;
}

static Model::Axes PlaceBone(const MeshRenderer::Bone& bone) {
    if (!bone.object) return bone.fromRest;
    const Object& object = *bone.object;
    const auto turn = [&](const Vector3& axis) { return object.Rotation() * Scale(axis, object.WorldScale()); };
    const Model::Axes& rest = bone.fromRest;
    return {turn(rest.x), turn(rest.y), turn(rest.z), object.Position() + turn(rest.origin)};
}

/// Drivers, helmets and things at the roadside have thousands of triangles that are seldom seen from near. What is lit,
/// such as the numbers on a dial, is there to be read.
static void MakeCoarse(MeshCopy& copy) {
    const Mesh& fine = *copy.mesh;
    const bool isLit = copy.material->glow != Color::Black;
    const bool hasPicture = copy.material->colorMap != nullptr;
    if (!isLit) copy.mesh = &Simplified(fine, 0.008f, hasPicture);
    copy.coarser = {{{&Simplified(fine, 0.04f, hasPicture), 8}, {&Simplified(fine, 0.12f, hasPicture), 25}}};
}

void MeshRenderer::AddTo(DrawList& list) {
    if (!list.isSimple || !joinedBy) AddParts(list);
}

void MeshRenderer::AddParts(DrawList& list) const {
    MeshCopy copy{.pose = object.WorldPose(),
                  .scale = object.WorldScale(),
                  .layer = object.layer,
                  .color = color,
                  .glow = glow,
                  .castsShadow = castsShadow};
    if (!bones.empty()) {
        copy.firstBone = int(list.bones.size());
        for (const Bone& bone : bones) list.bones.push_back(PlaceBone(bone));
    }
    for (const Model::Part& part : parts) {
        copy.mesh = part.mesh.get();
        copy.material = part.material.get();
        if (list.isSimple && ownMeshes.empty()) MakeCoarse(copy);
        list.meshes.push_back(copy);
    }
}
