#pragma once

#include "platform/scene/Object.h"

#include <string>

/// Has its label tell how many seconds a cone brings. Where others are after the cones, too, these bring none, and the label
/// keeps the text that its template gives it.
class ConeWorth : public Component {
public:
    std::string item; // the cone, as in ItemsDesc

    static void Describe(Description<ConeWorth>& worth) { worth.Fields<&ConeWorth::item>(); }
    void OnEnable() override;
};
