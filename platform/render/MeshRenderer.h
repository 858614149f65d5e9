#pragma once

#include "platform/render/Visible.h"

class JoinedModel;

/// Shows a mesh at its object. The template key "model" makes one for each node of a model that has something to show.
class MeshRenderer : public Visible {
public:
    std::vector<Model::Part> parts; // each with one material
    Color color;                    // multiplies the materials' colours
    float glow = 1;                 // strength of the light that the materials send out themselves
    bool castsShadow = true;

    /// This object's own copy of its material of that name, to change for it alone. Null when it wears none.
    Material* OwnMaterial(std::string_view name);

    /// Wears another material wherever it wore the one of that name.
    void SetMaterial(std::string_view name, MaterialPtr material);

    /// This object's own copy of a part's mesh, to dent or rebuild. Call its Changed() afterwards.
    Mesh& OwnMesh(std::size_t part = 0);

    /// Shows this mesh as that part, and lets go of its own copy.
    void ShareMesh(std::size_t part, MeshPtr mesh);

    Bounds LocalBounds() const; // around all parts

    /// Objects that move the mesh's corners, one for each bone of its skin; empty for a stiff mesh.
    struct Bone {
        Ref<Object> object;
        Model::Axes fromRest;
    };
    std::vector<Bone> bones;

    static void Describe(Description<MeshRenderer>& renderer);

    void AddTo(DrawList& list) override;

    // ---- For the JoinedModel that may draw it together with others ----
    Ref<JoinedModel> joinedBy;
    void AddParts(DrawList& list) const;

private:
    std::map<const Material*, std::shared_ptr<Material>> ownMaterials;
    std::map<const Mesh*, std::shared_ptr<Mesh>> ownMeshes;
};
