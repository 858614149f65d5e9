#include "platform/ui/UIWidget.h"

static const Register<UIArea> registerArea;
static const Register<UIPanel> registerPanel;
static const Register<UITouch> registerTouch;

static Rect BoxAround(const Vector2& pivot, const Vector2& size) {
    const Vector2 low = -Scale(pivot, size);
    return {low, low + size};
}

void UIWidget::Describe(Description<UIWidget>& widget) {
    using W = UIWidget;
    widget.Fields<&W::color, &W::alpha2, &W::depth, &W::pivot>();
}

void UIWidget::OnCreate() {
    if (object.LocalScale() != Vector3::One) return;
    const Vector2 size = NaturalSize();
    object.SetLocalScale({size.x, size.y, 1});
}

void UIWidget::SetWidth(float width) {
    const Vector3& scale = object.LocalScale();
    if (scale.x != width) object.SetLocalScale({width, scale.y, scale.z});
}

void UIWidget::SetHeight(float height) {
    const Vector3& scale = object.LocalScale();
    if (scale.y != height) object.SetLocalScale({scale.x, height, scale.z});
}

Vector2 UIWidget::PivotShare() const {
    const float x = float(int(pivot) % 3) / 2, y = 1 - float(int(pivot) / 3) / 2;
    return {isTurned ? 1 - x : x, y};
}

Rect UIWidget::Box() const { return BoxAround(PivotShare(), RelativeSize()); }

void UIArea::Describe(Description<UIArea>& area) {
    using A = UIArea;
    area.Fields<&A::from, &A::to, &A::size, &A::offset, &A::pivot, &A::around, &A::mirrors>();
}

Rect UIArea::Box() const { return BoxAround(turnedPivot, extent); }

void UIPanel::Describe(Description<UIPanel>& panel) {
    panel.Fields<&UIPanel::alpha, &UIPanel::clips, &UIPanel::depth>();
}

void UITouch::Describe(Description<UITouch>& touch) {
    touch.Fields<&UITouch::size, &UITouch::depth, &UITouch::takesFocus>();
}

Rect UITouch::Box() const {
    if (const UIWidget* widget = object.Get<UIWidget>()) return widget->Box();
    if (const UIArea* area = object.Get<UIArea>()) return area->Box();
    return BoxAround({0.5f, 0.5f}, size);
}
