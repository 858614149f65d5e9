/*
 * Helps scenes to place, measure and style widgets, mostly through functions that keep nothing
 * between calls. Positions pass through a camera into pixels and from there into the coordinates
 * asked for, and text sizes come from the font and size of a skin role. The keyboard switch at the
 * end copies a stored preference into its checkbox once and then writes the player's changes back.
 */
#include "game/framework/ui/CanvasTools.h"

#include "game/core/text/Localizers.h"
#include "game/core/text/TextTools.h"
#include "game/framework/ui/PanelControllers.h"
#include "platform/base/Words.h"
#include "platform/device/Preferences.h"
#include "platform/render/Display.h"
#include "platform/ui/Skin.h"
#include "platform/ui/UICamera.h"

namespace framework {

static const Register<TouchKeyboardToggle> registerToggle;

// ---- Places ----

Vector2 UIUtil::WorldToCanvasPosition(const Object& canvas, const Camera& camera, const Vector3& position) {
    const Vector3 pixel = camera.ToScreen(position);
    const Vector2 screen = Display::WindowSize();
    const Rect box = UIBoxOf(canvas);
    // The pixel becomes a share of the window and then of the canvas box: 480 of 1920 pixels lies
    // a quarter of the way across the box, whatever units it has.
    return box.low + Scale({pixel.x / screen.x, pixel.y / screen.y}, box.Size());
}

Rect UIUtil::GetScreenRect(const Object& object) {
    const UICamera* const camera = UICamera::Of(object);
    const Rect box = UIBoxOf(object);
    if (!camera || box == Rect()) return {};
    const Vector2 low = camera->ToScreen(object.ToWorld({box.low.x, box.low.y, 0}));
    const Vector2 high = camera->ToScreen(object.ToWorld({box.high.x, box.high.y, 0}));
    // The camera counts pixels from below and the result counts from above, so low and high change
    // places: on a screen 1000 high, 100 to 300 becomes 700 to 900.
    return {{low.x, UICamera::screenSize.y - high.y}, {high.x, UICamera::screenSize.y - low.y}};
}

bool UIUtil::IsPointerOverSceneObject() { return UICamera::ObjectAt(UICamera::Pointer()); }

void UIUtil::FlipAnchorHorizontaly(UIArea& area) {
    // Kept because the next line overwrites it. An area from 0.1 to 0.3 ends up from 0.7 to 0.9,
    // still with the smaller number first.
    const float from = area.from.x;
    area.from.x = 1 - area.to.x;
    area.to.x = 1 - from;
}

// ---- Texts ----

float UIUtil::GetTextWidth(std::string_view text, std::string_view role) {
    const auto& look = Skin::Text(role);
    return LayOutText(*look.font, text, {}).size.x * look.size;
}

Vector2 UIUtil::GetTextSize(std::string_view text, std::string_view role) {
    Vector2 size;
    for (const std::string_view line : SplitText(text, "\n")) {
        // The widest line decides the width, while heights add up: two lines of size 20 are 48
        // high.
        size.x = std::max(size.x, GetTextWidth(Trimmed(line, "\r"), role) + 4);
        size.y += Skin::Text(role).size + 4;
    }
    return size;
}

/// Pivots stand in rows of three, from left to right.
static void Align(UIWidget& text, int from, int to) {
    const int pivot = int(text.pivot);
    // The remainder is the column, so 3 becomes 5 when aligned to the right, in the same row.
    // Centred texts have remainder 1 and stay.
    if (pivot % 3 == from) text.pivot = UIPivot(pivot - from + to);
}
void UIUtil::RightAlightText(UIWidget& text) { Align(text, 0, 2); }
void UIUtil::LeftAlightText(UIWidget& text) { Align(text, 2, 0); }

void UIUtil::SetText(Object& label, const std::string& value) {
    // With a localizer the value is taken as a key, and the label's own text isn't written here.
    if (UITextLocalizer* localizer = label.Get<UITextLocalizer>()) localizer->SetKey(value);
    else if (UILabel* plain = label.Get<UILabel>()) plain->text = value;
}

std::string UIUtil::Styling(std::string_view text, bool bold, bool italic) {
    std::string styled(text);
    // Without this an empty text would come back as bare marks and no longer count as empty.
    if (styled.empty()) return styled;
    if (italic) styled = Text("<i>", styled, "</i>");
    if (bold) styled = Text("<b>", styled, "</b>");
    return styled;
}

std::string UIUtil::Styling(std::string_view text, const Color& color, bool bold, bool italic) {
    return Styling(COLORUTILES::Coloring(text, color), bold, italic);
}

// ---- Looks ----

void UIUtil::SetFadeEnable(Object& object, bool enabled) { object.GetOrAdd<PanelFadeEffect>().SetShown(enabled); }
void UIUtil::SetPanelAlpha(Object& object, float alpha) { object.GetOrAdd<PanelAlphaEffect>().SetAlpha(alpha); }

void UIUtil::SetUVRectAscpectRatio(UITexture& image, float aspectRatio) {
    const Vector2 size = image.texture ? image.texture->Size() : image.NaturalSize();
    const Vector2 shown =
        aspectRatio > 1 ? Vector2(1, size.x / aspectRatio / size.y) : Vector2(size.y * aspectRatio / size.x, 1);
    // What is left out is shared equally by both sides: a shown width of 0.5 gives 0.25 to 0.75.
    image.part = {(Vector2(1, 1) - shown) / 2, (Vector2(1, 1) + shown) / 2};
}

// ---- A setting ----

bool TouchKeyboardToggle::AllowTouchKeyboard() { return Preferences::Get("AllowTouchKeyboard") != 0; }
void TouchKeyboardToggle::SetAllowTouchKeyboard(bool allow) { Preferences::Set("AllowTouchKeyboard", int(allow)); }

void TouchKeyboardToggle::OnCreate() {
    // This has to come before the first OnFrame(), which would otherwise store the checkbox's
    // initial state as the player's choice.
    if (UICheckbox* toggle = object.Get<UICheckbox>()) toggle->isChecked = AllowTouchKeyboard();
}

void TouchKeyboardToggle::OnFrame() {
    const UICheckbox* const toggle = object.Get<UICheckbox>();
    // Comparing first keeps the preference from being written in every frame.
    if (toggle && toggle->isChecked != AllowTouchKeyboard()) SetAllowTouchKeyboard(toggle->isChecked);
}

} // namespace framework
