/*
 * Brings spectators to life: crowds that show more groups the stronger the cheer, fans who jump, a
 * picture made of raised cards, and an eye that follows the camera. The four components don't call
 * each other. Crowds are driven from outside through the static Cheer and calm down by themselves,
 * while the others simply run for as long as they are on.
 */
#include "game/world/effects/Onlookers.h"

#include "game/core/Playing.h"
#include "game/core/scene/Show.h"
#include "platform/render/Camera.h"

static const Register<reactionManager> registerReactionManager;
static const Register<Fans> registerFans;
static const Register<SoccerProgressiveImage> registerSoccerProgressiveImage;
static const Register<MummyEye> registerMummyEye;

// ---- Crowds ----

void reactionManager::Cheer(int strength, float seconds) {
    for (reactionManager* const crowd : Object::FindAll<reactionManager>()) {
        // A weaker cheer can't cut a stronger one short: a sigh of 40 is ignored while a goal of
        // 100 lasts. An equal one sets the time anew.
        if (strength < crowd->controlValue) continue;
        crowd->until = Time::Now() + seconds;
        crowd->React(strength);
    }
}

void reactionManager::OnStart() {
    CalmDown();
    Playing::begins.Listen(*this, &reactionManager::CalmDown);
}

void reactionManager::OnFrame() {
    // React sets the value to 0, so this happens once for each cheer.
    if (controlValue > 0 && Time::Now() > until) React(0);
}

void reactionManager::React(int strength) {
    controlValue = strength;
    // With levels 1, 50 and 100, a strength of 40 shows only the first group. As levels start at
    // 1, a strength of 0 hides them all.
    for (const Group& group : rectionObjects) Show(group.objects, strength >= group.level);
}

void Fans::OnEnable() {
    if (people.empty()) return;
    // Must be read before Wear replaces it. The picture of the first group stands for all of them
    // when they sit down again.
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
        // Replaces the whole local position, as OnDisable does, so each group has to rest at its
        // parent's origin. The height swings between 0.35 and 0.65 m.
        group->object.SetLocalPosition(Vector3::Up * (standing + jump * std::abs(std::sin(phase))));
        // The factor gives each group a quicker rhythm than the one before, and the 1 sets it off
        // in time.
        phase = phase * 1.1f + 1;
    }
}

void SoccerProgressiveImage::Describe(Description<SoccerProgressiveImage>& image) {
    using S = SoccerProgressiveImage;
    image.Fields<&S::picture, &S::columns, &S::rows, &S::card, &S::pace>();
}

/// In no order that one could follow.
void SoccerProgressiveImage::AddTo(DrawList& list) {
    constexpr float part = 0.44f; // of the way to the next card, from a card's middle to its edge
    if (!picture) return;
    LooseBatch& batch = list.AddLoose(picture, object.layer);
    // Without a common factor the steps meet each card once before any repeats. For 38 by 12 cards
    // the order is 0, 101, 202, 303, 404, then 505 - 456 = 49. Other sizes must not be multiples
    // of 101.
    const int count = columns * rows, step = 101; // which shares no factor with them
    const Vector3 right = object.Right() * (card.x * part), up = object.Up() * (card.y * part);
    for (int i = 0; i < std::min(int(PixelIndex), count); ++i) {
        const int number = i * step % count, column = number % columns, row = number / columns;
        const Vector3 middle =
            object.ToWorld({(float(column) - float(columns - 1) / 2) * card.x, float(row) * card.y, 0});
        // All four corners share this point, so a card shows a single colour of the picture. Row 0
        // is the lowest on the stand and takes the bottom of the picture.
        const Vector2 uv((float(column) + 0.5f) / float(columns), 1 - (float(row) + 0.5f) / float(rows));
        const auto corner = [&](float x, float y) { return LooseBatch::Corner{middle + right * x + up * y, uv, {}}; };
        batch.AddQuad({corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)});
    }
}

// ---- Eyes ----

void MummyEye::OnFrame() {
    const Camera* const viewer = Camera::Main();
    if (!viewer) return;
    // The limit of 1 keeps a long frame from carrying the gaze past the viewer.
    pos += (viewer->object.Position() - pos) * std::min(speed * Time::RealDelta(), 1.0f);
    object.SetRotation(Quaternion::Look(pos - object.Position()));
}
