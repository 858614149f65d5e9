#pragma once

#include "platform/scene/Object.h"

/// Buttons of which only one is there at a time. The key "Special" presses that one.
class SpecialActionGroup : public Component {
public:
    std::vector<Ref<Object>> specialbuttons;

    void FireActiveAction();

    static void Describe(Description<SpecialActionGroup>& group);
};
