#include "benchmarks/Tracks.h"
#include "game/session/GameManager.h"
#include "platform/base/Random.h"
#include "platform/physics/Physics.h"
#include "platform/scene/Scene.h"
#include "platform/scene/Time.h"

#include <cstdio>
#include <deque>
#include <set>

// Walks from each track's start wherever a car fits, also over edges that it can only drop from. Prints how much ground
// that is, where it would drive through something that a player sees, and where it would fall for ever.
//
//     benchmark reach               all tracks
//     benchmark reach SkiVarnoRizid only there

namespace {

constexpr float step = 2, middle = 0.9f, halfWide = 0.6f; // metres: from place to place; of a car

/// Goes from place to place as a car could.
class Walker {
public:
    std::vector<Vector3> ghosts, holes; // where it passed through something, and where nothing is below

    /// The ground next to a place, if a car gets there.
    std::optional<Vector3> Go(const Vector3& from, const Vector3& way) {
        constexpr float steepest = 0.75f; // y of the normal
        const Vector3 start = from + Vector3::Up * middle;
        const auto ground = Physics::Raycast(start + way + Vector3::Up * step, -Vector3::Up, 500, solid);
        if (!ground) return Note(holes, from + way), std::nullopt;
        const Vector3 there = ground->point;
        const bool drops = there.y < from.y - step;
        const Vector3 line = drops ? way : there - from;
        if (IsBlocked(start, line)) return std::nullopt;
        if (there.y > from.y + step * 0.9f || ground->normal.y < steepest) return std::nullopt;
        const auto seen = Physics::Raycast(start, line, line.Length(), drawn);
        if (seen && std::abs(seen->normal.y) < 0.5f) Note(ghosts, seen->point);
        return there;
    }

private:
    const CastOptions solid{.layers = UsualLayers};
    const CastOptions walls{.layers = MaskOf("wall", "Buildings", "Ignore Collision Sparks", "Default")};
    const CastOptions drawn{.layers = MaskOf(pictureLayer), .triggers = Triggers::Hit};

    static void Note(std::vector<Vector3>& places, const Vector3& place) {
        constexpr float same = 8; // metres
        if (std::ranges::none_of(places, [&](const Vector3& known) { return Distance(known, place) < same; }))
            places.push_back(place);
    }

    bool IsBlocked(const Vector3& start, const Vector3& line) const {
        for (int turn = 0; turn < 360; turn += 45) { // a sphere that touches something doesn't see it
            const Vector3 side = Quaternion::Euler({0, float(turn), 0}) * Vector3::Forward;
            if (Physics::Raycast(start + line, side, halfWide, walls)) return true;
        }
        return Physics::SphereCast(start, halfWide, line, line.Length(), walls) ||
               Physics::Raycast(start, line, line.Length(), walls);
    }
};

void WalkAbout(const std::string& track) {
    GameLoop loop;
    GameManager::SetGameLogicType(""); // no session
    Random::Seed(1);
    Scene::Load(track);
    loop.RunFrame(Time::PhysicsStep);
    MakePictureSolid(false);

    Walker walk;
    std::set<std::array<int, 3>> known; // one place may lie above another
    std::deque<Vector3> next{Object::Find("carSpawnPoint")->Position()};
    while (!next.empty()) {
        const Vector3 place = next.front();
        next.pop_front();
        for (const Vector3& way : {Vector3{step, 0, 0}, {-step, 0, 0}, {0, 0, step}, {0, 0, -step}}) {
            const auto there = walk.Go(place, way);
            if (!there) continue;
            const auto cell = [](float at, float size) { return int(std::lround(at / size)); };
            if (known.insert({cell(there->x, step), cell(there->y, 4), cell(there->z, step)}).second)
                next.push_back(*there);
        }
    }
    std::printf("%-20s%10.0f%8zu%8zu\n", track.c_str(), float(known.size()) * step * step, walk.ghosts.size(),
                walk.holes.size());
    for (const Vector3& at : walk.ghosts)
        std::printf("    drives through something at %.0f %.0f %.0f\n", at.x, at.y, at.z);
    for (const Vector3& at : walk.holes) std::printf("    nothing below at %.0f %.0f %.0f\n", at.x, at.y, at.z);
    std::fflush(stdout);
}

} // namespace

static const Benchmark reach("reach from all starts", [] {
    std::printf("\n%-20s%10s%8s%8s\n", "", "m²", "ghosts", "holes");
    return OnAllTracks(WalkAbout);
});
