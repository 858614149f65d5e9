#pragma once

#include "platform/render/DrawList.h"

/// Puts parts that don't move against each other together into few meshes, one for each material. For quick drawing the
/// meshes are coarse, and materials without pictures become one that takes its colours from the corners.
class MeshJoiner {
public:
    enum class Detail { Full, Car, Level };
    explicit MeshJoiner(Detail detail) : detail(detail) {}

    /// Parts of another `square` are kept apart, so that only what is in sight needs drawing.
    void Add(const Model::Part& part, const Color& color, const Pose& pose, const Vector3& scale = Vector3::One,
             std::pair<int, int> square = {});
    void Finish();

    /// Does beforehand what takes Add() long with a car's mesh. For any thread.
    static void MakeCoarse(const Mesh& mesh, bool keepsPicture);

    void AddTo(DrawList& list, const MeshCopy& like) const;

private:
    struct Piece {
        MaterialPtr material;
        std::pair<int, int> square;
        std::vector<Mesh> meshes; // for the eye from near to far
    };
    Detail detail;
    std::vector<std::unique_ptr<Piece>> pieces;
};
