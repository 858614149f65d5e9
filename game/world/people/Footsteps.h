#pragma once

#include "platform/audio/Audio.h"
#include "platform/scene/Object.h"

/// A foot that is heard and seen on the ground on which it treads. The ground says how.
class FootStepEffect : public Component {
public:
    float baseFootAudioVolume = 1;
    float soundEffectPitchRandomness = 0.05f;

    static void Describe(Description<FootStepEffect>& foot);
    void OnCreate() override;
    void OnTriggerEnter(Collider& other) override;
};

/// On the ground: the dust of a step.
class CollisionParticleEffect : public Component {
public:
    std::string effect; // a template

    static void Describe(Description<CollisionParticleEffect>& ground);
};

/// On the ground: how steps sound there, one of these at a time.
class CollisionSoundEffect : public Component {
public:
    struct AudioClips {
        SoundPtr audioClip; // none: silence
        float volumeModifier = 1;

        static void Describe(Description<AudioClips>& clip);
    };
    std::vector<AudioClips> audioClips;

    static void Describe(Description<CollisionSoundEffect>& ground);
};

/// Rises, turns, grows and is gone: what one sees when something was picked up.
class pickEffect : public Component {
public:
    float rotateSpeed = 1;      // degrees a second
    float upSpeed = 1;          // m/s
    float duration = 1;         // seconds
    bool linkedToCamera = true; // moves with the view

    static void Describe(Description<pickEffect>& effect);
    void OnStart() override;
    void OnFrame() override;
};
