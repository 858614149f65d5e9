/*
 * Draws the path's course as two strokes, one over the other. OnFill looks the path up by the name
 * of the parent object, and an unknown name leaves the canvas empty. Outline then fits the marks
 * into the unit square and AddLine turns them into quads.
 */
#include "game/world/paths/PathPicture.h"

#include "game/world/paths/DriftPath.h"
#include "platform/base/Colors.h"

static const Register<PathPicture> registerPathPicture;

/// Its marks from above, as large as fits into the unit square.
static std::vector<Vector2> Outline(const DriftPath& path) {
    constexpr float margin = 0.1f;
    Vector2 low(1e9f, 1e9f), high(-1e9f, -1e9f);
    for (const Vector3& mark : path.marks) {
        low = {std::min(low.x, mark.x), std::min(low.y, mark.z)};
        high = {std::max(high.x, mark.x), std::max(high.y, mark.z)};
    }
    const Vector2 middle = (low + high) * 0.5f;
    // One scale for both axes keeps the proportions: a path 200 wide and 100 deep gets 0.8 / 200 =
    // 0.004 and fills 0.8 by 0.4 around (0.5, -0.5).
    const float scale = (1 - 2 * margin) / std::max(high.x - low.x, high.y - low.y);
    std::vector<Vector2> outline;
    for (const Vector3& mark : path.marks)
        outline.push_back(Vector2(0.5f, -0.5f) + (Vector2(mark.x, mark.z) - middle) * scale);
    return outline;
}

static void AddLine(Canvas& canvas, const std::vector<Vector2>& points, float width, const Color& color) {
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        const Vector2 way = points[i + 1] - points[i];
        // Half the width long, so that side reaches from the middle of the stroke to its edge.
        const Vector2 along = way * (width / 2 / std::hypot(way.x, way.y)), side(-along.y, along.x);
        const Vector2 from = points[i] - along * 0.5f, to = points[i + 1] + along * 0.5f; // no gaps in bends
        canvas.AddShape(std::array{from + side, from - side, to - side, to + side}, color);
    }
}

void PathPicture::OnFill(Canvas& canvas) const {
    const DriftPath* const path = DriftPaths::GetDataOf(object.Parent()->name);
    if (!path) return;
    const std::vector<Vector2> outline = Outline(*path);
    AddLine(canvas, outline, 0.13f, ColorNamed("ink"));
    // Narrower and drawn second, so that 0.03 of ink stays visible on either side.
    AddLine(canvas, outline, 0.07f, ColorNamed(PathProgress::IsOpen(*path) ? "signal" : "haze"));
}
