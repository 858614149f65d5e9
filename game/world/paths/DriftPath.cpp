/*
 * Turns the marks of a path into short lines, follows a car along them, scores the drive and
 * stores what was reached. Steps spaces out the points, Lines gives each piece between them its
 * slide, and PathRun::Follow adds one entry to `driven` for each line the car gets to, in order,
 * so that entry i belongs to line i. Points weighs these entries. Follow and Points therefore need
 * the lines of the very path they are given, and the same ones throughout a run.
 */
#include "game/world/paths/DriftPath.h"

#include "game/cars/ai/LineSplines.h"
#include "game/core/storage/PlayerProgress.h"

static const RegisterTable<std::vector<DriftPath>> registerDriftPaths(DriftPath::table);

void DriftPath::Describe(Description<DriftPath>& path) {
    using P = DriftPath;
    path.Fields<&P::name, &P::track, &P::marks, &P::exact, &P::width, &P::duration, &P::goal, &P::rivalSpeed>();
}

// ---- The lines ----

/// Points on the way, equally far from each other.
static std::vector<Vector3> Steps(const std::vector<Vector3>& marks, float length) {
    const Vector3Spline way(marks, false);
    constexpr int samples = 2000;
    std::vector<Vector3> steps{marks.front()};
    for (int i = 1; i <= samples; ++i) {
        const Vector3 here = way.Interpolate(float(i) / samples);
        // Measured straight from the last point kept, so a step is as long as asked or a trifle
        // longer, and a shorter rest at the end is dropped.
        if (Distance(steps.back(), here) >= length) steps.push_back(here);
    }
    return steps;
}

std::vector<DriftPath::Line> DriftPath::Lines() const {
    constexpr float length = 2, widest = 35; // metres, degrees
    constexpr float slidePerBend = 19;       // degrees for each that the way turns on a metre
    constexpr std::size_t reach = 4;         // lines before and after, over which a slide begins and ends
    const std::vector<Vector3> steps = Steps(marks, length);
    std::vector<Line> lines;
    for (std::size_t i = 0; i + 1 < steps.size(); ++i) lines.push_back({steps[i], steps[i + 1]});
    const auto heading = [&](std::size_t line) { return Heading(lines[line].to - lines[line].from); };
    for (std::size_t i = 0; i < lines.size(); ++i) {
        // The window shrinks at both ends of the path; the comparison also keeps the unsigned
        // index from wrapping below zero.
        const std::size_t before = i > reach ? i - reach : 0, after = std::min(i + reach, lines.size() - 1);
        // In the middle the window spans 8 lines, 16 metres. A turn of 16 degrees over them is 1
        // degree a metre and gives a slide of 19; from about 1.85 degrees a metre on, the limit of
        // 35 holds.
        const float bend = DeltaAngle(heading(before), heading(after)) / (float(after - before) * length);
        lines[i].slide = std::clamp(bend * slidePerBend, -widest, widest);
    }
    return lines;
}

// ---- Driving them ----

/// How far along the line a place lies, as a share of it.
static float Along(const DriftPath::Line& line, const Vector3& place) {
    const Vector3 way = Horizontal(line.to - line.from);
    // Not clamped: below 0 the place lies before the line, above 1 beyond it. Height plays no
    // part.
    return Dot(Horizontal(place - line.from), way) / Dot(way, way);
}

static float DistanceTo(const DriftPath::Line& line, const Vector3& place) {
    return Horizontal(place - Lerp(line.from, line.to, Clamp01(Along(line, place)))).Length();
}

/// Half of it is being beside the line, half not sliding as one should.
static float ErrorOn(const DriftPath& path, const DriftPath::Line& line, const Pose& car) {
    constexpr float free = 12, worst = 34; // degrees
    // With exact 1 and width 5, a car 3 metres beside the line gets (3 - 1) / 4 = 0.5.
    const float beside = (DistanceTo(line, car.position) - path.exact) / (path.width - path.exact);
    const float wanted = Heading(line.to - line.from) + line.slide;
    const float turned = std::abs(DeltaAngle(wanted, Heading(car.rotation * Vector3::Forward)));
    // 23 degrees off the wanted heading give (23 - 12) / 22 = 0.5. Each half is clamped first, so
    // neither can outweigh or make up for the other.
    return (Clamp01(beside) + Clamp01((turned - free) / (worst - free))) / 2;
}

void PathRun::Follow(const DriftPath& path, const std::vector<DriftPath::Line>& lines, const Pose& car, float now,
                     bool isGame) {
    constexpr float pause = 1.2f, fastest = 70; // seconds, m/s
    // A finished run stays as it is until its owner replaces it. One that was left rests until the
    // pause since its last driven moment is over.
    if (state == Finished || (state == Left && now - driven.back().time < pause)) return;
    const bool isBeforeStart = Along(lines[0], car.position) < 0;
    // Rolling back over the start while still on the first line also begins anew, so the clock
    // runs from the last crossing.
    if (state == Left || (isBeforeStart && driven.size() == 1)) return void(*this = {});
    if (state == Waiting) {
        // In its own game a car far to the side gets past this line, and is found to have left
        // further down in the same call.
        if (isBeforeStart || (!isGame && DistanceTo(lines[0], car.position) > path.width)) return;
        state = Driving;
        startTime = now;
        // From here on `driven` has at least one entry, which the code for the states after
        // Waiting relies on.
        driven.emplace_back();
    }
    // As far as a car can have come since it was last followed: after 0.1 seconds 5 + 7 = 12
    // metres. Whoever is farther off has jumped, and no error is noted for it.
    const float reach = path.width + fastest * (now - driven.back().time);
    if (DistanceTo(lines[driven.size() - 1], car.position) > reach) return void(state = Left); // through a gate
    const auto add = [&] {
        const float error = ErrorOn(path, lines[driven.size() - 1], car);
        DrivenLine& line = driven.back();
        // A fresh entry has least 1 and most 0, so the first error sets both.
        line = {std::min(line.least, error), std::max(line.most, error), now};
    };
    add();
    // One call may pass several lines when the car is fast. Each gets an error of its own, so no
    // entry is left without one.
    while (driven.size() < lines.size() &&
           DistanceTo(lines[driven.size()], car.position) < DistanceTo(lines[driven.size() - 1], car.position)) {
        driven.emplace_back();
        add();
    }
    // Being off the path is checked first, so nobody finishes from beside it. The run ends on
    // reaching the last line, not its far end.
    if (DistanceTo(lines[driven.size() - 1], car.position) > path.width) state = Left;
    else if (driven.size() == lines.size()) state = Finished;
}

int PathRun::Points(const DriftPath& path, const std::vector<DriftPath::Line>& lines) const {
    if (Seconds() <= 0) return 0;
    float perfect = 0, whole = 0;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const float worth = std::abs(lines[i].slide);
        whole += worth;
        if (i < driven.size()) perfect += worth * driven[i].Perfection();
    }
    // Half of the lines in 5 seconds, with a duration of 12, give 12 * 0.5 / 5 = 1.2.
    const float pace = path.duration * float(driven.size()) / float(lines.size()) / Seconds();
    // Lines not yet reached count in the whole but add nothing, so points build up along the way.
    // A perfect share of 0.5 at a pace of 1.2 makes 60.
    return int(std::lround(100 * perfect / whole * pace));
}

// ---- What the player has reached ----

static std::string KeyOf(const DriftPath& path) { return path.track + "_" + path.name + " Path_Status"; }

bool PathProgress::IsOpen(const DriftPath& path) {
    // Compares addresses, as After does: both need a path from the catalogue itself, not a copy of
    // one.
    return &path == &DriftPaths::All().front() || PlayerProgress::IsUnlocked(KeyOf(path));
}

void PathProgress::Unlock(const DriftPath& path) { PlayerProgress::UnlockLevel(KeyOf(path)); }

int PathProgress::Best(const DriftPath& path) {
    return int(std::lround(PlayerProgress::GetScoreForLevel(KeyOf(path))));
}

bool PathProgress::Keep(const DriftPath& path, int points) {
    if (points <= Best(path)) return false;
    PlayerProgress::SetScoreForLevel(KeyOf(path), float(points));
    return true;
}

const DriftPath* PathProgress::After(const DriftPath& path) {
    const std::vector<DriftPath>& all = DriftPaths::All();
    return &path == &all.back() ? nullptr : &path + 1;
}

const DriftPath& PathProgress::Newest() {
    const DriftPath* newest = &DriftPaths::All().front();
    // Stops at the first closed path, even if a later one were open.
    for (const DriftPath* next = newest; next && IsOpen(*next); next = After(*next)) newest = next;
    return *newest;
}
