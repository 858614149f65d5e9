/*
 * Carries a row of children past a camera and puts those left too far away back in nearer places.
 * Each late frame applies the drift, measures the box around the children, wraps them by one
 * period and, with moveInPlace, takes everything back towards the start. MoveBack steers by the
 * position that OnStart recorded.
 */
#include "game/ui/widgets/EndlessList.h"

#include "platform/scene/Time.h"

static const Register<EndLessList> registerList;

void EndLessList::Describe(Description<EndLessList>& list) {
    list.Fields<&EndLessList::draggableCamera, &EndLessList::moveInPlace, &EndLessList::drift>();
}

void EndLessList::OnStart() {
    if (draggableCamera) start = draggableCamera->Position();
}

void EndLessList::OnLateFrame() {
    const auto& children = object.Children();
    // A single child has no spacing, and the period below would divide by zero.
    if (!draggableCamera || children.size() < 2) return;
    for (Object* child : children) child->SetPosition(child->Position() + drift * Time::Delta());
    Vector3 low = children.front()->Position(), high = low;
    for (const Object* child : children) {
        const Vector3& place = child->Position();
        low = {std::min(low.x, place.x), std::min(low.y, place.y), std::min(low.z, place.z)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y), std::max(high.z, place.z)};
    }
    const Vector3 length = high - low;
    // The box leaves out the gap after the last child, which the period adds: three children 10
    // apart have a length of 20 and a period of 30.
    const Vector3 period = length * (float(children.size()) / float(children.size() - 1));
    if (length.Length() == 0) return;
    Wrap(length, period);
    if (moveInPlace) MoveBack(period.Length() / 2);
}

void EndLessList::Wrap(const Vector3& length, const Vector3& period) const {
    const Vector3 eye = draggableCamera->Position();
    for (Object* child : object.Children()) {
        const Vector3 place = child->Position();
        if (Distance(place, eye) <= length.Length()) continue;
        const Vector3 ahead = place + period, behind = place - period;
        const Vector3& nearer = Distance(ahead, eye) < Distance(behind, eye) ? ahead : behind;
        // Moved only when that brings it nearer, so a child can't jump to and fro between two
        // equally distant places.
        if (Distance(nearer, eye) < Distance(place, eye)) child->SetPosition(nearer);
    }
}

void EndLessList::MoveBack(float step) const {
    const Vector3 eye = draggableCamera->Position(), way = start - eye;
    // With a step of 15 and 40 to go, ceil(2.67) - 1 = 2 steps cover 30 and leave 10. Camera and
    // children move by the same vector, so they keep their places relative to each other.
    const float steps = std::ceil(way.Length() / step) - 1; // until it is no farther away than one
    if (steps < 1) return;
    const Vector3 moved = way.Normalized() * (steps * step);
    draggableCamera->SetPosition(eye + moved);
    for (Object* child : object.Children()) child->SetPosition(child->Position() + moved);
}
