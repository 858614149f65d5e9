/*
 * Runs the scenery that goes on by itself: lightning with thunder, flocks of birds, bats and
 * camera flashes. Routines and OnFrame only set moments and places, and AddTo works out the
 * picture from the time passed since then, so no bird or flash has to be moved step by step.
 * Lightning and birds are placed by Onlooker, relative to the camera at the moment they begin, and
 * don't follow it afterwards. Both are drawn only while IsUnderSky holds.
 */
#include "game/world/effects/Ambience.h"

#include "game/core/Playing.h"
#include "platform/render/Camera.h"
#include "platform/scene/Time.h"

#include <random>

static const Register<Thunder> registerThunder;
static const Register<BirdsBehaviour> registerBirdsBehaviour;
static const Register<HalweenBats> registerHalweenBats;
static const Register<CameraFlashRandom> registerCameraFlashRandom;

/// One set for all, or two fires beside each other would flicker as one.
float AmbientDice::Between(float low, float high) {
    // It is never seeded, so each run of the program draws the same series.
    static std::minstd_rand dice;
    return std::uniform_real_distribution(low, high)(dice);
}

Pose Onlooker() {
    const Camera* const eye = Camera::Main();
    if (!eye) return {};
    // Only the heading is kept, so looking up or down doesn't shift what is placed ahead of the
    // player.
    return {eye->object.Position(), Quaternion::Euler({0, Heading(eye->object.Forward()), 0})};
}

bool IsUnderSky() {
    const Camera* const eye = Camera::Main();
    return eye && eye->clear == Camera::Clear::Sky;
}

// ---- Thunder ----

void Thunder::Describe(Description<Thunder>& thunder) {
    using T = Thunder;
    thunder.Fields<&T::picture, &T::sound, &T::rest, &T::distance, &T::height>();
}

void Thunder::OnEnable() { StartRoutine(Storm()); }

Routine Thunder::Storm() {
    constexpr float aside = 28, delay = 1.3f; // degrees, seconds
    while (true) {
        // A rest of 25 gives pauses between 10 and 40 seconds.
        co_await Seconds(rest * AmbientDice::Between(0.4f, 1.6f));
        const Pose onlooker = Onlooker();
        const Quaternion way = onlooker.rotation * Quaternion::Euler({0, AmbientDice::Between(-aside, aside), 0});
        place = onlooker.position + way * Vector3::Forward * distance;
        // From this moment AddTo shows the flash; the sound follows after a fixed delay, whatever
        // the distance.
        struck = Time::Now();
        co_await Seconds(delay);
        // If the last thunder still rolls, this lightning stays silent rather than cutting it off.
        if (!sound || sound->IsPlaying()) continue;
        sound->pitch = AmbientDice::Between(0.75f, 1.15f); // no two sound alike
        sound->Play();
    }
}

/// It flares up three times, each weaker than the last.
void Thunder::AddTo(DrawList& list) {
    constexpr float lasts = 0.6f; // seconds
    const float age = float(Time::Now() - struck);
    if (age < 0 || age > lasts || !picture || !IsUnderSky()) return;
    // The first factor fades the whole over 0.6 seconds, the second falls from 1 to 0.2 within
    // each 0.2 seconds and jumps back. So the flares begin at 1, about 0.67 and about 0.33.
    const float strength = (1 - age / lasts) * (1 - std::fmod(age, 0.2f) * 4);
    const Vector3 middle(place.x, place.y + height * 0.42f, place.z);
    BillboardBatch& bolt = list.billboards.emplace_back();
    bolt = {picture, 1, 1, true, object.layer, {}};
    bolt.billboards.push_back({middle, height, 0, 0, Color(3, 3.2f, 4, Clamp01(strength))});
    // The bolt is complete before this second batch is added, since growing the list may move the
    // first and leave its reference dangling.
    BillboardBatch& clouds = list.billboards.emplace_back();
    clouds = {FindTexture("effects/glow"), 1, 1, true, object.layer, {}};
    clouds.billboards.push_back(
        {middle + Vector3::Up * (height * 0.45f), height * 3, 0, 0, Color(0.5f, 0.6f, 0.9f, Clamp01(strength) * 0.6f)});
}

// ---- Birds ----

void BirdsBehaviour::Describe(Description<BirdsBehaviour>& birds) {
    using B = BirdsBehaviour;
    birds.Fields<&B::picture, &B::color, &B::count, &B::size, &B::speed, &B::height, &B::rest>();
}

void BirdsBehaviour::OnStart() {
    constexpr float first = 6; // seconds
    // Without this the first flock would set out in the very first frame under the sky.
    next = Time::Now() + first;
}

void BirdsBehaviour::OnFrame() {
    constexpr float ahead = 34, slant = 35; // metres from the eye to the middle of their way; degrees
    // A flock that falls due while no sky is seen isn't dropped: it starts in the first frame that
    // has one.
    if (Time::Now() < next || !IsUnderSky()) return;
    const Pose eye = Onlooker();
    // The flock crosses from the left or from the right with equal chance.
    const float side = AmbientDice::Between(-1, 1) < 0 ? -90.0f : 90.0f;
    start.rotation = eye.rotation * Quaternion::Euler({0, side + AmbientDice::Between(-slant, slant), 0});
    // The start lies half the way back, here 120 metres, so that the flock passes the point ahead
    // of the eye in the middle of its flight.
    start.position = eye.position + eye.rotation * Vector3::Forward * ahead + Vector3::Up * height -
                     start.rotation * Vector3::Forward * (wayLength / 2);
    begins = Time::Now();
    // The rest begins when the flock has gone: at 11 m/s the way takes about 21.8 seconds, so the
    // next one comes about 36.8 seconds after this one began.
    next = begins + wayLength / speed + rest;
}

void BirdsBehaviour::AddTo(DrawList& list) {
    constexpr int tiles = 16, gliding = 4;
    const float age = float(Time::Now() - begins);
    if (list.isSimple || !picture || age > wayLength / speed || !IsUnderSky()) return;
    BillboardBatch& batch = list.billboards.emplace_back();
    batch = {picture, 4, 4, false, object.layer, {}};
    for (int i = 0; i < count; ++i) {
        // The integer division gives the rows 0, 1, 1, 2, 2, and the side alternates, so the birds
        // form a wedge behind the first. Each one's own number shifts its phase, so that they
        // don't beat their wings together.
        const float own = float(i) * 0.618034f, row = float((i + 1) / 2), side = i % 2 ? 1.0f : -1.0f;
        const float drift = std::sin(age * 0.7f + own * 9);
        // Each row flies 2.2 metres further out and 1.9 metres further back; the sines let the
        // birds sway a little about their places.
        const Vector3 inFlock(side * row * 2.2f + drift * 0.5f, std::sin(age * 1.1f + own * 20) * 0.6f,
                              age * speed - row * 1.9f + drift);
        const bool glides = std::sin(age * 0.9f + own * 5) > 0.55f;
        // A gliding bird holds one tile. Otherwise the fraction of the beat picks a tile from 0 to
        // 15, and the whole series passes 2.3 times a second.
        const float tile = glides ? gliding : std::floor(std::fmod(age * 2.3f + own, 1.0f) * tiles);
        // The flock fades in over its first two seconds and out over its last two, so after one
        // second it has half its strength.
        const float faded = Clamp01(std::min(age, wayLength / speed - age) / 2);
        batch.billboards.push_back(
            {start.position + start.rotation * inFlock, size, 0, tile, color.WithAlpha(color.a * faded)});
    }
}

void HalweenBats::OnEnable() {
    bats->SetActive(false);
    // Once they have been let out, later levels only hide them.
    if (!played) StartRoutine(LetOut());
}

Routine HalweenBats::LetOut() {
    while (!Playing::Now().gameStarted) co_await NextFrame();
    bats->SetActive(true);
    // This is set only now, so a level that is left before the game starts doesn't use up their
    // one appearance.
    played = true;
}

// ---- Flashes ----

void CameraFlashRandom::Describe(Description<CameraFlashRandom>& flash) {
    using C = CameraFlashRandom;
    flash.Fields<&C::picture, &C::color, &C::size, &C::offStart, &C::offLength, &C::onStart, &C::onLength>();
}

/// Each begins at another moment, which follows from where it is.
void CameraFlashRandom::OnStart() {
    const Vector3 place = object.Position();
    // With 10 seconds and up to 10 more, a light at x 10 and z 5 waits 28.5 modulo 20, which is
    // 8.5 seconds. Lights at different places thus seldom start together, and no dice are needed.
    nextChange = Time::Now() + std::fmod(std::abs(place.x * 1.7f + place.z * 2.3f), offStart + offLength);
}

void CameraFlashRandom::OnFrame() {
    if (Time::Now() < nextChange) return;
    // The state changes first, because the time drawn next is the length of the new state: 0.06 to
    // 0.1 seconds with light, 10 to 20 without.
    isOn = !isOn;
    nextChange = Time::Now() +
                 (isOn ? onStart + AmbientDice::Between(0, onLength) : offStart + AmbientDice::Between(0, offLength));
}

void CameraFlashRandom::AddTo(DrawList& list) {
    if (!isOn || !picture) return;
    BillboardBatch& batch = list.billboards.emplace_back();
    batch = {picture, 1, 1, true, object.layer, {}};
    batch.billboards.push_back({object.Position(), size, 0, 0, color});
}
