/*
 * Makes steps heard and seen where a foot's trigger touches the ground. The foot asks the object
 * it meets for its dust and its sounds, and either may be missing without affecting the other. The
 * effect for things picked up stands apart from this: it animates itself each frame and destroys
 * its object when its time is over.
 */
#include "game/world/people/Footsteps.h"

#include "game/core/scene/SceneBehaviours.h"
#include "platform/audio/AudioSource.h"
#include "platform/base/Random.h"
#include "platform/physics/Collider.h"
#include "platform/physics/RigidBody.h"

static const Register<FootStepEffect> registerFootStepEffect;
static const Register<CollisionParticleEffect> registerCollisionParticleEffect;
static const Register<CollisionSoundEffect> registerCollisionSoundEffect;
static const Register<pickEffect> registerPickEffect;

void FootStepEffect::Describe(Description<FootStepEffect>& foot) {
    foot.Fields<&FootStepEffect::baseFootAudioVolume, &FootStepEffect::soundEffectPitchRandomness>();
}

void FootStepEffect::OnCreate() {
    // Kinematic, so that forces don't move the foot, and a trigger, so that it passes into the
    // ground and reports it instead of bouncing off. Both components must be on the object.
    object.Get<RigidBody>()->isKinematic = true;
    object.Get<Collider>()->isTrigger = true;
}

void FootStepEffect::OnTriggerEnter(Collider& other) {
    constexpr float puff = 0.8f; // seconds
    // The dust is spawned where the foot is and not as its child, so it stays behind when the foot
    // moves on.
    if (const auto* const dust = other.object.Get<CollisionParticleEffect>())
        if (Object* const step = Object::Spawn(dust->effect, object.WorldPose())) step->Add<DestroyAfter>().sec = puff;

    const auto* const ground = other.object.Get<CollisionSoundEffect>();
    // An empty list must end here, as there would be nothing to draw from below.
    if (!ground || ground->audioClips.empty()) return;
    const auto& [sound, volume] = ground->audioClips[std::size_t(Random::Below(int(ground->audioClips.size())))];
    AudioSource* const foot = object.Get<AudioSource>();
    // An entry without a sound leaves the source untouched, so an earlier step may still ring out.
    if (!sound || !foot) return;
    foot->clip = sound;
    foot->volume = volume * baseFootAudioVolume;
    // With the default of 0.05 the pitch lies between 0.95 and 1.05, which keeps repeated clips
    // from sounding alike.
    foot->pitch = Random::Between(1 - soundEffectPitchRandomness, 1 + soundEffectPitchRandomness);
    foot->Play();
}

void CollisionParticleEffect::Describe(Description<CollisionParticleEffect>& ground) {
    ground.Fields<&CollisionParticleEffect::effect>();
}

void CollisionSoundEffect::AudioClips::Describe(Description<AudioClips>& clip) {
    clip.Fields<&AudioClips::audioClip, &AudioClips::volumeModifier>();
}

void CollisionSoundEffect::Describe(Description<CollisionSoundEffect>& ground) {
    ground.Fields<&CollisionSoundEffect::audioClips>();
}

void pickEffect::Describe(Description<pickEffect>& effect) {
    using P = pickEffect;
    effect.Fields<&P::rotateSpeed, &P::upSpeed, &P::duration, &P::linkedToCamera>();
}

void pickEffect::OnStart() {
    // Without such a camera it stays under its own parent.
    Object* const camera = linkedToCamera ? Object::Find("MainCamera") : nullptr;
    if (camera) object.SetParent(camera);
    CallLater(duration, [this] { object.Destroy(); });
}

void pickEffect::OnFrame() {
    constexpr float growth = 0.1f; // a frame
    object.SetPosition(object.Position() + object.Up() * (upSpeed * Time::Delta()));
    object.Turn(rotateSpeed * Time::Delta(), Vector3::Up);
    // Height is kept while it widens: after 60 frames x and z are 6 larger, however long these
    // took.
    object.SetLocalScale(object.LocalScale() + Vector3(growth, 0, growth));
}
