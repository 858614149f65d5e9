#pragma once

#include "platform/audio/Audio.h"

/// One sound being played, and how it shall be heard. Keeps its own time, so that it ends when it should also where
/// nothing can be heard.
struct Playback {
    SoundPtr sound;
    bool isPlaying = false;
    bool loop = false;
    float position = 0; // seconds
    float pitch = 1;
    float volume = 1;
    Audio::Group group = Audio::Group::Effects;
    bool inWorld = false;
    Vector3 point{};
    float nearest = 2, farthest = 80;
    bool isLoud = false;

    /// A voice of the loudspeakers, while it can be heard.
    unsigned voice = 0;
    bool hasJumped = false; // the voice must follow `position`
    float silentFor = 0;    // seconds; it is given back soon after

    void MoveOn(float seconds);
    float LoudnessFrom(const Vector3& listener) const; // without the volumes that all share
};
