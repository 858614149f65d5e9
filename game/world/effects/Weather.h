#pragma once

#include "platform/render/Visible.h"

/// Fills the air round the eye with what the wind carries: snow, sand, mist. Nothing is simulated: each flake has its
/// place in a box of air that repeats without end, and the wind moves them all.
class Weather : public Visible {
public:
    TexturePtr picture;
    int columns = 1, rows = 1; // of tiles in the picture
    int count = 500;
    Vector3 wind{1, -1.5f, 0}; // m/s
    Vector3 box{40, 16, 40};   // metres
    Vector2 size{0.05f, 0.1f}; // metres, from the smallest to the largest
    float sway = 0.3f;         // metres to either side
    float streak = 0;          // seconds of its way that each covers, as drops do to the eye
    Color color;
    bool hugsGround = false; // the box stands on the ground below the eye, not round the eye

    static void Describe(Description<Weather>& weather);
    void AddTo(DrawList& list) override;

private:
    Vector3 Middle(const Vector3& eye);

    float ground = -1e9f; // below the eye; follows slowly, so that no curb makes the air jump
};

/// A place under a roof, where nothing falls.
class Shelter : public Component {
public:
    Vector3 center, size; // metres

    static std::vector<const Shelter*> Near(const Vector3& place, float reach);
    bool Covers(const Vector3& place) const;

    static void Describe(Description<Shelter>& shelter) { shelter.Fields<&Shelter::center, &Shelter::size>(); }
    void OnCreate() override { all.push_back(this); }
    void OnDestroy() override { std::erase(all, this); }

private:
    static inline std::vector<Shelter*> all;
};

/// Drops that burst on the ground round the eye.
class RainEffect : public Visible {
public:
    TexturePtr picture; // 2 x 2 tiles
    int count = 220;
    float reach = 16;        // metres
    float Distortion = 0.5f; // how clearly one sees them, 0 to 1

    static void Describe(Description<RainEffect>& rain);
    void AddTo(DrawList& list) override;
};
