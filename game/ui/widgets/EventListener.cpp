/*
 * Hands an object's messages on as events and makes the listeners of one group a choice. A press
 * may dim the pictures and start a sound; a click settles the choice through ChooseInGroup or
 * SetActive and raises OnClicked last. SetActive changes the pictures and raises OnSelect or
 * OnUnselected. OnFrame runs the dimming in real time and ends it.
 */
#include "game/ui/widgets/EventListener.h"

#include "game/ui/widgets/UITextureDynamic.h"
#include "platform/audio/Audio.h"
#include "platform/base/Content.h"
#include "platform/scene/Time.h"
#include "platform/ui/Skin.h"
#include "platform/ui/UIControls.h"

static const Register<EventListener> registerListener;

void EventListener::Describe(Description<EventListener>& listener) {
    using L = EventListener;
    listener.Fields<&L::radiobuttonGroup, &L::enableRadioUnselect, &L::applyPressedImage, &L::fadeOnClick,
                    &L::playSoundOnClick, &L::OnClickSound>();
    listener.Messages<&L::OnInit, &L::OnPress, &L::OnClick, &L::OnDrag, &L::OnSelectItem, &L::OnUnSelectItem,
                      &L::onAnimationStarted, &L::onAnimationMiddle, &L::onAnimationEnded>();
}

void EventListener::OnPress(bool down) {
    if (!down) return OnReleased.Raise(this);
    if (fadeOnClick) {
        fadeLeft = 0.5f;
        // Within a group the pressed picture shows which one is active, so a mere press leaves it
        // alone.
        if (radiobuttonGroup < 0) ShowPressed(true);
    }
    if (playSoundOnClick && !object.Get<UIButton>()) Audio::PlayOnce(Audio::Find(Skin::Sound(OnClickSound)));
    OnPressed.Raise(this);
}

void EventListener::OnClick() {
    const Ref<EventListener> self = this; // those who listen may end it
    if (isActive && enableRadioUnselect) SetActive(false);
    else if (radiobuttonGroup >= 0) ChooseInGroup();
    if (self) OnClicked.Raise(this);
}

void EventListener::ChooseInGroup() {
    const Ref<EventListener> self = this;
    // Collected first, since SetActive raises events whose listeners may end others of the group.
    // Each one still there hears OnUnselected, active before or not, and only then does this one
    // hear OnSelect.
    std::vector<Ref<EventListener>> group;
    for (EventListener* other : Object::FindAll<EventListener>())
        if (other != this && other->radiobuttonGroup == radiobuttonGroup) group.push_back(other);
    for (const Ref<EventListener>& other : group)
        if (other) other->SetActive(false);
    if (self) SetActive(true);
}

void EventListener::SetActive(bool active) {
    // Outside a group nothing stays active, but the picture and the event still follow the
    // argument.
    isActive = active && radiobuttonGroup >= 0;
    ShowPressed(active);
    (active ? OnSelect : OnUnselected).Raise(this);
}

void EventListener::ShowPressed(bool pressed) {
    static const std::string ending = "_pressed";
    if (!applyPressedImage) return;
    for (UITextureDynamic* picture : object.GetAllInChildren<UITextureDynamic>()) {
        std::string file = picture->File();
        // Cut off first so that the ending is never doubled: "a" and "a_pressed" both lead to
        // "a_pressed", or to "a" when there is no such picture.
        if (file.ends_with(ending)) file.resize(file.size() - ending.size());
        const bool exists = pressed && Content::Has(Content::Kind::Picture, file + ending);
        picture->SetFile(exists ? file + ending : file);
    }
}

void EventListener::OnFrame() {
    if (fadeLeft <= 0) return;
    fadeLeft -= Time::RealDelta();
    const bool isOver = fadeLeft <= 0;
    // The alpha falls from about 1 to 0.5 as fadeLeft runs out, and the last step puts it back to
    // 1.
    for (UITextureDynamic* picture : object.GetAllInChildren<UITextureDynamic>())
        picture->Texture().alpha2 = isOver ? 1 : 0.5f + fadeLeft;
    if (isOver && radiobuttonGroup < 0) ShowPressed(false);
}
