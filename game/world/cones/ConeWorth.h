#pragma once

#include "platform/scene/Object.h"

#include <string>

/// Has its label tell how many seconds a cone brings, or of a drift path what the player has reached. Where others are
/// after the cones, too, these bring none, and the label keeps the text that its template gives it.
class ConeWorth : public Component {
public:
    std::string item; // the cone, as in ItemsDesc; the path has the same name

    static void Describe(Description<ConeWorth>& worth) { worth.Fields<&ConeWorth::item>(); }
    void OnEnable() override;
};
