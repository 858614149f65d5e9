#include "tests/support/LineDriver.h"

static const Register<LineDriver> registerLineDriver;

void LineDriver::Follow(const char* line, bool closed) {
    isClosed = closed;
    passed = 0;
    marks.clear();
    if (const Object* const row = Object::Find(line))
        for (const Object* const mark : row->Children()) marks.push_back(mark->Position());
}

Vector3 LineDriver::Mark(int number) const {
    return marks[static_cast<std::size_t>(isClosed ? number % Count() : std::min(number, Count() - 1))];
}

// Steers for a point ahead; the sharper it lies to the side, the slower.
void LineDriver::OnFrame() {
    if (marks.empty()) return;
    const auto isNear = [&](int number) {
        const Vector3 way = Mark(number) - object.Position();
        return way.Length() < 7 || Dot(way, Mark(number + 1) - Mark(number)) < 0;
    };
    while (passed < Count() * 2 && isNear(passed)) ++passed;

    const auto bendTo = [&](int number) { // 1 / radius of the arc that leads there
        const Vector3 there = object.ToLocal(Mark(number));
        return 2 * there.x / std::max(there.x * there.x + there.z * there.z, 1.0f);
    };
    const float speed = m_CarControl->Speed();
    const float bend = std::max(std::abs(bendTo(passed + 1)), std::abs(bendTo(passed + 3)));
    const float wanted = std::min(topSpeed, std::sqrt(grip / std::max(bend, 0.001f)));
    m_CarControl->steerInput = std::clamp(bendTo(passed + 1) * 9, -1.0f, 1.0f);
    m_CarControl->motorInput = speed < wanted ? 0.8f : 0;
    m_CarControl->brakeInput = speed > wanted + 3 ? 0.6f : 0;
    m_CarControl->handbrakeInput = 0;
    m_CarControl->gearInput = 1;
}
