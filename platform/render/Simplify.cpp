#include "platform/render/Simplify.h"

#include <unordered_map>

// Corners are pulled on to a neighbour, the cheapest first. What that costs is the squared distance from all planes
// that met in the corners so far, which each point keeps as the sum of a quadratic form.

namespace {

struct Quadric {
    double xx = 0, xy = 0, xz = 0, xw = 0, yy = 0, yz = 0, yw = 0, zz = 0, zw = 0, ww = 0;

    void AddPlane(const Vector3& n, const Vector3& point) {
        const double x = n.x, y = n.y, z = n.z, w = -Dot(n, point);
        xx += x * x, xy += x * y, xz += x * z, xw += x * w, yy += y * y;
        yz += y * z, yw += y * w, zz += z * z, zw += z * w, ww += w * w;
    }
    void Add(const Quadric& b) {
        xx += b.xx, xy += b.xy, xz += b.xz, xw += b.xw, yy += b.yy;
        yz += b.yz, yw += b.yw, zz += b.zz, zw += b.zw, ww += b.ww;
    }
    double At(const Vector3& p) const {
        const double x = p.x, y = p.y, z = p.z;
        return x * (xx * x + 2 * (xy * y + xz * z + xw)) + y * (yy * y + 2 * (yz * z + yw)) + z * (zz * z + 2 * zw) +
               ww;
    }
};

class Simplifier {
public:
    Simplifier(const Mesh& mesh, float error, bool keepsPicture)
        : mesh(mesh),
          error(error),
          keepsPicture(keepsPicture && !mesh.uvs.empty()),
          indices(mesh.indices),
          pointOf(mesh.positions.size()) {
        FindPoints();
        AddPlanes();
    }

    std::shared_ptr<Mesh> Run() {
        for (int pass = 0; pass < 15; ++pass)
            if (!PullCorners(double(error) * error)) break;
        return std::make_shared<Mesh>(mesh.With(indices));
    }

private:
    using Index = std::uint32_t;
    struct Pull {
        double cost;
        Index from, to; // points
    };

    /// Corners at one place, which differ in normal or colour, are one point.
    void FindPoints() {
        const auto hash = [](const Vector3& p) {
            const auto bits = [](float value) { return std::size_t(std::bit_cast<std::uint32_t>(value + 0.0f)); };
            return (bits(p.x) * 73856093) ^ (bits(p.y) * 19349663) ^ (bits(p.z) * 83492791);
        };
        std::unordered_map<Vector3, Index, decltype(hash)> known(mesh.positions.size(), hash);
        for (Index corner = 0; corner < pointOf.size(); ++corner) {
            const auto [point, isNew] = known.try_emplace(mesh.positions[corner], Index(cornersOf.size()));
            if (isNew) cornersOf.emplace_back();
            pointOf[corner] = point->second;
            cornersOf[point->second].push_back(corner);
        }
        quadrics.resize(cornersOf.size());
    }

    const Vector3& Place(Index point) const { return mesh.positions[cornersOf[point].front()]; }

    /// Open edges count as walls that stand on them, and so do those round a leaf with two sides, or a white band.
    void AddPlanes() {
        struct Edge {
            int triangles = 0;
            Vector3 normals; // their sum
            Vector3 colors;  // the difference between both sides
            bool IsOpen() const {
                return triangles == 1 || (triangles == 2 && (normals.Length() < 0.1f || colors.Length() > 0.7f));
            }
        };
        std::unordered_map<std::uint64_t, Edge> edges(indices.size() / 2);
        const auto forEachEdge = [&](const auto& call) {
            for (std::size_t i = 0; i < indices.size(); i += 3)
                for (std::size_t k = 0; k < 3; ++k) {
                    const Index a = pointOf[indices[i + k]], b = pointOf[indices[i + (k + 1) % 3]];
                    call(i, a, b, std::uint64_t(std::min(a, b)) << 32 | std::max(a, b));
                }
        };
        forEachEdge([&](std::size_t triangle, Index, Index, std::uint64_t edge) {
            edges[edge].normals += Normal(triangle).Normalized();
            edges[edge].colors += ColorOf(indices[triangle]) * (edges[edge].triangles++ == 0 ? 1.0f : -1.0f);
        });
        forEachEdge([&](std::size_t triangle, Index a, Index b, std::uint64_t edge) {
            const Vector3 normal = Normal(triangle).Normalized();
            quadrics[a].AddPlane(normal, Place(a));
            if (!edges[edge].IsOpen()) return;
            const Vector3 wall = Cross(normal, Place(b) - Place(a)).Normalized();
            quadrics[a].AddPlane(wall, Place(a));
            quadrics[b].AddPlane(wall, Place(a));
        });
    }

    Vector3 ColorOf(Index corner) const {
        if (mesh.colors.empty()) return {};
        const Color& color = mesh.colors[corner];
        return {color.r, color.g, color.b};
    }

    Vector3 Normal(std::size_t triangle) const {
        const Vector3 &a = mesh.positions[indices[triangle]], &b = mesh.positions[indices[triangle + 1]],
                      &c = mesh.positions[indices[triangle + 2]];
        return Cross(b - a, c - a);
    }

    /// One round over all edges. False when nothing was left to pull.
    bool PullCorners(double highestCost) {
        trianglesOf.resize(cornersOf.size());
        for (auto& triangles : trianglesOf) triangles.clear(); // each keeps its memory for the next round
        pulls.clear();
        for (std::size_t i = 0; i < indices.size(); i += 3)
            for (std::size_t k = 0; k < 3; ++k) {
                const Index a = pointOf[indices[i + k]], b = pointOf[indices[i + (k + 1) % 3]];
                trianglesOf[a].push_back(i);
                Quadric both = quadrics[a];
                both.Add(quadrics[b]);
                const double toB = both.At(Place(b)), toA = both.At(Place(a));
                const Pull pull = toB < toA ? Pull{toB, a, b} : Pull{toA, b, a};
                if (pull.cost <= highestCost) pulls.push_back(pull);
            }
        std::ranges::sort(pulls, std::less<>(), &Pull::cost);

        std::vector<bool> isTouched(cornersOf.size()); // in this round
        bool hasPulled = false;
        for (const Pull& pull : pulls) {
            if (isTouched[pull.from] || isTouched[pull.to] || TurnsOver(pull, trianglesOf[pull.from]) ||
                StretchesPicture(pull, trianglesOf[pull.from]) || SmearsPaint(pull, trianglesOf[pull.from]))
                continue;
            for (const std::size_t triangle : trianglesOf[pull.from])
                for (std::size_t k = triangle; k < triangle + 3; ++k) {
                    isTouched[pointOf[indices[k]]] = true;
                    if (pointOf[indices[k]] == pull.from) indices[k] = MostAlike(indices[k], pull.to);
                }
            isTouched[pull.to] = hasPulled = true;
            quadrics[pull.to].Add(quadrics[pull.from]);
        }
        RemoveFlat();
        return hasPulled;
    }

    bool TurnsOver(const Pull& pull, const std::vector<std::size_t>& triangles) const {
        return std::ranges::any_of(triangles, [&](std::size_t triangle) {
            Vector3 corners[3];
            for (std::size_t k = 0; k < 3; ++k) {
                const Index point = pointOf[indices[triangle + k]];
                if (point == pull.to) return false; // it vanishes
                corners[k] = Place(point == pull.from ? pull.to : point);
            }
            const Vector3 before = Normal(triangle), after = Cross(corners[1] - corners[0], corners[2] - corners[0]);
            return Dot(before, after) <= 0.3f * before.Length() * after.Length();
        });
    }

    /// Whether the picture on a triangle would slide over the surface, as it does where another part of it begins.
    bool StretchesPicture(const Pull& pull, const std::vector<std::size_t>& triangles) const {
        if (!keepsPicture) return false;
        return std::ranges::any_of(triangles, [&](std::size_t triangle) {
            const Index corners[] = {indices[triangle], indices[triangle + 1], indices[triangle + 2]};
            const Index* const moved = std::ranges::find(corners, pull.from, [&](Index c) { return pointOf[c]; });
            if (std::ranges::find(corners, pull.to, [&](Index c) { return pointOf[c]; }) != std::end(corners))
                return false; // it vanishes

            const Vector3 &a = mesh.positions[corners[0]], &b = mesh.positions[corners[1]],
                          &c = mesh.positions[corners[2]];
            const Vector2 &uvA = mesh.uvs[corners[0]], uvB = mesh.uvs[corners[1]] - uvA,
                          uvC = mesh.uvs[corners[2]] - uvA;
            const Vector3 normal = Normal(triangle);
            const float area = Dot(normal, normal);
            if (area < 1e-12f) return false;
            const Vector3 to = Place(pull.to) - a;
            const float alongB = Dot(Cross(to, c - a), normal) / area, alongC = Dot(Cross(b - a, to), normal) / area;
            const Vector2 expected = uvA + uvB * alongB + uvC * alongC;
            const float uvArea = std::abs(uvB.x * uvC.y - uvB.y * uvC.x);
            const float metres = std::sqrt(std::sqrt(area) / std::max(uvArea, 1e-8f)); // that the picture covers
            return Distance(expected, mesh.uvs[MostAlike(*moved, pull.to)]) * metres > error * 3;
        });
    }

    /// Whether a triangle would take another colour into its own.
    bool SmearsPaint(const Pull& pull, const std::vector<std::size_t>& triangles) const {
        if (mesh.colors.empty()) return false;
        return std::ranges::any_of(triangles, [&](std::size_t triangle) {
            const Index corners[] = {indices[triangle], indices[triangle + 1], indices[triangle + 2]};
            const auto place = [&](Index corner) { return pointOf[corner]; };
            if (std::ranges::find(corners, pull.to, place) != std::end(corners)) return false; // it vanishes
            const Index moved = *std::ranges::find(corners, pull.from, place);
            return (ColorOf(moved) - ColorOf(MostAlike(moved, pull.to))).Length() > 0.7f;
        });
    }

    Index MostAlike(Index corner, Index point) const {
        const auto difference = [&](Index other) {
            float sum = 0;
            if (!mesh.normals.empty()) sum += Distance(mesh.normals[corner], mesh.normals[other]);
            if (!mesh.uvs.empty()) sum += Distance(mesh.uvs[corner], mesh.uvs[other]);
            if (!mesh.colors.empty()) sum += std::abs(mesh.colors[corner].g - mesh.colors[other].g);
            return sum;
        };
        return *std::ranges::min_element(cornersOf[point], std::less<>(), difference);
    }

    void RemoveFlat() {
        std::size_t kept = 0;
        for (std::size_t i = 0; i < indices.size(); i += 3) {
            const Index a = pointOf[indices[i]], b = pointOf[indices[i + 1]], c = pointOf[indices[i + 2]];
            if (a == b || b == c || a == c) continue;
            std::copy_n(&indices[i], 3, &indices[kept]);
            kept += 3;
        }
        indices.resize(kept);
    }

    const Mesh& mesh;
    const float error; // metres
    const bool keepsPicture;
    std::vector<Index> indices;
    std::vector<Index> pointOf;                        // by corner
    std::vector<std::vector<Index>> cornersOf;         // by point
    std::vector<Quadric> quadrics;                     // by point
    std::vector<std::vector<std::size_t>> trianglesOf; // by point
    std::vector<Pull> pulls;
};

} // namespace

std::shared_ptr<Mesh> Simplify(const Mesh& mesh, float error, bool keepsPicture) {
    return Simplifier(mesh, error, keepsPicture).Run();
}

const Mesh& Simplified(const Mesh& mesh, float error, bool keepsPicture) {
    auto& known = mesh.coarse[error];
    if (!known) known = Simplify(mesh, error, keepsPicture);
    return *known;
}
