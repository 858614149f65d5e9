#pragma once

#include "game/ui/widgets/ButtonTriggers.h"

/// One of several buttons, of which one is chosen: its plate is white. Choosing it shows and hides objects, tells
/// others and sends "DeActivate" to the other buttons of its group.
class UIRadioButton final : public ButtonTrigger {
public:
    int myGroup = 0; // counts in the whole scene, so each set of buttons needs a number of its own
    bool activateOnEnable = false, deactivateOnEnable = false, deactivateOnWake = true;

    using Objects = std::vector<Ref<Object>>;
    using Names = std::vector<std::string>; // or paths, of objects made elsewhere; found when it is created
    Objects onActivateEnable, onActivateDisable, onDeActivateEnable, onDeActivateDisable;
    Names onActivateEnable_N, onActivateDisable_N, onDeActivateEnable_N, onDeActivateDisable_N;

    Objects forwardActivate, forwardDeActivate; // hear the same message
    Names forwardActivate_N, forwardDeActivate_N;
    Names forwardActivateByName; // looked up each time, among active objects

    bool isActive = false;

    void Activate();
    void DeActivate();

    static void Describe(Description<UIRadioButton>& button);
    void OnCreate() override;
    void OnEnable() override;

protected:
    void Act() override { object.Send("Activate", &object); } // whoever else sits there hears it, too

private:
    void Find(const Names& names, Objects& objects) const;
};
