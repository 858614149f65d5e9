/*
 * Draws drifting weather and bursting drops round the main camera without keeping a state for any
 * flake. Weather::AddTo works out each place afresh from the flake's number, the time and the
 * wind, folds it into a box round Middle, and leaves out what a Shelter covers. Shelters enter a
 * shared list when created and leave it when destroyed. RainEffect::AddTo likewise derives
 * short-lived drops from number and time, and Share spreads both.
 */
#include "game/world/effects/Weather.h"

#include "game/world/effects/Ambience.h"
#include "platform/physics/AllGround.h"
#include "platform/physics/Physics.h"
#include "platform/render/Camera.h"
#include "platform/scene/Time.h"

static const Register<Weather> registerWeather;
static const Register<Shelter> registerShelter;
static const Register<RainEffect> registerRainEffect;

void Weather::Describe(Description<Weather>& weather) {
    using W = Weather;
    weather.Fields<&W::picture, &W::columns, &W::rows, &W::count, &W::wind, &W::box, &W::size, &W::sway, &W::streak,
                   &W::color, &W::hugsGround>();
}

/// From 0 to 1: the same for each flake and purpose, and evenly spread over all flakes.
static float Share(int flake, double step) {
    // Counts from 1, as flake 0 would otherwise get 0 for each purpose. With step 0.618, flake 0
    // gets 0.618 and flake 1 gets 0.236.
    const double place = (flake + 1) * step;
    return float(place - std::floor(place));
}

/// Where a place lies in a box that repeats along a line, from the middle of the one round `middle`.
static float Wrapped(double place, float middle, float length) {
    // From minus to plus half the length: place 50, middle 0 and length 40 give 10. Taken in
    // double, as the wind's way grows with time.
    return float(std::remainder(place - middle, double(length)));
}

Vector3 Weather::Middle(const Vector3& eye) {
    if (!hugsGround) return eye;
    const auto below = Physics::Raycast(eye, -Vector3::Up, 60, {.layers = AllGround()});
    const float found = below ? below->point.y : eye.y - 2;
    // A step of over 10 m is taken at once, which also settles the first frame, as ground starts
    // at -1e9. Smaller ones close by a share, 8 percent at 0.02 s a frame; the cap at 1 keeps a
    // long frame from overshooting.
    ground = std::abs(found - ground) > 10 ? found : Lerp(ground, found, std::min(4 * Time::Delta(), 1.0f));
    return {eye.x, ground + box.y / 2, eye.z};
}

void Weather::AddTo(DrawList& list) {
    const Camera* const camera = Camera::Main();
    if (!camera || !picture || !IsUnderSky()) return;
    const Vector3 middle = Middle(camera->object.Position());
    const double now = Time::Now();
    BillboardBatch& batch = list.billboards.emplace_back();
    batch = {picture, columns, rows, streak > 0, object.layer, {}}; // only what shines can be drawn out
    const int shown = list.isSimple ? count / 2 : count;
    const float wider = list.isSimple && !hugsGround && streak == 0 ? 1.7f : 1; // or large pixels swallow snow
    batch.billboards.reserve(shown);
    // Half the diagonal reaches the corners of the box: for 40 x 16 x 40 that is about 29 m.
    const std::vector<const Shelter*> roofs = Shelter::Near(middle, box.Length() / 2);
    for (int i = 0; i < shown; ++i) {
        // Steps that no two flakes share for long: roots of x⁴ = x + 1 fill a box without gaps or lines.
        const float x = Share(i, 0.8191725134), y = Share(i, 0.6710436067), z = Share(i, 0.5497004779);
        const float own = Share(i, 0.6180339887), phase = own * 40;
        const float aside = sway * std::sin(float(std::fmod(now, 1000.0)) * (0.7f + own) + phase);
        // Folding round the middle leaves flakes where they are in the world as the eye moves;
        // what leaves the box on one side comes in on the other.
        const Vector3 fromMiddle{Wrapped(x * box.x + wind.x * now + aside, middle.x, box.x),
                                 Wrapped(y * box.y + wind.y * now, middle.y, box.y),
                                 Wrapped(z * box.z + wind.z * now - aside, middle.z, box.z)};
        if (std::ranges::any_of(roofs, [&](const Shelter* roof) { return roof->Covers(middle + fromMiddle); }))
            continue;
        // 0 in the middle, 1 at a side of the box. Flakes are full up to 0.75 and fade from there,
        // to 0.4 at 0.9, which hides the jump to the other side.
        const float edge = 2 * std::max({std::abs(fromMiddle.x) / box.x, std::abs(fromMiddle.y) / box.y,
                                         std::abs(fromMiddle.z) / box.z});
        Color seen = color;
        seen.a *= Clamp01((1 - edge) * 4);
        batch.billboards.push_back({middle + fromMiddle, Lerp(size.x, size.y, own) * wider,
                                    phase + float(now) * (own - 0.5f) * 0.4f, float(i % (columns * rows)), seen});
        batch.billboards.back().streak = wind * streak;
        // Where the picture knows no depth, the ground would cut it off in a line.
        if (hugsGround && list.isSimple) batch.billboards.back().ground = ground;
    }
}

std::vector<const Shelter*> Shelter::Near(const Vector3& place, float reach) {
    std::vector<const Shelter*> near;
    // Compares spheres round both, a coarse choice; Covers then decides for each flake.
    for (const Shelter* const shelter : all)
        if (Distance(shelter->object.ToWorld(shelter->center), place) < reach + shelter->size.Length() / 2)
            near.push_back(shelter);
    return near;
}

bool Shelter::Covers(const Vector3& place) const {
    // Measured along the shelter's own axes, so it may stand turned.
    const Vector3 away = object.ToLocal(place) - center, half = size / 2;
    return std::abs(away.x) < half.x && std::abs(away.y) < half.y && std::abs(away.z) < half.z;
}

// ---- Rain on the ground ----

void RainEffect::Describe(Description<RainEffect>& rain) {
    using R = RainEffect;
    rain.Fields<&R::picture, &R::count, &R::reach, &R::Distortion>();
}

void RainEffect::AddTo(DrawList& list) {
    constexpr double lasts = 0.28;                     // seconds
    constexpr float smallest = 0.08f, largest = 0.34f; // metres
    const Camera* const camera = Camera::Main();
    if (!camera || !picture || list.isSimple) return;
    const Vector3 eye = camera->object.Position();
    const auto below = Physics::Raycast(eye, -Vector3::Up, 40, {.layers = AllGround()});
    if (!below) return;
    BillboardBatch& batch = list.billboards.emplace_back();
    batch = {picture, 2, 2, false, object.layer, {}};
    for (int i = 0; i < count; ++i) {
        const double times = Time::Now() / lasts + Share(i, 0.6180339887);
        // The whole part of times counts lives: with count 220, drop 3 takes number 443 in life 2.
        // The cut at 100000 keeps these numbers below 22 million, within an int.
        const int drop = i + int(std::fmod(times, 1e5)) * count; // each time elsewhere
        const float age = float(times - std::floor(times));
        const Vector3 aside((Share(drop, 0.8191725134) - 0.5f) * 2 * reach, 0,
                            (Share(drop, 0.6710436067) - 0.5f) * 2 * reach);
        batch.billboards.push_back({below->point + aside + Vector3::Up * 0.04f, Lerp(smallest, largest, age), float(i),
                                    float(i % 4), Color(1, 1, 1, Distortion * (1 - age))});
    }
}
