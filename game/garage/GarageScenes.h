#pragma once

#include "platform/scene/Only.h"

#include <string>
#include <string_view>

/// Whether a scene is one of the garages, from which everything starts: "mainmenu" stands in its name, in any letters.
bool IsGarage(std::string_view scene);

/// Keeps the player's name on a label.
class GarageName : public Component {
public:
    static inline Only<GarageName> instance;

    void Refresh();

    static void Describe(Description<GarageName>&) {}
    void OnEnable() override { Refresh(); }
};

/// Keeps on a label what the player has reached so far; its own text comes behind the number.
class PlayerTotalLabel : public Component {
public:
    std::string field; // of PlayerTotals

    static void Describe(Description<PlayerTotalLabel>& label);
    void OnEnable() override;

private:
    void Refresh();

    std::optional<std::string> unit;
};

/// Leads to another garage.
class GarageCarIcon : public Component {
public:
    std::string level; // its scene

    void OnClick();

    static void Describe(Description<GarageCarIcon>& icon);
    void OnEnable() override;
};
