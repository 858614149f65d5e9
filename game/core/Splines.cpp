#include "game/core/Splines.h"

#include "platform/base/Numbers.h"

void BezierCurve::AddPoint(const Vector3& point) {
    points.push_back(point);
    pathLengthIsDirty = true;
}

void BezierCurve::UpdatePoint(int index, const Vector3& point) {
    if (index < 0 || index >= GetNumPoints()) return;
    points[index] = point;
    pathLengthIsDirty = true;
}

Vector3 BezierCurve::GetInterpolatedPoint(float t) const {
    if (points.empty()) return {};
    Vector3 result = points[0];
    for (const Vector3& point : points) result += (point - result) * t; // the first changes nothing
    return result;
}

float BezierCurve::PathLength() const {
    if (!pathLengthIsDirty) return pathLength;
    pathLengthIsDirty = false;
    pathLength = 0;
    Vector3 last = GetInterpolatedPoint(0);
    for (int i = 1; i < 500; ++i) {
        const Vector3 next = GetInterpolatedPoint(static_cast<float>(i) / 500);
        pathLength += Distance(last, next);
        last = next;
    }
    return pathLength;
}

void CatmullRomSplines::Append(Points& points, const Vector3& point) {
    const float distance = points.empty() ? 0 : points.back().distance + Distance(points.back().point, point);
    points.push_back({point, distance});
}

void CatmullRomSplines::MeasureShares(Points& points) {
    const float length = points.back().distance;
    for (CatmullRomPoint& point : points) point.dt = length > 0 ? point.distance / length : 0;
}

void CatmullRomSplines::AddPoint(const Vector3& point) {
    Append(vp, point);
    MeasureShares(vp);
}

/// The last point before the first one that lies beyond t.
int CatmullRomSplines::FindSegment(const Points& points, float t) {
    const auto beyond = std::ranges::find_if(points, [t](const CatmullRomPoint& point) { return point.dt > t; });
    return std::max(0, static_cast<int>(beyond - points.begin()) - 1);
}

Vector3 CatmullRomSplines::Between(int index, float t) const {
    const auto point = [&](int i) { return vp[std::clamp(i, 0, GetNumPoints() - 1)].point; };
    const float t2 = t * t, t3 = t2 * t;
    return point(index - 1) * (0.5f * (-t + 2 * t2 - t3)) + point(index) * (0.5f * (2 - 5 * t2 + 3 * t3)) +
           point(index + 1) * (0.5f * (t + 4 * t2 - 3 * t3)) + point(index + 2) * (0.5f * (-t2 + t3));
}

Vector3 CatmullRomSplines::GetInterpolatedPoint(float t) const {
    if (vp.empty()) return {};
    const float step = 1 / static_cast<float>(vp.size());
    const int index = TruncateToInt(t / step);
    return Between(index, (t - step * static_cast<float>(index)) / step);
}

Vector3 CatmullRomSplines::GetInterpolatedPoint2(float t) const {
    if (vp.empty()) return {};
    const int index = FindSegment(vp, t);
    if (index + 1 == GetNumPoints()) return vp[index].point;
    return Between(index, (t - vp[index].dt) / (vp[index + 1].dt - vp[index].dt));
}

void CatmullRomSplines::Smooth(int segments) {
    if (segments < 1) return;
    smoothedVp.clear();
    for (int i = 0; i < segments; ++i)
        Append(smoothedVp, GetInterpolatedPoint2(static_cast<float>(i) / static_cast<float>(segments)));
    MeasureShares(smoothedVp);
}

Vector3 CatmullRomSplines::GetSmoothedPoint(float t) const {
    if (smoothedVp.empty()) return {};
    const int index = FindSegment(smoothedVp, t);
    const CatmullRomPoint& from = smoothedVp[index];
    if (index + 1 == static_cast<int>(smoothedVp.size())) return from.point;
    const CatmullRomPoint& to = smoothedVp[index + 1];
    return Lerp(from.point, to.point, (t - from.dt) / (to.dt - from.dt));
}
