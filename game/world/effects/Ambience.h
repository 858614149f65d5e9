#pragma once

#include "platform/audio/AudioSource.h"
#include "platform/render/Visible.h"

// What goes on in a level whoever drives there: weather far away, animals, people. Nothing in the game depends on it,
// so it has dice of its own: the game's fall the same whether or not somebody looks at the sky.

struct AmbientDice {
    static float Between(float low, float high);
};

Pose Onlooker();   // where the main camera is, level and looking along its heading
bool IsUnderSky(); // it is; not below water

/// Now and then lightning strikes far beyond the level, where the player looks. Its thunder takes a moment.
class Thunder : public Visible {
public:
    TexturePtr picture;
    Ref<AudioSource> sound;
    float rest = 25;      // seconds between two, more or less
    float distance = 800; // metres
    float height = 380;   // metres, of the lightning

    static void Describe(Description<Thunder>& thunder);
    void OnEnable() override;
    void AddTo(DrawList& list) override;

private:
    Routine Storm();

    Vector3 place;
    double struck = -1e9; // game time
};

/// Flocks that cross the sky before the player, one after the other. Cheap pictures do without.
class BirdsBehaviour : public Visible {
public:
    TexturePtr picture; // how the wings beat, in 4 x 4 tiles
    Color color;
    int count = 9;    // in a flock
    float size = 2;   // metres from tip to tip
    float speed = 11; // m/s
    float height = 9; // metres above the eye
    float rest = 15;  // seconds between two flocks

    static void Describe(Description<BirdsBehaviour>& birds);
    void OnStart() override;
    void OnFrame() override;
    void AddTo(DrawList& list) override;

private:
    static constexpr float wayLength = 240; // metres

    Pose start;                     // of the first bird
    double begins = -1e9, next = 0; // game time: of this flock and the next
};

/// Lets the bats out once, when the player drives for the first time since the program began.
class HalweenBats : public Component {
public:
    Ref<Object> bats;
    static inline bool played = false;

    static void Describe(Description<HalweenBats>& holder) { holder.Fields<&HalweenBats::bats>(); }
    void OnEnable() override;

private:
    Routine LetOut();
};

/// A light that goes on for a moment now and then: somebody on a stand takes a picture.
class CameraFlashRandom : public Visible {
public:
    TexturePtr picture;
    Color color;
    float size = 2.4f;                       // metres
    float offStart = 10, offLength = 10;     // seconds without it: at least, and how much more at most
    float onStart = 0.06f, onLength = 0.04f; // with it, likewise

    static void Describe(Description<CameraFlashRandom>& flash);
    void OnStart() override;
    void OnFrame() override;
    void AddTo(DrawList& list) override;

private:
    bool isOn = false;
    double nextChange = 0; // game time
};
