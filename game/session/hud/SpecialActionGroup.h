#pragma once

#include "platform/scene/Object.h"

/// Buttons of which only one is there at a time. The key "Special" presses that one.
class SpecialActionGroup : public Component {
public:
    std::vector<Ref<Object>> specialbuttons;

    bool HasAction() const; // the car has one of them, even if a pause hides it
    void FireActiveAction();

    static void Describe(Description<SpecialActionGroup>& group);
};
