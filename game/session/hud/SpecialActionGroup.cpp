/*
 * Passes a key on as a whole press of the first active button in its list, and does nothing when
 * none is active.
 */
#include "game/session/hud/SpecialActionGroup.h"

static const Register<SpecialActionGroup> registerSpecialActionGroup;

void SpecialActionGroup::Describe(Description<SpecialActionGroup>& group) {
    group.Fields<&SpecialActionGroup::specialbuttons>();
    group.Messages<&SpecialActionGroup::FireActiveAction>();
}

void SpecialActionGroup::FireActiveAction() {
    const auto shown =
        std::ranges::find_if(specialbuttons, [](const auto& button) { return button && button->IsActive(); });
    if (shown == specialbuttons.end()) return;
    // A handler may destroy the button, so each further message first asks whether it is still
    // there.
    const Ref<Object> button = *shown;
    button->Send("OnPress", true, Object::Receiver::Required);
    if (button) button->Send("OnPress", false);
    if (button) button->Send("OnClick");
}
