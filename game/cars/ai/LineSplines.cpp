#include "game/cars/ai/LineSplines.h"

template <class T>
Spline<T>::Spline(const std::vector<T>& path, bool closedPath) : closedPath(closedPath) {
    const std::size_t count = path.size();
    if (count < 2) return;
    controlPoints.reserve(count + 3);
    controlPoints.push_back(closedPath ? path.back() : path[0] * 2 - path[1]);
    controlPoints.insert(controlPoints.end(), path.begin(), path.end());
    if (closedPath) controlPoints.insert(controlPoints.end(), {path[0], path[1]});
    else controlPoints.push_back(path[count - 1] * 2 - path[count - 2]);
}

template <class T>
T Spline<T>::Interpolate(float t) const {
    if (controlPoints.empty()) return {};
    if (closedPath && (t < 0 || t > 1)) t -= std::floor(t);
    const int segments = int(controlPoints.size()) - 3;
    const float s = t * float(segments);
    const int segment = std::clamp(int(std::floor(s)), 0, segments - 1);
    const float u = s - float(segment);
    const T* const p = &controlPoints[std::size_t(segment)];
    const auto value = (p[1] * 2 + (p[2] - p[0]) * u + (p[0] * 2 - p[1] * 5 + p[2] * 4 - p[3]) * (u * u) +
                        (p[1] * 3 - p[0] - p[2] * 3 + p[3]) * (u * u * u)) *
                       0.5f;
    if constexpr (std::is_integral_v<T>) return T(std::nearbyint(value));
    else return value;
}

static float Distance(float a, float b) { return std::abs(a - b); } // of whole numbers, too

template <class T>
float Spline<T>::GetDistance(float t1, float t2, int subdivisions) const {
    float length = 0;
    T last = Interpolate(t1);
    for (int i = 1; i <= subdivisions && t1 < t2; ++i) {
        const T next = Interpolate(Lerp(t1, t2, float(i) / float(subdivisions)));
        length += Distance(last, next);
        last = next;
    }
    return length;
}

template class Spline<Vector3>;
template class Spline<float>;
template class Spline<int>;

float AngularInterpolation::Interpolate(float t) const {
    if (angles.empty()) return 0;
    const std::size_t count = angles.size(), segments = closedPath ? count : std::max<std::size_t>(count - 1, 1);
    t = closedPath ? t - std::floor(t) : Clamp01(t);
    const float place = t * float(segments);
    const std::size_t from = std::min(std::size_t(place), segments - 1);
    const float angle = angles[from], next = angles[(from + 1) % count];
    return angle + DeltaAngle(angle, next) * (place - float(from));
}

Quaternion InterpolateRotation(const Vector3Spline& way, float banking, float t) {
    constexpr float step = 0.00001f; // of the way
    const Vector3 ahead = way.Interpolate(t + step) - way.Interpolate(t - step);
    return Quaternion::Look(ahead) * Quaternion::Euler({0, 0, banking});
}

// ---- MathHelper ----

float MathHelper::GetAngle(const Vector3& first, const Vector3& second, const Vector3& normal) {
    return std::atan2(Dot(normal, Cross(first, second)), Dot(first, second)) * RadiansToDegrees;
}

float MathHelper::GetCircleRadius(const Pose& from, const Vector3& to) {
    const Vector3 way = to - from.position;
    const float angle = AngleBetween(from.rotation * Vector3::Forward, way) * DegreesToRadians;
    return std::abs(way.Length() * std::cos(angle) / std::sin(angle));
}

Vector3 MathHelper::GetCircleCenter(const Pose& from, const Vector3& to) {
    const float angle = GetAngle(from.rotation * Vector3::Forward, to - from.position, from.rotation * Vector3::Up);
    const Vector3 side = from.rotation * (angle >= 0 ? Vector3::Right : -Vector3::Right);
    return from.position + side * GetCircleRadius(from, to);
}

float MathHelper::GetArcDistance(const Pose& from, const Vector3& to) {
    const float radius = GetCircleRadius(from, to);
    if (!std::isfinite(radius)) return radius;
    const Vector3 center = GetCircleCenter(from, to);
    return radius * AngleBetween(from.position - center, to - center) * DegreesToRadians;
}

float MathHelper::GetMaxSpeed(float radius, float grip, float gravity) {
    return std::sqrt((std::isfinite(radius) ? radius : 10000) * grip * gravity);
}

float MathHelper::GetMaxSpeed(const Pose& from, const Vector3& to, float speedThere, float grip, float deceleration,
                              float gravity) {
    const float inTime = speedThere + GetArcDistance(from, to) * deceleration;
    return std::max(1.0f, std::min(inTime, GetMaxSpeed(GetCircleRadius(from, to), grip, gravity)));
}
