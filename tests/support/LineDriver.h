#pragma once

#include "game/cars/physics/CarExternalInput.h"

/// Drives along a row of marks in a level, such as a racing line, as fast as a careful driver dares.
class LineDriver : public CarExternalInput {
public:
    float topSpeed = 22; // metres per second
    float grip = 6;      // metres per second squared that it trusts in bends

    /// The children of the object with this name, in their order.
    void Follow(const char* line, bool isClosed);

    int Passed() const { return passed; } // marks
    int Count() const { return static_cast<int>(marks.size()); }

    void OnFrame() override;

private:
    Vector3 Mark(int number) const;

    std::vector<Vector3> marks;
    bool isClosed = false;
    int passed = 0;
};
