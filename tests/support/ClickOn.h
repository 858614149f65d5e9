#pragma once

#include "platform/ui/UICamera.h"

/// In pixels from the screen's lower left corner.
inline Vector2 MiddleOf(const Object& widget) {
    const Vector2 middle = UIBoxOf(widget).Middle();
    return UICamera::Of(widget)->ToScreen(widget.ToWorld({middle.x, middle.y, 0}));
}

/// As with the mouse.
inline void ClickOn(const Object& widget) {
    const Vector2 pixel = MiddleOf(widget);
    for (const auto kind : {InputEvent::Kind::PointerDown, InputEvent::Kind::PointerUp})
        UICamera::Handle({.kind = kind, .position = {pixel.x, UICamera::screenSize.y - pixel.y}});
}
