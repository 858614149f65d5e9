/*
 * Turns what the pointer does to an object into one configured action. OnClick, OnHover and
 * OnPress each report a moment to React, and the moment that equals `trigger` goes through Send to
 * the subclass's Act. OnFrame reports OnHold for as long as isHeld is set. Act then switches
 * objects on or off or, in MessageTrigger, sends a named message with the argument that the
 * subclass supplies.
 */
#include "game/ui/widgets/ButtonTriggers.h"

#include "game/core/scene/Show.h"

static const Register<UIButtonActivate> registerActivate;
static const Register<UIButtonEnable> registerEnable;
static const Register<UIButtonEnableUICamera> registerOwnObject;
static const Register<UIButtonMessageObject> registerObject;
static const Register<ButtonMessageParam> registerBool;
static const Register<UIButtonMessageParam> registerText;

// ---- When ----

void ButtonTrigger::Describe(Description<ButtonTrigger>& button) {
    using B = ButtonTrigger;
    button.Fields<&B::trigger>();
    button.Messages<&B::Send, &B::OnClick, &B::OnHover, &B::OnPress>();
}

void ButtonTrigger::Send() {
    // React never reports None, so a button with that trigger acts only when Send is called or
    // arrives as a message.
    if (IsEnabled() && object.IsActiveItself()) Act();
}

void ButtonTrigger::OnPress(bool down) {
    // Set before React: Act may switch this object off, and OnDisable then clears the flag. Set
    // afterwards, it would outlast the disabling.
    isHeld = down;
    React(down ? Trigger::OnPress : Trigger::OnRelease);
}

void ButtonTrigger::OnFrame() {
    if (isHeld) React(Trigger::OnHold);
}

// ---- What ----

void UIButtonActivate::Describe(Description<UIButtonActivate>& button) {
    button.Base<ButtonTrigger>();
    button.Fields<&UIButtonActivate::objects, &UIButtonActivate::activate>();
}

void UIButtonActivate::Act() { Show(objects, activate); }

void UIButtonEnable::Describe(Description<UIButtonEnable>& button) {
    using B = UIButtonEnable;
    button.Base<ButtonTrigger>();
    button.Fields<&B::target, &B::enable, &B::includeChildren>();
}

static void SetActiveInDepth(Object& top, bool active) {
    top.SetActive(active);
    for (Object* child : top.Children()) SetActiveInDepth(*child, active);
}

void UIButtonEnable::Act() {
    Object& switched = target ? *target : object;
    if (includeChildren) SetActiveInDepth(switched, enable);
    else switched.SetActive(enable);
}

void MessageTrigger::Describe(Description<MessageTrigger>& button) {
    using B = MessageTrigger;
    button.Base<ButtonTrigger>();
    button.Fields<&B::functionName, &B::target, &B::includeChildren>();
    button.Sends<&B::functionName, &B::target>();
}

void MessageTrigger::Act() {
    // Without a name there is nothing to send, so the trigger does nothing.
    if (functionName.empty()) return;
    Object& receiver = target ? *target : object;
    if (includeChildren) receiver.SendDown(functionName, Argument());
    else receiver.Send(functionName, Argument());
}

void UIButtonEnableUICamera::Describe(Description<UIButtonEnableUICamera>& button) { button.Base<MessageTrigger>(); }

void UIButtonMessageObject::Describe(Description<UIButtonMessageObject>& button) {
    button.Base<MessageTrigger>();
    button.Fields<&UIButtonMessageObject::parameter>();
}
