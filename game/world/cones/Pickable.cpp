/*
 * Lets cars take a cone or a snowman by touching it. On a trigger, a cone is left to the session's
 * CollectCone, while a snowman goes to ItemsDesc::captureObject; a solid contact and Break call
 * captureObject directly, whatever the kind. SetVisible switches the pictures, the collider and
 * the flag together, and the flag also guards the trigger.
 */
#include "game/world/cones/Pickable.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "game/session/actions/CarActions.h"
#include "game/world/breaking/ShatterScreen.h"
#include "game/world/cones/ItemsDesc.h"
#include "platform/animation/Animation.h"
#include "platform/physics/Collider.h"
#include "platform/render/Visible.h"

static const Register<pickableObject> registerPickableObject;

void pickableObject::Describe(Description<pickableObject>& item) {
    item.Fields<&pickableObject::itemName, &pickableObject::rotateSpeed, &pickableObject::shatterEffect>();
}

void pickableObject::OnStart() {
    // The kind is drawn before the search below, because the object that it spawns may bring
    // animations of its own.
    if (itemName.empty()) ItemsDesc::assignRandItem(*this);
    for (Animation* const animation : object.GetAllInChildren<Animation>())
        if (!animation->clip.empty()) anims.emplace_back(animation);
}

bool pickableObject::IsBare() const { return !shatterEffect || shatterEffect->destroyed; }

void pickableObject::SetVisible(bool isVisible) {
    visible = isVisible;
    for (Visible* const part : object.GetAllInChildren<Visible>()) part->SetEnabled(visible);
    if (Collider* const collider = object.Get<Collider>()) collider->SetEnabled(visible);
}

void pickableObject::OnFrame() {
    // The step is multiplied on the right, so it turns the item about its own axes. A hidden item
    // holds still.
    if (visible) object.SetLocalRotation(object.LocalRotation() * Quaternion::Euler(rotateSpeed * Time::Delta()));
    // Only the sign of the speed matters here, and 0 counts as forwards.
    const float direction = Playing::Now().speed < 0 ? -1 : 1; // of a replay
    for (const Ref<Animation>& animation : anims)
        if (animation) (*animation)[animation->clip].speed = direction;
}

// ---- Taking it ----

static bool IsCone(std::string_view name) {
    // The empty name belongs here too: it remains when OnStart found no kinds to draw from.
    constexpr std::string_view cones[] = {"", "Easy", "Medium", "Hard", "Multi", "Cone"};
    return std::ranges::find(cones, name) != std::end(cones);
}

// A car touches it with several parts in one step. The first one takes it, and by then it may stand elsewhere.
void pickableObject::OnTriggerEnter(Collider& other) {
    NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    GameSession* const session = GameSession::instance.Get();
    if (!visible || !car || !session || takenAt == Time::Now()) return;
    // The player's own car takes nothing while his way isn't free, except in a replay. Any other
    // car must be the very one that the session finds under its id, so a car not listed there
    // takes nothing either.
    const bool isNew = car == session->rigidPlayer.Get() ? !session->isWayFree && !session->IsReplay
                                                         : CarOf(*session, car->sessionId) != car;
    if (isNew) return; // where he appears is nothing that he has driven to
    takenAt = Time::Now();
    if (IsCone(itemName)) session->CollectCone(car->sessionId);
    else if (itemName == "Snowman" && session->speed >= 0 && !IsUpToLog()) // a replay runs back through it
        ItemsDesc::captureObject(*this, car->object, IsBare());
}

void pickableObject::Break() {
    // No car takes it here, so captureObject just shows the effect, and only if no unbroken shell
    // is around it. Removing the item is left to the next line.
    ItemsDesc::captureObject(*this, object, IsBare());
    object.Destroy();
}

void pickableObject::OnContactEnter(const Contact& contact) {
    Debug::Log(object.name, " was hit by ", contact.otherObject.name);
    // A car that bumps into the item takes it without the effect.
    if (contact.otherObject.Get<NetworkRigidbody>()) ItemsDesc::captureObject(*this, contact.otherObject, false);
}
