#pragma once

#include "platform/audio/AudioSource.h"
#include "platform/scene/Object.h"

#include <array>

/// Bars that dance to the music of the scene: the children of its object, the first one to the lowest notes.
class EqualizerCtrl final : public Component {
public:
    Vector2 minRange{-0.2f, 0.2f}, maxRange{0.4f, 1}; // between these lie each bar's lowest and highest height
    float height = 12;                                // of a bar at 1, in the units of its parent
    Ref<AudioSource> stereo;                          // that they dance to instead while it plays

    using Levels = std::array<float, 5>; // of the tones that its bars stand for, 0 to 1

    static void Describe(Description<EqualizerCtrl>& equalizer);
    void OnStart() override;
    void OnFrame() override;

private:
    static const Levels& Heard(AudioSource* music);

    struct Bar {
        Object* object;
        float lowest, highest, level = 0;
    };
    std::vector<Bar> bars;
};
