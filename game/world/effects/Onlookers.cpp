#include "game/world/effects/Onlookers.h"

#include "platform/render/Camera.h"
#include "platform/scene/Time.h"

static const Register<reactionManager> registerReactionManager;
static const Register<Fans> registerFans;
static const Register<MummyEye> registerMummyEye;

// ---- Crowds ----

void reactionManager::Cheer(int strength, float seconds) {
    for (reactionManager* const crowd : Object::FindAll<reactionManager>()) {
        if (strength < crowd->controlValue) continue;
        crowd->until = Time::Now() + seconds;
        crowd->React(strength);
    }
}

void reactionManager::OnFrame() {
    if (controlValue > 0 && Time::Now() > until) React(0);
}

void reactionManager::React(int strength) {
    controlValue = strength;
    for (const Group& group : rectionObjects)
        for (const Ref<Object>& object : group.objects) object->SetActive(strength >= group.level);
}

void Fans::OnEnable() {
    if (people.empty()) return;
    sitting = people.front()->parts.front().material->colorMap;
    Wear(cheering);
}

void Fans::OnDisable() {
    Wear(sitting);
    for (const Ref<MeshRenderer>& group : people)
        if (group) group->object.SetLocalPosition({});
}

void Fans::Wear(const TexturePtr& picture) {
    for (const Ref<MeshRenderer>& group : people) {
        if (!group) continue;
        Material& look = *group->OwnMaterial(group->parts.front().material->name);
        look.colorMap = look.glowMap = picture;
    }
}

void Fans::OnFrame() {
    constexpr float standing = 0.35f, jump = 0.3f, pace = 8.5f; // metres, radians a second
    float phase = float(std::fmod(Time::Now(), 100.0)) * pace;
    for (const Ref<MeshRenderer>& group : people) {
        group->object.SetLocalPosition(Vector3::Up * (standing + jump * std::abs(std::sin(phase))));
        phase = phase * 1.1f + 1;
    }
}

// ---- Eyes ----

void MummyEye::OnFrame() {
    const Camera* const viewer = Camera::Main();
    if (!viewer) return;
    pos += (viewer->object.Position() - pos) * std::min(speed * Time::RealDelta(), 1.0f);
    object.SetRotation(Quaternion::Look(pos - object.Position()));
}
