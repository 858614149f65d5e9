#pragma once

#include "platform/ui/UILabel.h"

/// The pressed metal that buttons, tabs and dialogs are made of, with a strip for an icon at its leading edge. The
/// skin's table "plates" says how each look is coloured; the plate's text follows.
class UIPlate : public UIWidget {
public:
    std::string look = "waiting"; // "chosen", "go", …
    std::string icon;             // a sprite for the strip; none: no strip
    int iconCount = 1;            // beside each other
    float strip = 40;             // its width in screen units
    Ref<UILabel> letters;         // stand on the strip in place of an icon, in its colour
    Ref<UILabel> label;           // takes the colour that can be read on this look
    bool isPressed = false;       // the lip at its lower edge is gone

    /// A white plate among dark ones says which of several buttons is chosen.
    static void ShowChosen(const Object& button, bool isChosen);

    void OnFill(Canvas& canvas) const override;
    bool Refresh() override;
    bool IsMirrored() const override { return true; }

    static void Describe(Description<UIPlate>& plate);

private:
    void FillStrip(Canvas& canvas, const Vector2& unit) const;

    std::string shownLook, shownIcon;
    float shownStrip = 0;
    bool wasPressed = false;
};
