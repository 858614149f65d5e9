#pragma once

#include "platform/physics/Surface.h"
#include "platform/render/ParticleSystem.h"
#include "platform/render/Trail.h"

/// What sliding tyres raise from the ground and leave on it. All cars of a level share it, so that their smoke mixes.
class TyreTraces : public Component {
public:
    struct Ground {
        std::string surface;       // empty for ground without one, such as asphalt
        Ref<ParticleSystem> smoke; // or dust
        Ref<Trail> marks;
        float puffs = 9;            // a second, from one tyre that slides
        float puffsPerMetre = 0.8f; // besides, so that fast cars leave no gaps
        float thrownUp = 0;         // dust of a tyre that doesn't slide at full throttle, 0 to 1 of one that does
        float rollingMarks = 0;     // strength of the marks of a tyre that doesn't slide, 0 to 1

        static void Describe(Description<Ground>& ground);
    };
    std::vector<Ground> grounds; // a surface that isn't listed is like the first
    Ref<ParticleSystem> sparks, drops;
    Ref<Trail> wetTracks;

    /// Null in a game without the template "effects/Tyres".
    static const Ground* On(SurfacePtr surface);

    /// Throws sparks for the length of this frame, where metal slides at that speed; `strength` is 0 to 1.
    static void Spark(const Vector3& place, const Vector3& velocity, float strength);

    static void Splash(const Vector3& place, const Vector3& velocity); // a little water

    /// What a wet tyre leaves on the road; see Trail.
    static void WetTrack(Trail::End& end, const Vector3& middle, const Vector3& side, float strength);

    static void ClearSmoke(); // all that hangs in the air, also from what cars have broken
    static void ClearMarks();
    static void ClearWetTracks();

    static void Describe(Description<TyreTraces>& traces);
    void OnCreate() override;

private:
    static TyreTraces* OfLevel(); // made when the first car asks
    void FollowSettings();

    float thickness = 1; // of the smoke, as the player wants it
};
