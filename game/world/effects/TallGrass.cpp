/*
 * Grows grass in squares of ground round the camera and draws it swaying. In each frame OnFrame
 * drops the squares that are far away, has Grow fill new ones, lets pressed tufts rise and then
 * has Press flatten those near cars. AddTo turns what is in the map into mesh copies, with wind,
 * pressure and distance worked in. A square in the map counts as grown even if it holds no tuft,
 * and both Grow and Press rely on that.
 */
#include "game/world/effects/TallGrass.h"

#include "game/cars/NetworkRigidbody.h"
#include "platform/physics/Collider.h"
#include "platform/render/Camera.h"
#include "platform/scene/Time.h"

#include <random>

static const Register<TallGrass> registerTallGrass;

static constexpr float side = 6;  // metres of a square
static constexpr int perSide = 7; // tufts along it

void TallGrass::Describe(Description<TallGrass>& grass) {
    grass.Fields<&TallGrass::tuft, &TallGrass::grows, &TallGrass::reach, &TallGrass::share>();
}

/// Smooth hills and hollows from -1 to 1, some 20 m apart: high grass stands on the hills.
static float Patches(const Vector3& at) {
    return (std::sin(at.x * 0.31f + 2 * std::sin(at.z * 0.13f)) + std::sin(at.z * 0.27f + 2 * std::sin(at.x * 0.11f))) /
           2;
}

void TallGrass::Grow(const Square& square) {
    // Makes the entry even if nothing grows here, or OnFrame would cast the same rays again in
    // every frame.
    std::vector<Tuft>& tufts = squares[square];
    std::minstd_rand numbers(
        unsigned(square.first * 7919 + square.second * 104729 + 1)); // a square always looks the same
    const auto random = [&](float low, float high) { return std::uniform_real_distribution(low, high)(numbers); };
    // The rays start 15 m over the eye and are 40 m long, so they find ground down to 25 m below
    // it. OnFrame has made sure that there is a camera.
    const float height = Camera::Main()->object.Position().y + 15;
    for (int i = 0; i < perSide * perSide; ++i) {
        // One tuft in each cell of a 7 by 7 grid, anywhere within it: irregular, but without large
        // gaps or heaps.
        const float x = (float(i % perSide) + random(0, 1)) / perSide,
                    z = (float(i / perSide) + random(0, 1)) / perSide;
        const Vector3 above{(float(square.first) + x) * side, height, (float(square.second) + z) * side};
        // A share of 0.5 sets the limit at 0, a share of 1 at -1, where everything is inside. Size
        // grows from 0.35 at the edge to its full value about 0.4 further in.
        const float inside = Patches(above) - (1 - 2 * share); // a patch: its edge is lower
        // Drawn before the tests below, so that a tuft left out uses up its numbers too and those
        // after it stay as they are.
        const float turn = random(0, 360), size = random(0.6f, 1.25f) * std::min(0.35f + 1.6f * inside, 1.0f);
        if (inside < 0) continue;
        const auto ground = Physics::Raycast(above, -Vector3::Up, 40);
        if (ground && ground->collider->surface == grows) tufts.push_back({ground->point, turn, size, 0, {}});
    }
}

void TallGrass::OnFrame() {
    const Camera* const camera = Camera::Main();
    if (!camera) return;
    const Vector3 eye = camera->object.Position();
    const auto isNear = [&](const Square& square, float margin) {
        const float x = (float(square.first) + 0.5f) * side - eye.x, z = (float(square.second) + 0.5f) * side - eye.z;
        return std::hypot(x, z) < reach + margin;
    };
    // Squares grow within the reach but go only 12 m beyond it, so that a camera moving to and fro
    // at the border doesn't grow them again and again. One that comes back has the same tufts, but
    // standing.
    std::erase_if(squares, [&](const auto& grown) { return !isNear(grown.first, 2 * side); });
    // Floor, not a plain cut, since -0.5 belongs to square -1. For a reach of 36 m the search
    // covers 7 squares to each side, and isNear cuts off the corners.
    const int round = int(reach / side) + 1, middleX = int(std::floor(eye.x / side)),
              middleZ = int(std::floor(eye.z / side));
    for (int x = middleX - round; x <= middleX + round; ++x)
        for (int z = middleZ - round; z <= middleZ + round; ++z)
            if (isNear({x, z}, 0) && !squares.contains({x, z})) Grow({x, z});

    constexpr float recovery = 4; // seconds until it stands again
    // Before Press, so that grass under a car is drawn fully pressed.
    for (auto& [square, tufts] : squares)
        for (Tuft& tuft : tufts) tuft.pressed = std::max(tuft.pressed - Time::Delta() / recovery, 0.0f);
    for (const NetworkRigidbody* const car : NetworkRigidbody::all) Press(car->object.Position());
}

/// A car stands there.
void TallGrass::Press(const Vector3& place) {
    constexpr float width = 1.7f; // metres from the car's middle to where grass still stands
    const auto squareAt = [](float along) { return int(std::floor(along / side)); };
    // Close to a border the car's circle touches up to four squares.
    for (int x = squareAt(place.x - width); x <= squareAt(place.x + width); ++x)
        for (int z = squareAt(place.z - width); z <= squareAt(place.z + width); ++z) {
            // Looks up without making an entry: an empty one would keep Grow from ever filling
            // that square.
            const auto square = squares.find({x, z});
            if (square == squares.end()) continue;
            for (Tuft& tuft : square->second) {
                const Vector3 away = tuft.place - place;
                if (away.Length() < width) tuft.pressed = 1, tuft.away = away.Normalized();
            }
        }
}

void TallGrass::AddTo(DrawList& list) {
    const Camera* const camera = Camera::Main();
    if (!tuft || !camera) return;
    const Vector3 eye = camera->object.Position();
    const float now = float(std::fmod(Time::Now(), 1000.0));
    MeshCopy copy{.layer = object.layer, .castsShadow = false};
    for (const auto& [square, tufts] : squares)
        for (const Tuft& grown : tufts) {
            // At a reach of 36 m a tuft has its full size up to 28 m, half of it at 32 m and none
            // from 36 m on.
            const float size = grown.size * Clamp01((reach - Distance(eye, grown.place)) / 8); // none appears at once
            if (size <= 0) continue;
            // Gusts run over the lawn.
            const float gust = std::sin(now * 1.6f - grown.place.x * 0.35f - grown.place.z * 0.2f);
            // The tuft's turn serves as its phase, so neighbours tremble out of step.
            const float flutter = std::sin(now * 5 + grown.turn);
            // The length of the lean is the tangent of the tilt. Wind alone gives at most about
            // 0.41, some 22 degrees; a pressed tuft leans away from the car instead, and returns
            // to the wind as the pressure fades.
            const Vector3 lean =
                Lerp(Vector3(1, 0, 0.4f) * (0.18f + 0.16f * gust + 0.04f * flutter), grown.away * 0.4f, grown.pressed);
            const Vector3 axis = Cross(Vector3::Up, lean);
            const float tilt = std::atan(axis.Length()) * RadiansToDegrees;
            // Turned first and tilted after, so that all tufts lean the same way in the wind,
            // whichever way they face.
            copy.pose = {grown.place,
                         Quaternion::AngleAxis(tilt, axis.Normalized()) * Quaternion::Euler({0, grown.turn, 0})};
            // A fully pressed tuft keeps a fifth of its height but all of its width.
            copy.scale = Vector3(1, 1 - 0.8f * grown.pressed, 1) * size; // what turns from the sun is black
            for (const Model::Node& node : tuft->nodes)
                for (const Model::Part& part : node.parts) {
                    copy.mesh = part.mesh.get();
                    copy.material = part.material.get();
                    list.meshes.push_back(copy);
                }
        }
}
