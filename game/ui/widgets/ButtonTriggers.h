#pragma once

#include "platform/scene/Object.h"

// Components that do something when the player touches their object, so that screens are wired in their templates.

/// When they do it.
class ButtonTrigger : public Component {
public:
    enum class Trigger { OnClick, OnMouseOver, OnMouseOut, OnPress, OnRelease, OnHold, None }; // OnHold: in every frame
    Trigger trigger = Trigger::OnClick;

    void Send(); // now, unless it is switched off

    // Messages of the UICamera
    void OnClick() { React(Trigger::OnClick); }
    void OnHover(bool on) { React(on ? Trigger::OnMouseOver : Trigger::OnMouseOut); }
    void OnPress(bool down);

    void OnFrame() override;
    void OnDisable() override { isHeld = false; }

    static void Describe(Description<ButtonTrigger>& button);

protected:
    virtual void Act() = 0;

private:
    void React(Trigger to) {
        if (to == trigger) Send();
    }

    bool isHeld = false;
};

/// Switches objects on or off.
class UIButtonActivate final : public ButtonTrigger {
public:
    std::vector<Ref<Object>> objects;
    bool activate = false;

    static void Describe(Description<UIButtonActivate>& button);

protected:
    void Act() override;
};

/// Switches one object on or off; its own when there is no target.
class UIButtonEnable final : public ButtonTrigger {
public:
    Ref<Object> target;
    bool enable = false;
    bool includeChildren = false; // each of them as well, so that they stay off when the target comes back

    static void Describe(Description<UIButtonEnable>& button);

protected:
    void Act() override;
};

/// Sends a message with an argument that never changes; to its own object when there is no target. Nobody has to
/// listen.
class MessageTrigger : public ButtonTrigger {
public:
    std::string functionName;
    Ref<Object> target;
    bool includeChildren = false; // all active ones below the target hear it, too

    static void Describe(Description<MessageTrigger>& button);

protected:
    void Act() override;
    virtual MessageArgument Argument() const = 0;
};

class UIButtonEnableUICamera final : public MessageTrigger { // with its own object
public:
    static void Describe(Description<UIButtonEnableUICamera>& button);

protected:
    MessageArgument Argument() const override { return &object; }
};

class UIButtonMessageObject final : public MessageTrigger { // with another one
public:
    Ref<Object> parameter;

    static void Describe(Description<UIButtonMessageObject>& button);

protected:
    MessageArgument Argument() const override { return parameter.Get(); }
};

template <class Parameter>
class MessageWith : public MessageTrigger {
public:
    Parameter parameter{};

    template <class Button>
    static void Describe(Description<Button>& button) {
        button.template Base<MessageTrigger>();
        button.template Fields<&Button::parameter>();
    }

protected:
    MessageArgument Argument() const override { return parameter; }
};
class ButtonMessageParam final : public MessageWith<bool> {};
class UIButtonMessageParam final : public MessageWith<std::string> {};
