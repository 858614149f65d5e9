#include "game/world/level/Cableway.h"

#include "platform/scene/Time.h"

static const Register<Cableway> registerCableway;

void Cableway::Describe(Description<Cableway>& way) {
    way.Fields<&Cableway::cabin, &Cableway::count, &Cableway::speed, &Cableway::rope>();
}

void Cableway::OnStart() {
    if (!rope || rope->Children().size() < 2) return Debug::LogError(object.name, " has no rope");
    for (const Object* point : rope->Children()) points.push_back(point->Position());
    points.push_back(points.front());
    passed = {0};
    for (std::size_t i = 1; i < points.size(); ++i)
        passed.push_back(passed.back() + Distance(points[i - 1], points[i]));
    for (int i = 0; i < count; ++i)
        if (Object* const made = Object::Spawn(cabin, {}, &object)) cabins.push_back(made);
    OnFrame();
}

void Cableway::OnFrame() {
    if (cabins.empty()) return;
    const float length = passed.back();
    travelled = std::fmod(travelled + speed * Time::Delta(), length);
    for (std::size_t i = 0; i < cabins.size(); ++i)
        if (cabins[i])
            cabins[i]->SetWorldPose(PlaceAt(std::fmod(travelled + length * float(i) / float(cabins.size()), length)));
}

Pose Cableway::PlaceAt(float way) const {
    const std::size_t next = std::clamp<std::size_t>(
        std::size_t(std::ranges::upper_bound(passed, way) - passed.begin()), 1, points.size() - 1);
    const Vector3 &from = points[next - 1], &to = points[next];
    const float share = (way - passed[next - 1]) / std::max(passed[next] - passed[next - 1], 0.001f);
    return {Lerp(from, to, share), Quaternion::Look({to.x - from.x, 0, to.z - from.z})};
}
