#pragma once

#include "platform/scene/Only.h"
#include "platform/ui/UIWidget.h"

#include <string>
#include <string_view>

/// Keeps the player's name on a label.
class GarageName : public Component {
public:
    static inline Only<GarageName> instance;

    void Refresh();

    static void Describe(Description<GarageName>&) {}
    void OnEnable() override { Refresh(); }
};

/// Has what stands at the sides of the main screen leave when the view is cleared, and come in again.
class GaragePanelAnimation : public Component {
public:
    static inline Only<GaragePanelAnimation> instance;

    std::vector<Ref<UIArea>> panels;
    float aside = 0; // 1: out of the picture; its clips "GarageSlideIn" and "GarageSlideOut" move it

    static void Slide(bool in); // nothing where they are already
    void ToggleAnimation();     // out at first, then in, and so on

    static void Describe(Description<GaragePanelAnimation>& panel);
    void OnCreate() override;
    void OnLateFrame() override;

private:
    std::vector<float> places; // of the panels, from their edges
    bool isIn = true;
};

/// Leads to another garage.
class GarageCarIcon : public Component {
public:
    std::string level; // its scene

    void OnClick();

    static void Describe(Description<GarageCarIcon>& icon);
    void OnEnable() override;
};
