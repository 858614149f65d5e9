#pragma once

#include "game/core/data/Catalogue.h"
#include "platform/base/Math.h"

/// A way painted on the ground, to be driven sideways. It is cut into lines of equal length; each has a heading that a
/// car sliding along it should have.
struct DriftPath {
    static constexpr const char *table = "driftPaths", *kind = "DriftPath";

    std::string name; // of the difficulty that it is chosen by
    std::string track;
    std::vector<Vector3> marks; // it goes smoothly through these
    float exact = 1;            // metres to either side that count as on the line
    float width = 5;            // from where on one has left it
    float duration = 12;        // seconds that a good driver takes
    int goal = 30;              // points that open the next one
    float rivalSpeed = 15;      // m/s, of the opponent who drives ahead

    struct Line {
        Vector3 from, to;
        float slide = 0; // degrees that the car's nose should point into the bend, positive to the right
    };
    std::vector<Line> Lines() const;

    static void Describe(Description<DriftPath>& path);
};
using DriftPaths = Catalogue<DriftPath>;

/// An attempt to drive a path: follow the car, and ask. Who leaves the path begins anew a moment later.
class PathRun {
public:
    enum State { Waiting, Driving, Left, Finished } state = Waiting;

    struct DrivenLine {
        float least = 1, most = 0; // error, 0 to 1
        float time = 0;            // when the car was last on it

        float Perfection() const { return 1 - (least + most) / 2; }
    };
    std::vector<DrivenLine> driven; // the path's first ones

    /// In its own game, who passes beside its start has left it, too; others may have come for something else.
    void Follow(const DriftPath& path, const std::vector<DriftPath::Line>& lines, const Pose& car, float now,
                bool isGame = false);

    float Seconds() const { return driven.empty() ? 0 : driven.back().time - startTime; }

    /// 100 for a whole path without an error in the time that it should take; more for who is faster. They are won
    /// where one has to slide.
    int Points(const DriftPath& path, const std::vector<DriftPath::Line>& lines) const;

private:
    float startTime = 0;
};

/// What a player has reached: which paths are open to him, and his best points on each.
namespace PathProgress {
bool IsOpen(const DriftPath& path); // the first one always is
void Unlock(const DriftPath& path);
int Best(const DriftPath& path);
bool Keep(const DriftPath& path, int points);  // whether they are his best
const DriftPath* After(const DriftPath& path); // null after the last one
const DriftPath& Newest();                     // of those that are open
} // namespace PathProgress
