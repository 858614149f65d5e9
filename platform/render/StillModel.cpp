#include "platform/render/StillModel.h"

static const Register<StillModel> registerStillModel;

using Square = std::pair<int, int>;

/// What of a part lies in each square of so many metres. Streets and rows of houses reach through many; a single triangle
/// as large as that has a square of its own.
static std::map<Square, MeshPtr> Cut(const StillModel::Part& part, float side) {
    const Mesh& mesh = *part.shown.mesh;
    const auto squareOf = [&](const Bounds& box) {
        const Vector3 middle = (part.pose.position + part.pose.rotation * Scale(box.Middle(), part.scale)) / side;
        return Square(std::floor(middle.x), std::floor(middle.z));
    };
    const auto fits = [&](const Bounds& box) { return Scale(box.HalfSize(), part.scale).Length() < side; };
    if (fits(mesh.bounds)) return {{squareOf(mesh.bounds), part.shown.mesh}};

    std::map<Square, std::vector<std::uint32_t>> triangles;
    for (std::size_t i = 0; i < mesh.indices.size(); i += 3) {
        Bounds box;
        for (std::size_t k = i; k < i + 3; ++k) box.Add(mesh.positions[mesh.indices[k]]);
        auto& square = triangles[fits(box) ? squareOf(box) : Square(INT_MAX, 0)];
        square.insert(square.end(), &mesh.indices[i], &mesh.indices[i] + 3);
    }
    std::map<Square, MeshPtr> meshes;
    for (const auto& [square, corners] : triangles) meshes[square] = std::make_shared<Mesh>(mesh.With(corners));
    return meshes;
}

MeshJoiner StillModel::Join(bool simple) const {
    MeshJoiner joiner(simple ? MeshJoiner::Detail::Level : MeshJoiner::Detail::Full);
    for (const Part& part : parts)
        for (const auto& [square, mesh] : Cut(part, simple ? 90 : 60))
            joiner.Add({mesh, part.shown.material}, Color::White, part.pose, part.scale, square);
    joiner.Finish();
    return joiner;
}

void StillModel::AddTo(DrawList& list) {
    if (!joined || isSimple != list.isSimple) {
        isSimple = list.isSimple;
        joined = Join(isSimple);
        for (const Part& part : parts) list.outgoing.push_back(std::exchange(part.shown.mesh->coarse, {}));
    }
    joined->AddTo(list,
                  {.pose = object.WorldPose(), .scale = object.WorldScale(), .layer = object.layer, .isStill = true});
}
