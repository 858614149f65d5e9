#pragma once

#include "platform/render/Camera.h"
#include "platform/ui/UIControls.h"

namespace framework {

/// What scenes do with widgets now and then.
class UIUtil {
public:
    // ---- Places ----
    /// Where a point of the world appears, in the coordinates of an object that fills the screen.
    static Vector2 WorldToCanvasPosition(const Object& canvas, const Camera& camera, const Vector3& position);
    static Rect GetScreenRect(const Object& object); // in pixels from the upper left corner; empty without a size
    static bool IsPointerOverSceneObject();          // over anything of the interface
    static void FlipAnchorHorizontaly(UIArea& area);

    // ---- Texts ----
    static float GetTextWidth(std::string_view text, std::string_view role);  // in screen units
    static Vector2 GetTextSize(std::string_view text, std::string_view role); // with 4 units of air around each line
    static void RightAlightText(UIWidget& text);
    static void LeftAlightText(UIWidget& text);
    static void SetText(Object& label, const std::string& value); // translated where a UITextLocalizer is

    /// In marks that labels understand.
    static std::string Styling(std::string_view text, bool bold, bool italic);
    static std::string Styling(std::string_view text, const Color& color, bool bold, bool italic);

    // ---- Looks ----
    static void SetFadeEnable(Object& object, bool enabled); // fades it in or out
    static void SetPanelAlpha(Object& object, float alpha);
    static void SetUVRectAscpectRatio(UITexture& image, float aspectRatio); // shows its middle in these proportions
};

/// Whether the player wants a keyboard on the screen, for editions that have one. The switch on its object shows it.
class TouchKeyboardToggle final : public Component {
public:
    static bool AllowTouchKeyboard();
    static void SetAllowTouchKeyboard(bool allow);

    void OnCreate() override;
    void OnFrame() override;

    static void Describe(Description<TouchKeyboardToggle>&) {}
};

} // namespace framework
