#include "platform/ui/UIPlate.h"

#include "platform/ui/Skin.h"

static const Register<UIPlate> registerPlate;

void UIPlate::Describe(Description<UIPlate>& plate) {
    plate.Base<UIWidget>();
    plate.Fields<&UIPlate::look, &UIPlate::icon, &UIPlate::iconCount, &UIPlate::strip, &UIPlate::letters,
                 &UIPlate::label>();
}

bool UIPlate::Refresh() {
    if (shownLook == look && shownIcon == icon && shownStrip == strip && wasPressed == isPressed) return false;
    if (label && shownLook != look) label->color = Skin::Plate(look).text;
    if (letters && shownLook != look) letters->color = Skin::Plate(look).icon;
    shownLook = look;
    shownIcon = icon;
    shownStrip = strip;
    wasPressed = isPressed;
    return true;
}

void UIPlate::ShowChosen(const Object& button, bool isChosen) {
    if (UIPlate* plate = button.GetInChildren<UIPlate>()) plate->look = isChosen ? "chosen" : "waiting";
}

void UIPlate::OnFill(Canvas& canvas) const {
    const Vector3& size = object.LocalScale();
    if (size.x <= 0 || size.y <= 0) return;
    const Vector2 unit(1 / size.x, 1 / size.y);
    const Skin::PlateLook& skin = Skin::Plate(look);
    const Color tint = canvas.tint;
    canvas.tint = tint * skin.color;
    const Sprite& plate = Sprite::Find(skin.picture);
    constexpr float lip = 3;
    if (isPressed) canvas.AddSliced(plate.WithoutLip(), {{0, -1 + lip * unit.y}, {1, 0}}, unit);
    else canvas.AddSliced(plate, {{0, -1}, {1, 0}}, unit);
    canvas.tint = tint;
    if (!icon.empty() || letters) FillStrip(canvas, unit);
    canvas.tint = tint;
}

void UIPlate::FillStrip(Canvas& canvas, const Vector2& unit) const {
    constexpr float inset = 5, lip = 3; // it lies inside the keyline
    const Skin::PlateLook& skin = Skin::Plate(look);
    const Color tint = canvas.tint;
    const Rect box{{inset * unit.x, -1 + (inset + lip) * unit.y}, {(inset + strip) * unit.x, -inset * unit.y}};
    canvas.tint = tint * skin.strip;
    canvas.AddSliced(Sprite::Find("frames/strip"), box, unit);
    if (icon.empty()) return;

    const float count = float(iconCount), half = std::min(strip / count * (iconCount > 1 ? 0.8f : 0.6f), 34.0f) / 2;
    const Sprite& sprite = Sprite::Find(icon);
    const Vector2 middle = box.Middle(), reach(half * unit.x, half * unit.y);
    canvas.tint = tint * skin.icon;
    // The page may be mirrored; most icons aren't.
    const bool isMirrored = canvas.place.x.x < 0 && !sprite.turns;
    const Placement place = canvas.place;
    if (isMirrored) canvas.place = canvas.place * Placement{{-1, 0}, {0, 1}, {2 * middle.x, 0}};
    for (int i = 0; i < iconCount; ++i) {
        const Vector2 at = middle + Vector2((float(i) + 0.5f - count / 2) * box.Size().x / count, 0);
        canvas.Add(sprite, {at - reach, at + reach});
    }
    canvas.place = place;
}
