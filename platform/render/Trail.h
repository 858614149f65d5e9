#pragma once

#include "platform/render/Visible.h"

#include <deque>
#include <optional>

/// Bands that things leave behind: skid marks on the road, streaks of light in the air. While Time::shown is set, pieces
/// from later on can't be seen, and none is ever forgotten.
class Trail : public Visible {
public:
    TexturePtr picture;
    bool shines = false; // streaks of light instead of marks on the ground
    Color color;
    float life = 20;         // seconds until a piece has faded away
    float pictureLength = 2; // metres that the picture covers before it repeats
    float pieceLength = 0.5f;

    /// Where a band ends. Whoever draws it keeps that; {} begins a new one.
    struct End {
        std::uint64_t joint = 0;
        const Trail* trail = nullptr; // to which that belongs; elsewhere a new band begins
    };

    /// Draws a band on to here; `side` reaches from its middle to its edge, `strength` is 0 to 1. It fades in where it
    /// begins, and ends where its strength is 0.
    void Extend(End& end, const Vector3& middle, const Vector3& side, float strength);
    void Clear();

    static void Describe(Description<Trail>& trail);

    void OnFrame() override;
    void AddTo(DrawList& list) override;

private:
    struct Joint {
        Vector3 middle, side;
        float strength = 0, along = 0;
        double born = 0;
        std::uint64_t previous = 0; // 0 where a band begins
    };
    Joint* Find(std::uint64_t number); // null when there is none any more
    static double Now();

    std::deque<Joint> joints;     // oldest first
    std::uint64_t firstJoint = 1; // the number of the oldest; they are counted from 1
};
