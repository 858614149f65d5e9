/*
 * Makes buttons with the same myGroup exclude each other. Activating one shows and hides its
 * objects, passes "Activate" on, marks its plate and sends "DeActivate" to the others of the
 * group, which then run their own lists. OnCreate first turns the lists of names into objects,
 * which join those set directly.
 */
#include "game/ui/widgets/UIRadioButton.h"

#include "game/core/scene/SceneBehaviours.h"
#include "game/core/scene/SceneSearch.h"
#include "game/core/scene/Show.h"
#include "platform/base/Debug.h"
#include "platform/ui/UIPlate.h"

static const Register<UIRadioButton> registerButton;

void UIRadioButton::Describe(Description<UIRadioButton>& button) {
    using B = UIRadioButton;
    button.Base<ButtonTrigger>();
    button.Fields<&B::myGroup, &B::activateOnEnable, &B::deactivateOnEnable, &B::deactivateOnWake>();
    button.Fields<&B::onActivateEnable, &B::onActivateDisable, &B::onDeActivateEnable, &B::onDeActivateDisable,
                  &B::forwardActivate, &B::forwardDeActivate>();
    button.Fields<&B::onActivateEnable_N, &B::onActivateDisable_N, &B::onDeActivateEnable_N, &B::onDeActivateDisable_N,
                  &B::forwardActivate_N, &B::forwardDeActivate_N, &B::forwardActivateByName>();
    button.Messages<&B::Activate, &B::DeActivate>();
}

void UIRadioButton::OnCreate() {
    for (CreateOnAwake* maker : Object::FindAll<CreateOnAwake>()) maker->Create(); // what the names below may mean
    Find(onActivateDisable_N, onActivateDisable);
    Find(onActivateEnable_N, onActivateEnable);
    Find(onDeActivateEnable_N, onDeActivateEnable);
    Find(onDeActivateDisable_N, onDeActivateDisable);
    Find(forwardActivate_N, forwardActivate);
    Find(forwardDeActivate_N, forwardDeActivate);
    // Comes after the names are resolved, because DeActivate works through those lists.
    if (deactivateOnWake) object.Send("DeActivate", &object);
}

// Appends to what the list already holds. A name that neither search finds is logged and left out.
void UIRadioButton::Find(const Names& names, Objects& objects) const {
    for (const std::string& name : names) {
        Object* found = Object::Find(name);
        if (!found) found = RXUtiles::Find(name);
        if (found) objects.push_back(found);
        else Debug::LogError(object.Path(), " not found [", name, "]");
    }
}

void UIRadioButton::OnEnable() {
    // Sent as a message rather than called, so that other components on the object can hear it.
    // With both flags set, "DeActivate" comes second and the button ends up inactive.
    if (activateOnEnable) object.Send("Activate", &object);
    if (deactivateOnEnable) object.Send("DeActivate", &object);
}

static void Tell(const UIRadioButton::Objects& objects, const char* message, Object& sender) {
    for (const Ref<Object>& listener : objects)
        if (listener) listener->Send(message, &sender);
}

void UIRadioButton::Activate() {
    Show(onActivateEnable, true);
    Show(onActivateDisable, false);
    Tell(forwardActivate, "Activate", object);
    // These names are looked up at each activation, so they can mean objects that didn't exist at
    // OnCreate. One that isn't found is passed over without a log entry.
    for (const std::string& name : forwardActivateByName)
        if (Object* listener = Object::Find(name)) listener->Send("Activate", &object);
    UIPlate::ShowChosen(object, true);
    // The group is matched by myGroup alone, wherever the buttons stand. DeActivate doesn't
    // address the group in turn, so the messages don't go round in circles.
    for (UIRadioButton* other : Object::FindAll<UIRadioButton>())
        if (other != this && other->myGroup == myGroup) other->object.Send("DeActivate", &object);
    isActive = true;
}

void UIRadioButton::DeActivate() {
    Show(onDeActivateEnable, true);
    Show(onDeActivateDisable, false);
    Tell(forwardDeActivate, "DeActivate", object);
    UIPlate::ShowChosen(object, false);
    isActive = false;
}
