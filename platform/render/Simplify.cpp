#include "platform/render/Simplify.h"

#include <numeric>
#include <span>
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

using Index = std::uint32_t;

/// What lies at each point, all in one list: a list for each point would take longer than all the rest.
class AtPoints {
public:
    /// Takes the numbers below `count`. With a step of 3 the first of each three stands for the others, too.
    template <class PointOf>
    void Set(std::size_t points, std::size_t count, const PointOf& pointOf, Index step = 1) {
        ends.assign(points + 1, 0);
        for (Index i = 0; i < count; ++i) ++ends[pointOf(i) + 1];
        std::partial_sum(ends.begin(), ends.end(), ends.begin()); // until the next line they are where points begin
        numbers.resize(count);
        for (Index i = 0; i < count; ++i) numbers[ends[pointOf(i)]++] = i - i % step;
    }
    std::span<const Index> operator[](Index point) const {
        const Index begin = point == 0 ? 0 : ends[point - 1];
        return {numbers.data() + begin, ends[point] - begin};
    }

private:
    std::vector<Index> numbers, ends;
};

class Simplifier {
public:
    Simplifier(const Mesh& mesh, float error, bool keepsPicture, bool isGround)
        : mesh(mesh),
          error(error),
          keepsPicture(keepsPicture && !mesh.uvs.empty()),
          isGround(isGround),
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
        for (Index corner = 0; corner < pointOf.size(); ++corner)
            pointOf[corner] = known.try_emplace(mesh.positions[corner], Index(known.size())).first->second;
        cornersOf.Set(known.size(), pointOf.size(), [this](Index corner) { return pointOf[corner]; });
        quadrics.resize(known.size());
    }

    const Vector3& Place(Index point) const { return mesh.positions[cornersOf[point].front()]; }

    /// Open edges count as walls that stand on them, and so do those round a leaf, a thin fin or a white band.
    void AddPlanes() {
        struct Edge {
            int triangles = 0;
            Vector3 normals; // their sum
            Vector3 colors;  // the difference between both sides
            bool IsOpen() const {
                return triangles == 1 || (triangles == 2 && (normals.Length() < 0.5f || colors.Length() > 0.7f));
            }
        };
        std::unordered_map<std::uint64_t, Edge> edges(indices.size() / 2);
        const auto forEachEdge = [&](const auto& call) {
            for (std::size_t i = 0; i < indices.size(); i += 3) {
                const Vector3 normal = Normal(i).Normalized();
                for (std::size_t k = 0; k < 3; ++k) {
                    const Index a = pointOf[indices[i + k]], b = pointOf[indices[i + (k + 1) % 3]];
                    call(i, normal, a, b, edges[std::uint64_t(std::min(a, b)) << 32 | std::max(a, b)]);
                }
            }
        };
        forEachEdge([&](std::size_t triangle, const Vector3& normal, Index, Index, Edge& edge) {
            edge.normals += normal;
            edge.colors += ColorOf(indices[triangle]) * (edge.triangles++ == 0 ? 1.0f : -1.0f);
        });
        forEachEdge([&](std::size_t, const Vector3& normal, Index a, Index b, const Edge& edge) {
            quadrics[a].AddPlane(normal, Place(a));
            if (!edge.IsOpen()) return;
            const Vector3 wall = Cross(normal, Place(b) - Place(a)).Normalized();
            for (const Index end : {a, b}) {
                quadrics[end].AddPlane(wall, Place(a));
                if (isGround) quadrics[end].AddPlane(normal * 4, Place(a));
            }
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
        trianglesOf.Set(
            quadrics.size(), indices.size(), [this](Index i) { return pointOf[indices[i]]; }, 3);
        pulls.clear();
        for (std::size_t i = 0; i < indices.size(); i += 3)
            for (std::size_t k = 0; k < 3; ++k) {
                const Index a = pointOf[indices[i + k]], b = pointOf[indices[i + (k + 1) % 3]];
                Quadric both = quadrics[a];
                both.Add(quadrics[b]);
                const double toB = both.At(Place(b)), toA = both.At(Place(a));
                const Pull pull = toB < toA ? Pull{toB, a, b} : Pull{toA, b, a};
                if (pull.cost <= highestCost) pulls.push_back(pull);
            }
        std::ranges::sort(pulls, std::less<>(), &Pull::cost);

        std::vector<bool> isTouched(quadrics.size()); // in this round
        bool hasPulled = false;
        for (const Pull& pull : pulls) {
            if (isTouched[pull.from] || isTouched[pull.to] || Spoils(pull)) continue;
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

    /// Whether a triangle that is left would look wrong.
    bool Spoils(const Pull& pull) const {
        return std::ranges::any_of(trianglesOf[pull.from], [&](std::size_t triangle) {
            const std::span corners(&indices[triangle], 3);
            const auto place = [&](Index corner) { return pointOf[corner]; };
            if (std::ranges::find(corners, pull.to, place) != corners.end()) return false; // it vanishes
            if (TurnsOver(triangle, pull)) return true;
            const Index before = *std::ranges::find(corners, pull.from, place), after = MostAlike(before, pull.to);
            const bool smearsPaint = (ColorOf(before) - ColorOf(after)).Length() > 0.7f;
            return smearsPaint || (isGround && SpreadsShade(triangle, after)) ||
                   (keepsPicture && StretchesPicture(triangle, after));
        });
    }

    bool TurnsOver(std::size_t triangle, const Pull& pull) const {
        const auto placeOf = [&](std::size_t corner) {
            const Index point = pointOf[indices[corner]];
            return Place(point == pull.from ? pull.to : point);
        };
        const Vector3 a = placeOf(triangle), b = placeOf(triangle + 1), c = placeOf(triangle + 2);
        const Vector3 before = Normal(triangle), after = Cross(b - a, c - a);
        return Dot(before, after) <= 0.3f * before.Length() * after.Length();
    }

    /// Where a corner lies on a triangle's plane, by the sides that begin in its first corner; nothing for a thin one.
    std::optional<Vector2> ByTheSides(std::size_t triangle, Index corner) const {
        const Vector3& a = mesh.positions[indices[triangle]];
        const Vector3 toB = mesh.positions[indices[triangle + 1]] - a, toC = mesh.positions[indices[triangle + 2]] - a;
        const Vector3 normal = Normal(triangle), to = mesh.positions[corner] - a;
        const float area = Dot(normal, normal);
        if (area < 1e-12f) return {};
        return Vector2(Dot(Cross(to, toC), normal), Dot(Cross(toB, to), normal)) / area;
    }

    /// Whether the shade of a house would reach farther over the road, or less far.
    bool SpreadsShade(std::size_t triangle, Index corner) const {
        const auto place = ByTheSides(triangle, corner);
        if (!place || mesh.colors.empty()) return false;
        const Vector3 a = ColorOf(indices[triangle]), toB = ColorOf(indices[triangle + 1]) - a,
                      toC = ColorOf(indices[triangle + 2]) - a;
        return Distance(a + toB * place->x + toC * place->y, ColorOf(corner)) > 0.25f;
    }

    /// Whether the picture on a triangle that reaches to this corner would slide over the surface, as it does where
    /// another part of it begins.
    bool StretchesPicture(std::size_t triangle, Index corner) const {
        const auto place = ByTheSides(triangle, corner);
        if (!place) return false;
        const Vector2 &uvA = mesh.uvs[indices[triangle]], uvB = mesh.uvs[indices[triangle + 1]] - uvA,
                      uvC = mesh.uvs[indices[triangle + 2]] - uvA;
        const Vector2 expected = uvA + uvB * place->x + uvC * place->y;
        const float uvArea = std::abs(uvB.x * uvC.y - uvB.y * uvC.x);
        const float metres = std::sqrt(Normal(triangle).Length() / std::max(uvArea, 1e-8f)); // that the picture covers
        return Distance(expected, mesh.uvs[corner]) * metres > error * 3;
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
    const bool keepsPicture, isGround;
    std::vector<Index> indices;
    std::vector<Index> pointOf;      // by corner
    AtPoints cornersOf, trianglesOf; // a triangle is told by its place in `indices`
    std::vector<Quadric> quadrics;   // by point
    std::vector<Pull> pulls;
};

} // namespace

std::shared_ptr<Mesh> Simplify(const Mesh& mesh, float error, bool keepsPicture, bool isGround) {
    return Simplifier(mesh, error, keepsPicture, isGround).Run();
}

const Mesh& Simplified(const Mesh& mesh, float error, bool keepsPicture, bool isGround) {
    auto& known = mesh.coarse[error];
    if (!known) known = Simplify(mesh, error, keepsPicture, isGround);
    return *known;
}
