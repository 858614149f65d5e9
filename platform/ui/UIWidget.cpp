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

/// One that appears has no place yet, but what lays it out beside others has to know how large it will be.
Rect UIArea::Box() const {
    if (extent != Vector2()) return BoxAround(turnedPivot, extent);
    if (around) around->Refresh();
    return BoxAround(pivot, AddedSize());
}

Vector2 UIArea::AddedSize() const {
    return around ? size + Vector2(around->RelativeSize().x * around->object.LocalScale().x, 0) : size;
}

void UIPanel::Describe(Description<UIPanel>& panel) {
    panel.Fields<&UIPanel::alpha, &UIPanel::clips, &UIPanel::depth>();
}

void UITouch::Describe(Description<UITouch>& touch) {
    touch.Fields<&UITouch::size, &UITouch::depth, &UITouch::takesFocus, &UITouch::comesFirst, &UITouch::clicksOnce,
                 &UITouch::clickSound, &UITouch::isEnabled>();
}

Rect UITouch::Box() const {
    const Rect box = UIBoxOf(object);
    return box == Rect() ? BoxAround({0.5f, 0.5f}, size) : box;
}

Rect UIBoxOf(const Object& object) {
    if (const UIWidget* widget = object.Get<UIWidget>()) return widget->Box();
    if (const UIArea* area = object.Get<UIArea>()) return area->Box();
    return {};
}

std::optional<Rect> UIBoundsOf(const Object& object) {
    if (!object.IsActive()) return std::nullopt;
    std::optional<Rect> bounds;
    const auto add = [&](const Vector2& point) {
        if (bounds) bounds->Add(point);
        else bounds = Rect{point, point};
    };
    if (const Rect box = UIBoxOf(object); box != Rect())
        for (const Vector2& corner : {box.low, box.high}) {
            const Vector3 point = object.ToWorld({corner.x, corner.y, 0});
            add({point.x, point.y});
        }
    for (const Object* child : object.Children())
        if (const auto below = UIBoundsOf(*child)) add(below->low), add(below->high);
    return bounds;
}
