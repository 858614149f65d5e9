#include "platform/physics/SolidModel.h"

#include "platform/base/Kept.h"
#include "platform/base/Table.h"

static const Register<SolidModel> registerSolidModel;

namespace {

struct SolidRow {
    std::string model; // empty for all
    std::string part;
    std::string layer, surface;

    static void Describe(Description<SolidRow>& solid) {
        solid.Fields<&SolidRow::model, &SolidRow::part, &SolidRow::layer, &SolidRow::surface>();
    }
};
const RegisterTable<std::vector<SolidRow>> registerSolids("solids");

/// "house" in "collision_block_01_house_-5".
std::string_view LastWord(std::string_view name) {
    constexpr const char* between = "_-0123456789";
    const std::size_t end = name.find_last_not_of(between) + 1;
    const std::size_t start = name.find_last_of(between, end == 0 ? 0 : end - 1) + 1;
    return name.substr(start, end - start);
}

const SolidRow& FindRow(const std::vector<SolidRow>& rows, const Model& model, std::string_view part) {
    static const SolidRow other{"", "", "wall", ""};
    for (const SolidRow& row : rows)
        if (row.part == part && (row.model.empty() || row.model == model.name)) return row;
    return other;
}

/// Leaves out the faces that a solid part stands on: they lie in the ground and would draw bodies down into it.
void RemoveUnderside(Mesh& part) {
    const auto byHeight = [](const Vector3& a, const Vector3& b) { return a.y < b.y; };
    const float foot = std::ranges::min(part.positions, byHeight).y + 0.01f;
    std::vector<std::uint32_t> kept;
    for (std::size_t i = 0; i < part.indices.size(); i += 3) {
        const Vector3 &a = part.positions[part.indices[i]], &b = part.positions[part.indices[i + 1]],
                      &c = part.positions[part.indices[i + 2]];
        const bool facesDown = Cross(c - a, b - a).y < 0;
        if (facesDown && std::max({a.y, b.y, c.y}) < foot) continue;
        kept.insert(kept.end(), part.indices.begin() + i, part.indices.begin() + i + 3);
    }
    part.indices = std::move(kept);
}

constexpr std::size_t ManyCorners = 3 * 30'000;

std::vector<SolidGroup> Collect(const Model& model, const std::vector<SolidRow>& rows) {
    std::map<std::pair<std::string, std::string>, std::vector<Mesh>> meshes; // by layer and surface
    for (int i = 0; i < static_cast<int>(model.nodes.size()); ++i) {
        const Model::Node& node = model.nodes[i];
        if (!node.isSolid) continue;
        const SolidRow& row = FindRow(rows, model, LastWord(node.name));
        if (row.layer.empty()) continue;
        std::vector<Mesh>& ofKind = meshes[{row.layer, row.surface}];
        if (ofKind.empty() || ofKind.back().indices.size() > ManyCorners) ofKind.emplace_back();
        Mesh solid;
        for (const Model::Part& part : node.parts) solid.Append(*part.mesh, model.RestPose(i), model.RestScale(i));
        if (solid.positions.empty()) continue;
        RemoveUnderside(solid);
        ofKind.back().Append(solid, {});
    }
    std::vector<SolidGroup> groups;
    for (auto& [kind, ofKind] : meshes) {
        for (Mesh& mesh : ofKind) { // each is prepared on a thread of its own
            auto solid = std::make_shared<CollisionMesh>(std::move(mesh.positions), std::move(mesh.indices));
            solid->PrepareAhead();
            groups.push_back({kind.first, kind.second, std::move(solid)});
        }
    }
    return groups;
}

} // namespace

SolidGroups SolidGroupsOf(const Model& model) {
    static Kept<SolidGroups> known;
    return known.Find(model.name, [&] {
        return std::make_shared<const std::vector<SolidGroup>>(Collect(model, Table<std::vector<SolidRow>>("solids")));
    });
}

void SolidModel::OnCreate() {
    if (!model) return;
    const SolidGroups groups = SolidGroupsOf(*model);
    for (const SolidGroup& group : *groups) {
        Object& part = Object::Create(group.layer, &object);
        part.layer = Layer::Named(group.layer);
        auto& collider = part.Add<MeshCollider>();
        collider.mesh = group.mesh;
        if (!group.surface.empty()) collider.surface = FindSurface(group.surface);
    }
}
