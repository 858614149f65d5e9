#pragma once

#include "platform/physics/CollisionMesh.h"

#include <btBulletCollisionCommon.h>

/// The triangles of a mesh at one scale, with the tree that finds them and what lies beyond their edges.
struct CollisionMesh::Prepared {
    Prepared(const CollisionMesh& mesh, const Vector3& scale);

    void Add(std::uint32_t a, std::uint32_t b, std::uint32_t c);
    void SortIntoSquares();

    /// Whether there may be triangles within these bounds. Most meshes of a level have none where a car is, and this
    /// says so sooner than the tree.
    bool MayReach(const btVector3& low, const btVector3& high) const;

    /// All triangles whose bounds touch these, some of them more than once. Where a wheel feels for the ground, that
    /// takes a third of what the tree does.
    void Visit(btTriangleCallback& visitor, const btVector3& low, const btVector3& high) const;

    std::vector<Vector3> points;
    std::vector<std::uint32_t> corners; // clockwise
    btTriangleIndexVertexArray arrays;
    btTriangleInfoMap edges;
    std::unique_ptr<btBvhTriangleMeshShape> first; // owns the tree

private:
    /// Seen from above, the mesh lies on so many squares by so many.
    static constexpr int Squares = 128;
    struct Area {
        int left, right, near, far;
    };
    Area AreaOf(const btVector3& low, const btVector3& high) const;

    struct Entry {
        int triangle, next; // of the same square; -1: none
    };
    std::vector<Entry> entries;
    std::vector<int> firstEntries; // by square
    btVector3 squaresPerMetre;
};

/// One collider's own view of a prepared mesh, which costs next to nothing. It is solid from the front only.
class MeshShape : public btBvhTriangleMeshShape {
public:
    explicit MeshShape(std::shared_ptr<const CollisionMesh::Prepared> prepared);

    /// See CollisionMesh::Prepared::Visit().
    void VisitTriangles(btTriangleCallback& visitor, const btVector3& low, const btVector3& high) const {
        prepared->Visit(visitor, low, high);
    }

    /// For Bullet, which asks what a convex shape with these bounds may touch.
    void processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const override;

    /// Whether something within these bounds that goes that way may come upon a triangle's front.
    bool FacesWay(const Vector3& way, const btVector3& low, const btVector3& high) const;

    /// Whether something that goes that way, in the mesh's space, comes upon the triangle from behind.
    bool IsFromBehind(int triangle, const Vector3& way) const;

private:
    const std::shared_ptr<const CollisionMesh::Prepared> prepared;
};
