/*
 * Gives small scene components their behaviour: passing contacts and presses on as messages,
 * holding, turning or shaking an object, making objects from templates, and switching or
 * destroying them. The Describe methods list the fields and messages of each type, and callbacks
 * such as OnStart, OnEnable and OnFrame do the work. Apart from one flag shared by all
 * DestroyForever, a component works from its own fields. Nothing here is undone when a component
 * goes off again.
 */
#include "game/core/scene/SceneBehaviours.h"

#include "game/core/scene/Show.h"
#include "platform/base/Random.h"
#include "platform/scene/Time.h"

static const Register<ForwardOnCollision> registerForwardOnCollision;
static const Register<ForwardOnMouseDown> registerForwardOnMouseDown;
static const Register<FixTranformation> registerFixTranformation;
static const Register<CreateOnAwake> registerCreateOnAwake;
static const Register<DestroyForever> registerDestroyForever;
static const Register<EnableComponent> registerEnableComponent;
static const Register<DestroyAfter> registerDestroyAfter;
static const Register<ActivateGameObjects> registerActivateGameObjects;
static const Register<DeactivateGameObjects> registerDeactivateGameObjects;
static const Register<DeactivateByName> registerDeactivateByName;
static const Register<HideForPlatform> registerHideForPlatform;
static const Register<RotateObject> registerRotateObject;
static const Register<Shake> registerShake;

void ForwardOnCollision::Describe(Description<ForwardOnCollision>& component) {
    component.Fields<&ForwardOnCollision::to>();
}

// The sender goes along so that a receiver can tell which object was touched or pressed. Empty
// entries are passed over.
static void SendToAll(const std::vector<Ref<Object>>& receivers, std::string_view message, Object& sender) {
    for (const Ref<Object>& receiver : receivers)
        if (receiver) receiver->Send(message, &sender);
}

void ForwardOnCollision::OnContactEnter(const Contact&) { SendToAll(to, "OnGameObjectCollision", object); }

void ForwardOnMouseDown::Describe(Description<ForwardOnMouseDown>& component) {
    component.Fields<&ForwardOnMouseDown::to>();
    component.Messages<&ForwardOnMouseDown::OnPress>();
}

void ForwardOnMouseDown::OnPress(bool isPressed) {
    if (isPressed) SendToAll(to, "OnGameObjectMouseDown", object);
}

void FixTranformation::Describe(Description<FixTranformation>& component) {
    using F = FixTranformation;
    component.Fields<&F::position, &F::rotation, &F::fixPosition, &F::fixRotation>();
}

void FixTranformation::OnFrame() {
    if (fixPosition) object.SetPosition(position);
    if (fixRotation) object.SetRotation(rotation);
}

// Once more late in the frame, so that moves made since OnFrame() are overwritten as well.
void FixTranformation::OnLateFrame() { OnFrame(); }

void CreateOnAwake::prefabRef::Describe(Description<prefabRef>& reference) {
    using P = prefabRef;
    reference.Fields<&P::prefab, &P::toMainRoot, &P::localPosition, &P::localRotation, &P::localScale>();
}

void CreateOnAwake::Describe(Description<CreateOnAwake>& component) { component.Fields<&CreateOnAwake::prefabs>(); }

void CreateOnAwake::OnCreate() {
    if (IsEnabled()) Create();
}

void CreateOnAwake::Create() {
    for (prefabRef& reference : prefabs) {
        // An entry that has its instance is done, so calling Create() ahead of OnCreate() doesn't
        // make the object twice.
        if (reference.prefab.empty() || reference.instance) continue;
        // Holds a reference into the list, so prefabs must not grow or shrink until Spawn() has
        // returned.
        const auto place = [&reference](Object& made) {
            reference.instance = made; // at once: what it creates may ask for this again
            if (reference.toMainRoot) {
                // RXUtiles::Find puts the same prefix into a path, so the two must stay alike. The
                // entry's pose and scale are used only for objects below this one.
                made.name = "_inst_" + made.name;
                return;
            }
            made.SetLocalPose({reference.localPosition, reference.localRotation});
            made.SetLocalScale(reference.localScale);
        };
        Object::Spawn(reference.prefab, {.parent = reference.toMainRoot ? nullptr : &object, .prepare = place});
    }
}

void DestroyForever::OnStart() {
    // exchange() sets the flag and returns what it was: the first object reads false and stays, a
    // later one reads true and goes. The flag is static, so it outlasts a change of scene.
    if (std::exchange(createdBefore, true)) object.Destroy();
}

void EnableComponent::Describe(Description<EnableComponent>& component) {
    component.Fields<&EnableComponent::compName>();
}

void EnableComponent::OnStart() {
    // The name is compared with the object's, not with a component's. What is switched on is
    // whatever stands first, so the order of the components matters.
    if (compName == object.name) object.Components().front()->SetEnabled(true);
}

void DestroyAfter::Describe(Description<DestroyAfter>& component) { component.Fields<&DestroyAfter::sec>(); }

void DestroyAfter::OnStart() {
    CallLater(sec, [this] { object.Destroy(); });
}

void ActivateGameObjects::Describe(Description<ActivateGameObjects>& component) {
    component.Fields<&ActivateGameObjects::gameObjects>();
}

void ActivateGameObjects::OnEnable() { Show(gameObjects, true); }

void DeactivateGameObjects::Describe(Description<DeactivateGameObjects>& component) {
    component.Fields<&DeactivateGameObjects::gameObjects>();
}

void DeactivateGameObjects::OnEnable() { Show(gameObjects, false); }

void DeactivateByName::Describe(Description<DeactivateByName>& component) {
    component.Fields<&DeactivateByName::searchName>();
}

void DeactivateByName::OnEnable() {
    if (searchName.empty()) return;
    if (Object* other = Object::Find(searchName)) other->SetActive(false);
}

void HideForPlatform::Describe(Description<HideForPlatform>& component) {
    component.Fields<&HideForPlatform::platforms>();
}

void HideForPlatform::OnEnable() {
    // The kind is fixed as Desktop, so a list that is empty or has only Phone hides nothing.
    if (std::ranges::find(platforms, Kind::Desktop) != platforms.end()) object.SetActive(false);
}

void RotateObject::Describe(Description<RotateObject>& component) {
    component.Fields<&RotateObject::speed, &RotateObject::axes>();
}

void RotateObject::OnFrame() { object.Turn(speed * Time::Delta(), axes); }

void Shake::Describe(Description<Shake>& component) { component.Fields<&Shake::shakeAmount, &Shake::shakeTime>(); }

void Shake::OnStart() {
    const Random::Aside unseen; // no game goes otherwise because something trembles
    rest = object.LocalPosition();
    Vector3 sum;
    for (int i = 0; i < 20; ++i) {
        const Vector3 point(Random::Between(-1, 1), Random::Between(-1, 1), Random::Between(-1, 1));
        way.AddPoint(point);
        sum += point;
    }
    // If the twenty points add up to (2, -1, 0), this one is (-2, 1, 0), and all 21 together give
    // zero.
    way.AddPoint(-sum); // so that their middle is the object's place
}

void Shake::OnFrame() {
    // Keeps the division below away from zero and from negative times.
    shakeTime = std::max(shakeTime, 0.1f);
    elapsed += Time::Delta();
    // A new round begins at 0, so the share passed on stays between 0 and 1: 0.5 of 2 seconds
    // gives 0.25.
    if (elapsed > shakeTime) elapsed = 0;
    // Reckoned from the resting place and not from the last position, so that the offsets don't
    // pile up.
    object.SetLocalPosition(rest + Scale(way.GetInterpolatedPoint(elapsed / shakeTime), shakeAmount));
}
