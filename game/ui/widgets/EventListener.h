#pragma once

#include "platform/scene/Event.h"
#include "platform/scene/Object.h"

/// Lets code listen to what happens to one object: the pointer, the grid it is an item of, triggers.
///
///     listener->OnClicked.Listen(*this, &Tutorial::Continue);
///
/// Those of one group are a choice: a click on one makes it active in place of the others.
class EventListener final : public Component {
public:
    Event<EventListener*> OnInited, OnPressed, OnReleased, OnClicked;
    Event<EventListener*> OnSelect, OnUnselected; // it became active, or the grid's chosen item; and the reverse
    Event<EventListener*, Vector2> OnDraged;
    Event<EventListener*, Collider*> OnTriggerEntered;
    Event<EventListener*> OnAnimationStarted, OnAnimationMiddle, OnAnimationEnded; // marks in its clips

    int radiobuttonGroup = -1;        // -1: none. Counts in the whole scene
    bool enableRadioUnselect = false; // a click on the active one makes none active
    bool applyPressedImage = true;    // pictures below it change to "…_pressed" while it is pressed or active
    bool fadeOnClick = true;          // they dim for half a second
    bool playSoundOnClick = true;
    std::string OnClickSound = "press"; // a role of the skin

    bool IsActive() const { return isActive; }
    void SetActive(bool active); // leaves the others of its group alone

    // Messages of the UICamera, of UIGridSelected and of clips
    void OnInit() { OnInited.Raise(this); }
    void OnPress(bool down);
    void OnClick();
    void OnDrag(Vector2 moved) { OnDraged.Raise(this, moved); }
    void OnSelectItem() { OnSelect.Raise(this); }
    void OnUnSelectItem() { OnUnselected.Raise(this); }
    void onAnimationStarted() { OnAnimationStarted.Raise(this); }
    void onAnimationMiddle() { OnAnimationMiddle.Raise(this); }
    void onAnimationEnded() { OnAnimationEnded.Raise(this); }

    static void Describe(Description<EventListener>& listener);
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override { OnTriggerEntered.Raise(this, &other); }

private:
    void ChooseInGroup();
    void ShowPressed(bool pressed);

    bool isActive = false;
    float fadeLeft = 0; // seconds
};
