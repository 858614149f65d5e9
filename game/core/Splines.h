#pragma once

#include "platform/base/Math.h"

#include <vector>

/// A path that leaves its first point and ends in its last one, drawn towards those between. It is no true Bezier
/// curve, and its length is measured up to 0.998 of the way; flights are tuned for both.
class BezierCurve {
public:
    void AddPoint(const Vector3& point);
    void UpdatePoint(int index, const Vector3& point); // nothing happens when there is no such point
    int GetNumPoints() const { return static_cast<int>(points.size()); }
    const Vector3& GetPoint(int index) const { return points.at(index); }

    Vector3 GetInterpolatedPoint(float t) const; // 0 to 1
    float PathLength() const;

private:
    std::vector<Vector3> points;
    mutable float pathLength = 0;
    mutable bool pathLengthIsDirty = true;
};

/// A smooth path through all its points. `t` goes from 0 to 1.
class CatmullRomSplines {
public:
    void AddPoint(const Vector3& point);
    int GetNumPoints() const { return static_cast<int>(vp.size()); }
    const Vector3& GetPoint(int index) const { return vp.at(index).point; }
    float PathLength() const { return vp.empty() ? 0 : vp.back().distance; } // along straight lines

    /// Equal times from point to point. Of n points the last is reached at (n - 1) / n.
    Vector3 GetInterpolatedPoint(float t) const;

    /// Times as long as the ways between the points.
    Vector3 GetInterpolatedPoint2(float t) const;

    /// Makes a copy of so many points, which is quicker to follow by GetSmoothedPoint().
    void Smooth(int segments);
    Vector3 GetSmoothedPoint(float t) const;

private:
    struct CatmullRomPoint {
        Vector3 point;
        float distance = 0; // from the first point, along straight lines
        float dt = 0;       // the same as a share of the whole
    };
    using Points = std::vector<CatmullRomPoint>;

    static void Append(Points& points, const Vector3& point);
    static void MeasureShares(Points& points);
    static int FindSegment(const Points& points, float t);
    Vector3 Between(int index, float t) const; // a point and the next

    Points vp, smoothedVp;
};
